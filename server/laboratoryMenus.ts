// What laboratories offer to each kind of client, and on which terms.
import {
  lab_list_ClassProduits,
  lab_list_ClassProduits_aficheclass_add,
  lab_list_ClassProduits_aficheclass_yn,
  lab_list_ClassProduits_aficheproduits_add,
  lab_list_ClassProduits_aficheproduits_addOK,
  lab_list_ClassProduits_aficheproduits_edit,
  lab_list_ClassProduits_aficheproduits_yn,
  lab_list_ClassProduits_optionmenu_edit,
  type MenuClass,
  type MenuProduct,
  privilegeVerbs,
  specialOfferVerbs,
} from '../src/core/wire/laboratoryMenus'
import { isPractice, isProfessional, type PracticeKind, practiceKinds } from '../src/core/wire/professions'
import { laboratoryRights } from '../src/core/wire/rights'
import { terminalCommands } from './commands'
import { type Account, newId } from './people'
import { type Context, denied, done, handle, nothingThere } from './platform'
import { isLaboratoryWith, may } from './rights'
import { cityOf } from './startup'
import type { World } from './world'

interface OwnClass extends MenuClass {
  laboratory: string
  client: PracticeKind
}

interface OwnProduct extends MenuProduct {
  /** What it is among the platform's own products. */
  offered: string
}

/** What one dentist gets of the menu for their kind. */
interface Term {
  id: string
  laboratory: string
  account: string
  value: string
}

const offered: Record<string, string[]> = {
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

type Price = [product: string, price: string, discount: string]

const sold: [laboratory: string, PracticeKind, string, Price[]][] = [
  [
    '4',
    'chirurgien_dentiste',
    'CERAMO-METALIQUE',
    [
      ['Couronne céramo-métallique', '600', '50'],
      ['Bridge trois éléments', '1700', '0'],
    ],
  ],
  ['4', 'chirurgien_dentiste', 'CERAMO-CERAMIQUE', [['Facette', '900', '0']]],
  ['4', 'orthodontiste', 'ODF', [['Appareil amovible', '750', '100']]],
  ['4', 'dentiste', 'RESINE', [['Prothèse complète', '1500', '0']]],
]

const common: [string, Price[]][] = [
  [
    'CERAMO-CERAMIQUE',
    [
      ['Couronne céramo-céramique', '1100', '0'],
      ['Facette', '950', '100'],
      ['Onlay', '700', '0'],
    ],
  ],
  [
    'CERAMO-METALIQUE',
    [
      ['Couronne céramo-métallique', '580', '0'],
      ['Bridge trois éléments', '1650', '150'],
    ],
  ],
  [
    'ODF',
    [
      ['Appareil amovible', '720', '0'],
      ['Contention collée', '250', '0'],
    ],
  ],
  ['RESINE', [['Prothèse partielle', '1200', '99.5']]],
  ['GOUTTIERE', [['Gouttière de blanchiment', '450', '0']]],
]

/** Other laboratories, and how they show their prices. */
const others: Record<string, string> = { '201': '1', '206': '1', '210': '1', '213': '2', '233': '2' }

for (const laboratory of Object.keys(others))
  for (const client of practiceKinds)
    for (const [group, products] of common) sold.push([laboratory, client, group, products])

export const sampleMenus = () => {
  const products = Object.entries(offered).flatMap(([group, names]) => names.map(name => ({ class: group, name })))
  return {
    /** What the platform lets laboratories choose from. */
    offered: products.map((product, at) => ({ id: `${at + 1}`, ...product })),
    classes: sold.map(
      ([laboratory, client, name], at): OwnClass => ({ id: `${at + 1}`, laboratory, client, name, shown: true }),
    ),
    products: sold.flatMap(([, , , rows], at) =>
      rows.map(
        ([name, price, discount], place): OwnProduct => ({
          id: at < 9 ? `${at + 1}${place + 1}` : `p${at + 1}-${place + 1}`,
          class: `${at + 1}`,
          offered: `${products.findIndex(product => product.name === name) + 1}`,
          name,
          description: '',
          price,
          discount,
          shown: true,
        }),
      ),
    ),
    /** How a laboratory shows its prices, by its id and the kind of client. */
    modes: Object.fromEntries(
      Object.entries(others).flatMap(([laboratory, mode]) =>
        practiceKinds.map(client => [`${laboratory} ${client}`, mode]),
      ),
    ) as Record<string, string>,
    privileges: [] as Term[],
    specialOffers: [] as Term[],
    /** Active parcel-box plans, by the laboratory's id. */
    plans: {} as Record<string, { options: string; parcels: string }>,
  }
}

export const priceModeOf = ({ menus: { modes } }: World, laboratory: string, client: string) =>
  modes[`${laboratory} ${client}`] ?? '0'

// ---- Who may do what ----

const arranges = isLaboratoryWith(laboratoryRights.manageCatalogue)
/** Whoever adds a product sets its price right after. */
const edits = isLaboratoryWith(laboratoryRights.manageCatalogue, laboratoryRights.editProducts)

const ownClass = ({ world, asker }: Context, id: string) =>
  world.menus.classes.find(item => item.id === id && item.laboratory === asker.account.id)

const ownProduct = (context: Context, id: string) => {
  const product = context.world.menus.products.find(item => item.id === id)
  return product && ownClass(context, product.class) && product
}

// ---- The menu ----

handle(lab_list_ClassProduits, isLaboratoryWith(laboratoryRights.enter), ({ client }, { world, asker }) => {
  const { menus } = world
  const { id } = asker.account
  const plan = menus.plans[id]
  const planned = { plan: plan ? 'y' : 'n', parcels: plan?.parcels ?? '0', planOptions: plan?.options ?? 'vide' }
  if (!may(asker, laboratoryRights.seeCatalogue)) return planned
  const classes = menus.classes.filter(item => item.laboratory === id && item.client === client)
  const termsFor = (terms: Term[]) => String(termsOf(world, terms, id, client).length)
  return {
    ...planned,
    classes,
    products: menus.products.filter(product => classes.some(({ id }) => id === product.class)),
    offered: [...new Set(menus.offered.map(product => product.class))],
    mode: priceModeOf(world, id, client),
    privileges: termsFor(menus.privileges),
    offers: termsFor(menus.specialOffers),
  }
})

const flip = (item: { shown: boolean } | undefined) => {
  if (!item) return nothingThere
  item.shown = !item.shown
  return { ...done, shown: item.shown }
}

handle(lab_list_ClassProduits_aficheclass_yn, arranges, ({ id }, context) => flip(ownClass(context, id)))
handle(lab_list_ClassProduits_aficheproduits_yn, edits, ({ id }, context) => flip(ownProduct(context, id)))

handle(lab_list_ClassProduits_aficheclass_add, arranges, ({ name, client }, { world, asker }) => {
  const { offered, classes } = world.menus
  const laboratory = asker.account.id
  const exists = offered.some(product => product.class === name)
  if (!isPractice(client) || !exists) return denied
  if (!classes.some(item => item.laboratory === laboratory && item.client === client && item.name === name))
    classes.push({ id: newId(world), laboratory, client, name, shown: true })
  return done
})

handle(lab_list_ClassProduits_optionmenu_edit, arranges, ({ client, mode }, { world, asker }) => {
  if (!isPractice(client) || !['0', '1', '2'].includes(mode)) return denied
  world.menus.modes[`${asker.account.id} ${client}`] = mode
  return done
})

handle(lab_list_ClassProduits_aficheproduits_add, arranges, ({ client, class: id, name }, context) => {
  const group = ownClass(context, id)
  if (group?.client !== client || group.name !== name) return {}
  const { offered, products } = context.world.menus
  const has = (product: { id: string }) => products.some(item => item.class === id && item.offered === product.id)
  return { products: offered.filter(product => product.class === group.name && !has(product)) }
})

handle(lab_list_ClassProduits_aficheproduits_addOK, arranges, ({ product: asked, client }, context) => {
  const { offered, products } = context.world.menus
  const group = ownClass(context, asked.class)
  const product = offered.find(({ id }) => id === asked.offered)
  if (!group || !product) return nothingThere
  if (product.class !== group.name || client !== group.client) return denied
  // The app sends it again when the reply was lost.
  const added = products.find(item => item.class === group.id && item.offered === product.id)
  if (added) return { ...done, id: added.id }
  const id = newId(context.world)
  const { name } = product
  products.push({
    id,
    class: group.id,
    offered: product.id,
    name,
    description: '',
    price: '0',
    discount: '0',
    shown: false,
  })
  return { ...done, id }
})

handle(
  lab_list_ClassProduits_aficheproduits_edit,
  edits,
  ({ product: { id, price, discount, description } }, context) => {
    const product = ownProduct(context, id)
    if (!product) return nothingThere
    const areAmounts = [price, discount].every(amount => /^\d+(\.\d+)?$/.test(amount))
    if (!areAmounts || Number(discount) > Number(price)) return denied
    Object.assign(product, { price, discount, description })
    return done
  },
)

// ---- Terms of single dentists ----

const dentistOf = ({ accounts, links, startup }: World, account: string, client: string) => {
  // What guests look into is nobody's practice.
  const visited = links.find(({ user }) => user === startup.guest.user)?.account
  return accounts.find(({ id, kind, state }) => id === account && id !== visited && kind === client && state === '1')
}

const termsOf = (world: World, terms: Term[], laboratory: string, client: string) =>
  terms.filter(term => term.laboratory === laboratory && dentistOf(world, term.account, client))

const card = (world: World, { name, kind, city, icon }: Account) => ({
  name,
  kind,
  city: cityOf(world, city)?.label ?? '',
  icon,
})

const handleTerms = (
  verbs: typeof privilegeVerbs,
  of: 'privileges' | 'specialOffers',
  accepts: (value: string) => boolean,
  first: (world: World, laboratory: string, client: string) => string,
) => {
  const ownTerm = ({ world, asker }: Context, id: string) =>
    world.menus[of].find(term => term.id === id && term.laboratory === asker.account.id)

  handle(verbs.List, isLaboratoryWith(laboratoryRights.seeCatalogue), ({ client }, { world, asker }) => ({
    dentists: termsOf(world, world.menus[of], asker.account.id, client).map(({ id, account, value }) => ({
      ...card(world, dentistOf(world, account, client)!),
      id,
      value,
    })),
  }))

  handle(verbs.ListAdd, isLaboratoryWith(laboratoryRights.seeCatalogue), ({ client }, { world, asker }) => {
    if (!isPractice(client)) return {}
    const listed = termsOf(world, world.menus[of], asker.account.id, client)
    const free = world.accounts.filter(
      ({ id }) => dentistOf(world, id, client) && !listed.some(({ account }) => account === id),
    )
    return { dentists: free.map(account => ({ ...card(world, account), id: account.id })) }
  })

  handle(verbs.add, arranges, ({ account, kind }, { world, asker }) => {
    const laboratory = asker.account.id
    const terms = world.menus[of]
    if (!isPractice(kind) || !dentistOf(world, account, kind)) return nothingThere
    if (!terms.some(term => term.laboratory === laboratory && term.account === account))
      terms.push({ id: newId(world), laboratory, account, value: first(world, laboratory, kind) })
    return done
  })

  handle(verbs.edit, arranges, ({ id, value }, context) => {
    const term = ownTerm(context, id)
    if (!term) return nothingThere
    if (!accepts(value)) return denied
    term.value = value
    return done
  })

  handle(verbs.dell, arranges, ({ id }, context) => {
    const term = ownTerm(context, id)
    if (!term) return nothingThere
    const { menus } = context.world
    menus[of] = menus[of].filter(other => other !== term)
    return done
  })
}

// Until it is changed, a privilege shows prices as the menu does, and an offer takes nothing off.
handleTerms(privilegeVerbs, 'privileges', value => ['0', '1', '2'].includes(value), priceModeOf)
handleTerms(
  specialOfferVerbs,
  'specialOffers',
  value => value === '' || (Number(value) >= 0 && Number(value) < 99),
  () => '',
)

terminalCommands.add(
  'plan',
  'gives every laboratory and practice a parcel-box plan, or takes it away',
  ({ world: { accounts, menus } }) => {
    const active = Object.keys(menus.plans).length > 0
    const having = active ? [] : accounts.filter(({ kind }) => isProfessional(kind))
    menus.plans = Object.fromEntries(having.map(({ id }) => [id, { options: 'colis', parcels: '3' }]))
    return active ? 'No plans any more.' : 'Every laboratory and practice has a plan.'
  },
)
