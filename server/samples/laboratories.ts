// The sample photos, working hours and catalogues of laboratories.
import { priceVisibility } from '../../src/core/wire/catalogues'
import { type DayHours, dayOff } from '../../src/core/wire/laboratories'
import { type PracticeKind, practiceKinds } from '../../src/core/wire/professions'
import { catalogueKey, type DentistTerm, type StoredClass, type StoredProduct } from '../answers/catalogues'
import type { StoredPhoto } from '../answers/laboratories'
import { firstLaboratoryId } from '../people'
import { type GoodsImage, type GoodsView, goodsImageUrl } from '../web/goods'

const galleryImages: GoodsImage[] = [
  'teeth-teal',
  'wax-pink',
  'tray-blue',
  'teeth-violet',
  'discs-orange',
  'burs-olive',
]

/** The time of the latest photo in each sample gallery, in seconds. */
const latestPhotoTime = 1_766_000_000

const createPhotos = (laboratory: string, count: number) =>
  Array.from({ length: count }, (_, index): StoredPhoto => {
    // Adding the number of photos lets each gallery begin with a different picture.
    const image = galleryImages[(index + count) % galleryImages.length]!
    const view = ((index % 3) + 1) as GoodsView
    return {
      id: `${laboratory}${String(index).padStart(2, '0')}`,
      laboratory,
      address: goodsImageUrl(image, view),
      // Each photo is an hour older than the one before.
      time: String(latestPhotoTime - index * 3600),
    }
  })

const workday: DayHours = { morning: { from: '08:30', to: '12:30' }, evening: { from: '14:00', to: '18:30' } }
const saturday: DayHours = { ...dayOff, morning: { from: '09:00', to: '13:00' } }

// The ids of the sample laboratories “Laboratoire Atlas” and “Laboratoire Agdal”.
const atlasLaboratoryId = '201'
const agdalLaboratoryId = '206'

interface LaboratoryData {
  photos: StoredPhoto[]
  /** The working hours of each laboratory, by its id. Each list contains seven days, Sunday first. */
  weeks: Record<string, DayHours[]>
}

export const sampleLaboratoryDetails = (): LaboratoryData => ({
  photos: [
    ...createPhotos(firstLaboratoryId, 23),
    ...createPhotos(atlasLaboratoryId, 14),
    ...createPhotos(agdalLaboratoryId, 3),
  ],
  weeks: {
    [firstLaboratoryId]: [dayOff, workday, workday, workday, workday, workday, saturday],
    [atlasLaboratoryId]: [dayOff, workday, workday, workday, workday, workday, dayOff],
  },
})

// ---- Catalogues ----

/** The products that laboratories can add to their catalogues, by class. */
const availableProductNames: Record<string, string[]> = {
  'CERAMO-CERAMIQUE': ['Couronne céramo-céramique', 'Facette', 'Inlay', 'Onlay'],
  'CERAMO-METALIQUE': ['Couronne céramo-métallique', 'Bridge trois éléments', 'Inlay-core'],
  GOUTTIERE: ['Gouttière de blanchiment', 'Gouttière occlusale'],
  ODF: ['Appareil amovible', 'Disjoncteur', 'Contention collée'],
  PROVISOIRE: ['Couronne provisoire', 'Bridge provisoire'],
  REPARATION: ['Réparation de prothèse', 'Ajout de dent'],
  RESINE: ['Prothèse complète', 'Prothèse partielle'],
  STELLITE: ['Châssis métallique', 'Crochet'],
  TCS: ['Prothèse souple', 'Base souple'],
}

interface SampleClass {
  name: string
  products: [name: string, price: string, discount: string][]
}

/** The catalogues of the first sample user's laboratory. */
const ownClasses: (SampleClass & { practiceKind: PracticeKind })[] = [
  {
    practiceKind: 'chirurgien_dentiste',
    name: 'CERAMO-METALIQUE',
    products: [
      ['Couronne céramo-métallique', '600', '50'],
      ['Bridge trois éléments', '1700', '0'],
    ],
  },
  { practiceKind: 'chirurgien_dentiste', name: 'CERAMO-CERAMIQUE', products: [['Facette', '900', '0']] },
  { practiceKind: 'orthodontiste', name: 'ODF', products: [['Appareil amovible', '750', '100']] },
  { practiceKind: 'dentiste', name: 'RESINE', products: [['Prothèse complète', '1500', '0']] },
]

/** The product classes that the laboratories below offer to every kind of practice. */
const commonClasses: SampleClass[] = [
  {
    name: 'CERAMO-CERAMIQUE',
    products: [
      ['Couronne céramo-céramique', '1100', '0'],
      ['Facette', '950', '100'],
      ['Onlay', '700', '0'],
    ],
  },
  {
    name: 'CERAMO-METALIQUE',
    products: [
      ['Couronne céramo-métallique', '580', '0'],
      ['Bridge trois éléments', '1650', '150'],
    ],
  },
  {
    name: 'ODF',
    products: [
      ['Appareil amovible', '720', '0'],
      ['Contention collée', '250', '0'],
    ],
  },
  { name: 'RESINE', products: [['Prothèse partielle', '1200', '99.5']] },
  { name: 'GOUTTIERE', products: [['Gouttière de blanchiment', '450', '0']] },
]

/** Whether these laboratories show their prices. The first sample user's laboratory has no such setting yet. */
const otherLaboratories = [
  { laboratory: '201', visibility: priceVisibility.shown },
  { laboratory: '206', visibility: priceVisibility.shown },
  { laboratory: '210', visibility: priceVisibility.shown },
  { laboratory: '213', visibility: priceVisibility.onRequest },
  { laboratory: '233', visibility: priceVisibility.onRequest },
]

const sampleClasses = [
  ...ownClasses.map(ownClass => ({ ...ownClass, laboratory: firstLaboratoryId })),
  ...otherLaboratories.flatMap(({ laboratory }) =>
    practiceKinds.flatMap(practiceKind =>
      commonClasses.map(commonClass => ({ ...commonClass, practiceKind, laboratory })),
    ),
  ),
].map((sampleClass, index) => ({ ...sampleClass, id: `${index + 1}` }))

const createAvailableProducts = () =>
  Object.entries(availableProductNames)
    .flatMap(([className, names]) => names.map(name => ({ class: className, name })))
    .map((product, index) => ({ id: `${index + 1}`, ...product }))
type AvailableProduct = ReturnType<typeof createAvailableProducts>[number]

const createProducts = (
  { id: classId, products }: (typeof sampleClasses)[number],
  availableProducts: AvailableProduct[],
) =>
  products.map(
    ([name, price, discount], index): StoredProduct => ({
      id: `${classId}-${index + 1}`,
      class: classId,
      // Each sample has the name of an available product, because laboratories can't add others.
      availableProduct: availableProducts.find(product => product.name === name)!.id,
      name,
      description: '',
      price,
      discount,
      shown: true,
    }),
  )

interface CatalogueData {
  availableProducts: AvailableProduct[]
  classes: StoredClass[]
  products: StoredProduct[]
  /** Whether prices are shown, hidden or available on request in each catalogue, keyed by `catalogueKey`. */
  priceVisibilities: Record<string, string>
  /** The price visibility settings for individual dentists. */
  privileges: DentistTerm[]
  /** The discounts for individual dentists. */
  specialOffers: DentistTerm[]
  /** The active parcel-box plans of laboratories and practices, by the account's id. */
  plans: Record<string, { options: string; parcels: string }>
}

export const sampleLaboratoryCatalogues = (): CatalogueData => {
  const availableProducts = createAvailableProducts()
  return {
    availableProducts,
    classes: sampleClasses.map(({ products: _, ...sampleClass }) => ({ ...sampleClass, shown: true })),
    products: sampleClasses.flatMap(sampleClass => createProducts(sampleClass, availableProducts)),
    priceVisibilities: Object.fromEntries(
      otherLaboratories.flatMap(({ laboratory, visibility }) =>
        practiceKinds.map(practiceKind => [catalogueKey(laboratory, practiceKind), visibility]),
      ),
    ),
    privileges: [],
    specialOffers: [],
    plans: {},
  }
}
