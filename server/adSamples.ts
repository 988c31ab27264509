// The sample ads. Like real ones, some are long, some are very short, and some have no photo.
import { type AdKind, everywhere } from '../src/core/wire/ads'
import { itemState } from '../src/core/wire/items'
import { isPracticeOrLaboratory } from '../src/core/wire/professions'
import { isAdvertiserAccount, jobKind, lifetimeMs, type StoredAd, secondHandKind } from './ads'
import { dayMs } from './dates'
import { type GoodsImage, goodsImageUrl } from './goods'
import { photoSlots } from './items'
import { firstUserId, guestId } from './people'
import { samplePeople } from './peopleSamples'

interface AdSample {
  title: string
  /** In second-hand ads, the price of the item. In job ads, the style of the card, from "1" to "7". */
  figure: string
  description: string
  photos: string[]
}

/** Converts a list such as "unit-teal unit-teal". The second photo of an item shows another view. */
const photoUrls = (goods: string) =>
  goods
    .split(' ')
    .filter(Boolean)
    .map((name, index, names) => goodsImageUrl(name as GoodsImage, names.indexOf(name) === index ? 1 : 2))

const secondHandAds: [title: string, price: string, goods: string, description?: string][] = [
  [
    'Fauteuil dentaire avec unit complet',
    '38000',
    'unit-teal unit-teal light-teal stool-teal',
    'Fauteuil de 2021, entretenu chaque année par le fabricant. Unit avec cinq cordons, scialytique à LED, crachoir en céramique et tabouret du praticien.\nJe change tout le cabinet, il est donc libre tout de suite. On peut le voir fonctionner tous les matins de la semaine. Le démontage et le transport dans la région sont compris dans le prix.',
  ],
  [
    'Autoclave classe B 18 litres',
    '9500',
    'autoclave-blue autoclave-blue',
    'Avec imprimante et trois plateaux. 900 cycles.',
  ],
  ['Lampe à photopolymériser sans fil', '650', 'lamp-violet', 'Batterie neuve, vendue avec son socle.'],
  ['Compresseur deux cylindres sans huile', '4200', 'compressor-orange', 'Cuve de 50 litres, très silencieux.'],
  [
    'Four à céramique avec pompe',
    '14500',
    'furnace-orange furnace-orange',
    'Cuissons régulières, programmes en mémoire.',
  ],
  [
    'كرسي أسنان مستعمل',
    '25000',
    'unit-blue stool-blue',
    'في حالة جيدة جدًا، مع مصباح وكرسي الطبيب. المعاينة في العيادة كل مساء.',
  ],
  [
    'Scanner intra-oral',
    '52000',
    'scanner-teal scanner-teal device-teal',
    'Une seule année de service, licence transférable, deux embouts autoclavables.',
  ],
  ['Loupes binoculaires 3,5 x', '1800', 'loupes-violet'],
  ['Articulateur semi-adaptable', '900', 'articulator-blue', 'Avec arc facial.'],
  ['Détartreur à ultrasons', '1200', 'handpiece-teal', 'Quatre inserts neufs dans leur boîte.'],
  [
    'Microscope opératoire',
    '46000',
    'microscope-blue microscope-blue camera-blue',
    'Cinq grossissements, caméra HD et pied roulant.',
  ],
  ['Radio murale rétro-alvéolaire', '11000', 'xray-teal', 'Bras de 80 cm, contrôle technique de cette année.'],
  ['Capteur numérique taille 1', '8700', 'sensor-blue', 'Logiciel compris.'],
  ['Turbine avec lumière', '750', 'handpiece-violet handpiece-violet'],
  [
    'Imprimante 3D résine',
    '13500',
    'printer-orange printer-orange',
    'Idéale pour modèles et guides. Bac et plateau neufs, 2 litres de résine offerts.',
  ],
  ['Usineuse quatre axes à sec', '98000', 'mill-teal mill-teal', 'Zircone, PMMA et cire. Broche changée en mars.'],
  ['Meuble de cabinet six tiroirs', '2400', 'cabinet-teal', 'Plan en résine, roulettes neuves.'],
  ['Aspiration chirurgicale deux postes', '6800', 'suction-blue'],
  ['خزانة تعقيم بالبخار', '7800', 'autoclave-teal', 'تعمل بشكل ممتاز، سعة 23 لترًا.'],
  ['Thermosoudeuse', '0', 'sealer-violet', 'Contre un bon café.'],
  ['Bac à ultrasons 3 litres', '850', 'tank-blue'],
  ['Taille-plâtre', '1500', 'trimmer-orange', 'Disque diamanté presque neuf.'],
  ['Micromoteur de laboratoire 50 000 tours', '1900', 'micromotor-violet', 'Avec pédale et support.'],
  ['Sableuse deux buses', '2100', 'sandblaster-orange'],
  ['Vibreur pour plâtre', '380', 'vibrator-orange'],
  ['Tabouret selle réglable', '950', 'stool-violet', 'Jamais taché, vérin neuf.'],
  ['Scialytique plafonnier', '5200', 'light-blue light-blue', 'À LED, intensité réglable sans contact.'],
  [
    'Panoramique dentaire numérique',
    '120000',
    'panoramic-teal panoramic-teal',
    'Avec poste informatique et formation d’une demi-journée sur place. Le capteur a été remplacé l’an dernier sous garantie, facture à l’appui. Je vends parce que nous passons au cone beam. La dépose est faite par un technicien agréé.',
  ],
  ['Appareil photo avec flash annulaire', '4300', 'camera-violet', 'Objectif macro de 100 mm.'],
  ['Davier pour molaires, lot de six', '420', 'forceps-teal'],
  ['Lot de porte-empreintes', '150', 'tray-blue'],
  ['Fauteuil pédiatrique', '21000', 'unit-pink', 'Les enfants l’adorent.'],
  [
    'Cabinet complet à céder',
    '0',
    'unit-olive cabinet-olive autoclave-olive light-olive',
    'Départ à la retraite. Deux salles équipées, stérilisation, accueil et climatisation. Clientèle fidèle depuis vingt-deux ans, parking devant la porte et loyer modéré. Prix à discuter sur place, visite sur rendez-vous après 18 heures.',
  ],
  ['جهاز تنظيف بالموجات فوق الصوتية', '700', 'tank-teal', 'سعة لترين، قليل الاستعمال.'],
  ['Localisateur d’apex', '1100', 'device-violet', 'Câbles neufs.'],
  ['Moteur d’endodontie', '2600', 'device-orange handpiece-orange', 'Contre-angle révisé, vingt limes offertes.'],
  ['Coffret de fraises chirurgicales', '540', 'burs-blue'],
  ['Four de cuisson pour zircone', '27500', 'furnace-teal', 'Monte à 1 600 degrés.'],
  [
    'Intraoral scanner, like new',
    '61000',
    'scanner-blue scanner-blue',
    'Bought in January, used for a dozen cases. Invoice and warranty included.',
  ],
  ['Négatoscope', '0', '', 'À donner, à venir chercher.'],
  ['Paillasse de laboratoire trois places', '5400', 'cabinet-blue', 'Aspiration à chaque place.'],
  ['Lampe de blanchiment', '3200', 'light-violet'],
  ['Compresseur un fauteuil', '1900', 'compressor-blue', 'Quelques rayures, marche très bien.'],
  ['Matériel d’orthodontie', '1250', 'brackets-pink wire-pink', 'Bagues, arcs et pinces, la plupart sous emballage.'],
  ['طابعة ثلاثية الأبعاد للمختبر', '16000', 'printer-teal', 'مع محطة غسل وتصليب، وتدريب مجاني لمدة ساعتين.'],
  ['Unit mobile', '7300', 'cart-teal', 'Pour soins à domicile, valise comprise.'],
  ['Pince à crampons et digue', '260', 'forceps-violet'],
  ['Écran et bras pour fauteuil', '900', ''],
  ['Autoclave à réparer', '600', 'autoclave-pink', 'La porte ferme mal, le reste est sain.'],
  ['Distributeur de gants mural', '45', 'gloves-teal'],
  ['Occluseur simple', '120', 'articulator-orange'],
  ['Cuve à polymériser sous pression', '1700', 'tank-orange'],
  [
    'Dental chair, full set',
    '29000',
    'unit-violet stool-violet',
    'Serviced in June. Can be delivered to Rabat or Casablanca.',
  ],
  ['Dents artificielles, stock de fermeture', '2000', 'teeth-teal', 'Plus de deux cents plaquettes, toutes teintes.'],
  ['Cire et plâtre, plusieurs cartons', '350', 'wax-orange bag-orange'],
  ['Bras d’aspiration avec filtre', '2900', 'suction-olive'],
  ['Meuble haut vitré', '800', 'cabinet-violet'],
  ['Lunettes de protection, lot de dix', '90', 'glasses-orange'],
  ['مجهر مختبر', '3500', 'microscope-olive'],
  ['Capteur et ordinateur portable', '9900', 'sensor-teal device-blue', 'Prêt à brancher.'],
]

const secondHandSamples: AdSample[] = secondHandAds.map(([title, price, goods, description = '']) => ({
  title,
  figure: price,
  description,
  photos: photoUrls(goods),
}))

/** The title of a job ad is the kind of ad, in the ad's language. */
const jobAds: [title: string, style: number, description: string, goods?: string][] = [
  ['Emploi', 1, 'Laboratoire cherche prothésiste céramiste, cinq ans d’expérience. Salaire selon compétence.'],
  ['Emploi', 2, 'Assistante dentaire à plein temps, du lundi au vendredi. Débutante acceptée, nous formons.'],
  ['Entrainement', 3, 'Stage de six mois en prothèse adjointe, indemnisé.'],
  ['وظيفة', 4, 'مطلوب تقني مختبر أسنان متخصص في الزيركون، دوام كامل، مع تأمين صحي.'],
  ['Annonce Generale', 5, 'Le cabinet sera fermé du 1er au 15 août. Le docteur Alami assure les urgences.'],
  ['Emploi', 6, 'Chirurgien-dentiste pour remplacement en septembre. 50 % des honoraires, logement possible.'],
  [
    'Entrainement',
    7,
    'Atelier d’une journée : empreinte optique, du scan au modèle imprimé. Places limitées à huit personnes.',
    'scanner-teal printer-teal',
  ],
  ['Emploi', 1, 'Secrétaire médicale, arabe et français, à mi-temps.'],
  [
    'Emploi',
    3,
    'Technicien pour conception assistée par ordinateur. Vous modélisez couronnes, bridges et châssis, et vous échangez chaque jour avec les praticiens. Nous offrons un poste stable, une équipe de sept personnes, du matériel récent, une mutuelle et un samedi sur deux. Envoyez quelques images de vos travaux par WhatsApp, nous répondons à tout le monde dans la semaine.',
    'mill-blue device-blue',
  ],
  ['تدريب', 2, 'دورة تدريبية في تقويم الأسنان للمبتدئين، ثلاثة أيام.'],
  ['Emploi', 4, 'Coursier avec permis, livraisons entre cabinets et laboratoire.'],
  ['Annonce Generale', 6, 'Local de 90 m² à louer, ancien cabinet, arrivées d’eau et d’air en place.'],
  ['Emploi', 5, 'Orthodontiste, deux jours par semaine.'],
  ['Job', 7, 'Dental technician wanted, removable dentures. English or French spoken.'],
  ['Entrainement', 1, 'Je cherche un stage en laboratoire, deuxième année de prothèse dentaire.'],
  ['Emploi', 2, 'Aide au plâtre et à la mise en revêtement. Horaires du matin.', 'bag-olive'],
  ['وظيفة', 3, 'عيادة أسنان تبحث عن مساعدة طبيب أسنان، خبرة سنة على الأقل.'],
  ['Emploi', 7, 'Hygiéniste, cabinet de trois praticiens, agenda complet dès la première semaine.'],
  [
    'Annonce Generale',
    4,
    'Groupe d’étude en implantologie, un jeudi par mois à 20 heures. Entrée libre pour les confrères.',
  ],
  ['Emploi', 6, 'Prothésiste résine et stellite, poste à responsabilité.'],
]

/** French ads have a different ending each time. */
const frenchEndings = ['', ' Appelez-nous le matin.', ' Réponse assurée.']

/** Each job ad appears three times, so that the list has several pages. The second time, it has no photos. */
const jobSamples: AdSample[] = frenchEndings.flatMap((ending, round) =>
  jobAds.map(([title, style, description, goods = '']) => {
    const isFrench = /[a-z]/.test(description) && title !== 'Job'
    return {
      title,
      figure: String(((style + round * 2) % 7) + 1),
      description: isFrench ? description + ending : description,
      photos: round === 1 ? [] : photoUrls(goods),
    }
  }),
)

// ---- The authors, and the other details ----

/** The sample users with each of their accounts that can publish ads, except guests. */
const findPossibleAuthors = () => {
  const { accounts, links } = samplePeople()
  const publishers = accounts.filter(account => isPracticeOrLaboratory(account.kind) || isAdvertiserAccount(account))
  return links.flatMap(({ user, account: accountId }) => {
    const account = publishers.find(({ id }) => id === accountId)
    return account && user !== guestId ? [{ user, account }] : []
  })
}

/** The states of the first sample user's ads in each account. */
const firstUserStates = [itemState.published, itemState.inReview, itemState.draft, itemState.published]

const selectAuthorAndState = (authors: ReturnType<typeof findPossibleAuthors>, adIndex: number) => {
  const firstUserAuthors = authors.filter(({ user }) => user === firstUserId)
  const otherAuthors = authors.filter(({ user }) => user !== firstUserId)
  // Every third ad belongs to the first sample user.
  if (adIndex % 3 === 0) {
    const ownIndex = adIndex / 3
    const indexInAccount = Math.floor(ownIndex / firstUserAuthors.length)
    const state = firstUserStates[indexInAccount % firstUserStates.length]!
    return { ...firstUserAuthors[ownIndex % firstUserAuthors.length]!, state }
  }
  // Multiplying by seven mixes the authors. Otherwise, the ads would appear in the order of their authors' ids.
  return { ...otherAuthors[(adIndex * 7) % otherAuthors.length]!, state: itemState.published }
}

/** The details depend on the index, so that the list has examples of all cases. */
const createAds = (kind: AdKind, samples: AdSample[], firstId: number) => {
  const authors = findPossibleAuthors()
  return samples.map((sample, index): StoredAd => {
    const { user, account, state } = selectAuthorAndState(authors, index)
    const [phone = ''] = account.phones
    // The ads are up to 27 days old, because they expire after 30 days.
    const at = Date.now() - (index * 27 * dayMs) / samples.length
    return {
      ...sample,
      id: `${firstId + index}`,
      kind,
      user,
      account: account.id,
      state,
      phone: index % 5 === 1 ? '' : phone,
      // In the international format, +212 replaces the first 0 of a Moroccan number.
      whatsapp: index % 5 === 3 ? '' : `+212${phone.slice(1)}`,
      city: index % 9 === 8 ? everywhere : account.city,
      photos: photoSlots(sample.photos),
      at,
      end: at + lifetimeMs,
      views: (index * 37) % 240,
    }
  })
}

interface AdData {
  /** The ads of both kinds, in all states. */
  all: StoredAd[]
  /** The blocked sections: "JOBESTAGE" for all users, or "JOBESTAGE 1" for the user with the id 1. */
  blocked: string[]
}

export const sampleAds = (): AdData => ({
  all: [...createAds(secondHandKind, secondHandSamples, 501), ...createAds(jobKind, jobSamples, 601)],
  blocked: [],
})
