// The catalogues of laboratories. Each laboratory has a catalogue for each kind of practice, which consists of classes and their
// products. Laboratories can't invent products: they add some of the available ones, set the prices, and decide which dentists
// see them or get a discount.
import {
  addCatalogueProductRequest,
  addProductClassRequest,
  changeCatalogueProductRequest,
  changePriceVisibilityRequest,
  type EditableClass,
  type EditableProduct,
  fetchOwnCatalogueRequest,
  listAddableProductsRequest,
  priceVisibility,
  privilegeRequests,
  showOrHideProductClassRequest,
  showOrHideProductRequest,
  specialOfferRequests,
} from '../../src/core/wire/catalogues'
import { isPractice, isPracticeOrLaboratory, type PracticeKind } from '../../src/core/wire/professions'
import { laboratoryRights } from '../../src/core/wire/rights'
import { cityName } from '../countries'
import { type Context, doneResponse, newId, nothingToDoResponse, refusedResponse, registerHandler } from '../handlers'
import { type Account, guestId, isActive } from '../people'
import { hasAnyRight, isLaboratoryWith } from '../requesters'
import { terminalCommands } from '../terminal'
import type { World } from '../world'

export interface StoredClass extends EditableClass {
  laboratory: string
  /** The kind of practice that sees this product class. */
  practiceKind: PracticeKind
}

export interface StoredProduct extends EditableProduct {
  /** The id of this product in the list of available products. */
  availableProduct: string
}

// ---- Access ----

const canManageCatalogue = isLaboratoryWith(laboratoryRights.manageCatalogue)

/** Staff who manage the catalogue may also edit products, because they enter the price of each product that they add. */
const canEditProducts = isLaboratoryWith(laboratoryRights.manageCatalogue, laboratoryRights.editProducts)

const findOwnClass = ({ world, requester }: Context, id: string) =>
  world.catalogues.classes.find(item => item.id === id && item.laboratory === requester.account.id)

const findOwnProduct = (context: Context, id: string) => {
  const product = context.world.catalogues.products.find(item => item.id === id)
  return product && findOwnClass(context, product.class) ? product : undefined
}

// ---- The catalogue ----

/** For example, "201 dentiste" is the catalogue that the laboratory 201 shows to dentists. */
export const catalogueKey = (laboratoryId: string, practiceKind: string) => `${laboratoryId} ${practiceKind}`

export const cataloguePriceVisibility = ({ catalogues }: World, laboratoryId: string, practiceKind: string): string =>
  catalogues.priceVisibilities[catalogueKey(laboratoryId, practiceKind)] ?? priceVisibility.hidden

/**
 * What a laboratory has decided for an individual dentist. There are two kinds: a privilege says whether the dentist sees the
 * prices, and a special offer is a discount.
 */
export interface DentistTerm {
  id: string
  laboratory: string
  /** The id of the dentist's account. */
  account: string
  /** The value of a privilege is a `priceVisibility`. The value of a special offer is a percentage, or '' at first. */
  value: string
}

/** Leaves out the practice that all guests share, because laboratories can't set individual terms for it. */
const findActivePractice = ({ accounts }: World, accountId: string, practiceKind: string) =>
  accounts.find(
    account => account.id === accountId && account.id !== guestId && account.kind === practiceKind && isActive(account),
  )

/** Returns a laboratory's terms for dentists who have an active practice of this kind. */
const currentTerms = (world: World, terms: DentistTerm[], laboratoryId: string, practiceKind: string) =>
  terms.filter(term => term.laboratory === laboratoryId && findActivePractice(world, term.account, practiceKind))

registerHandler(
  fetchOwnCatalogueRequest,
  isLaboratoryWith(laboratoryRights.enter),
  ({ practiceKind }, { world, requester }) => {
    const { catalogues } = world
    const laboratoryId = requester.account.id
    const plan = catalogues.plans[laboratoryId]
    const planDetails = {
      hasPlan: plan !== undefined,
      parcels: plan?.parcels ?? '0',
      planOptions: plan?.options ?? 'vide',
    }
    if (!hasAnyRight(requester, laboratoryRights.seeCatalogue)) return planDetails

    const classes = catalogues.classes.filter(
      item => item.laboratory === laboratoryId && item.practiceKind === practiceKind,
    )
    const countTerms = (terms: DentistTerm[]) => String(currentTerms(world, terms, laboratoryId, practiceKind).length)
    return {
      ...planDetails,
      classes,
      products: catalogues.products.filter(product => classes.some(({ id }) => id === product.class)),
      offered: [...new Set(catalogues.availableProducts.map(product => product.class))],
      priceVisibility: cataloguePriceVisibility(world, laboratoryId, practiceKind),
      privileges: countTerms(catalogues.privileges),
      offers: countTerms(catalogues.specialOffers),
    }
  },
)

const toggleVisibility = (item: { shown: boolean } | undefined) => {
  if (!item) return nothingToDoResponse
  item.shown = !item.shown
  return { ...doneResponse, shown: item.shown }
}

registerHandler(showOrHideProductClassRequest, canManageCatalogue, ({ id }, context) =>
  toggleVisibility(findOwnClass(context, id)),
)
registerHandler(showOrHideProductRequest, canEditProducts, ({ id }, context) =>
  toggleVisibility(findOwnProduct(context, id)),
)

registerHandler(addProductClassRequest, canManageCatalogue, ({ name, practiceKind }, { world, requester }) => {
  const { availableProducts, classes } = world.catalogues
  const laboratory = requester.account.id
  const isAvailable = availableProducts.some(product => product.class === name)
  if (!isPractice(practiceKind) || !isAvailable) return refusedResponse
  const isAdded = classes.some(
    item => item.laboratory === laboratory && item.practiceKind === practiceKind && item.name === name,
  )
  if (!isAdded) classes.push({ id: newId(world), laboratory, practiceKind, name, shown: true })
  return doneResponse
})

const findAddedProduct = ({ catalogues }: World, classId: string, availableProductId: string) =>
  catalogues.products.find(product => product.class === classId && product.availableProduct === availableProductId)

registerHandler(listAddableProductsRequest, canManageCatalogue, ({ practiceKind, class: classId, name }, context) => {
  const { world } = context
  const ownClass = findOwnClass(context, classId)
  if (ownClass?.practiceKind !== practiceKind || ownClass.name !== name) return {}
  const productsOfClass = world.catalogues.availableProducts.filter(product => product.class === name)
  return { products: productsOfClass.filter(({ id }) => !findAddedProduct(world, classId, id)) }
})

registerHandler(addCatalogueProductRequest, canManageCatalogue, ({ product: request, practiceKind }, context) => {
  const { world } = context
  const { availableProducts, products } = world.catalogues
  const ownClass = findOwnClass(context, request.class)
  const product = availableProducts.find(({ id }) => id === request.offered)
  if (!ownClass || !product) return nothingToDoResponse
  if (product.class !== ownClass.name || practiceKind !== ownClass.practiceKind) return refusedResponse
  // If the response was lost, the user might add the product a second time.
  const added = findAddedProduct(world, ownClass.id, product.id)
  if (added) return { ...doneResponse, id: added.id }
  const id = newId(world)
  products.push({
    id,
    class: ownClass.id,
    availableProduct: product.id,
    name: product.name,
    description: '',
    price: '0',
    discount: '0',
    // Hidden at first, so that the laboratory can set the price before practices see the product.
    shown: false,
  })
  return { ...doneResponse, id }
})

registerHandler(changeCatalogueProductRequest, canEditProducts, ({ product: input }, context) => {
  const { id, price, discount, description } = input
  const product = findOwnProduct(context, id)
  if (!product) return nothingToDoResponse
  const hasValidAmounts = [price, discount].every(amount => /^\d+(\.\d+)?$/.test(amount))
  if (!hasValidAmounts || Number(discount) > Number(price)) return refusedResponse
  Object.assign(product, { price, discount, description })
  return doneResponse
})

// ---- Who sees the prices of a whole catalogue ----

const isPriceVisibility = (value: string) => Object.values<string>(priceVisibility).includes(value)

registerHandler(
  changePriceVisibilityRequest,
  canManageCatalogue,
  ({ practiceKind, priceVisibility: newVisibility }, { world, requester }) => {
    if (!isPractice(practiceKind) || !isPriceVisibility(newVisibility)) return refusedResponse
    world.catalogues.priceVisibilities[catalogueKey(requester.account.id, practiceKind)] = newVisibility
    return doneResponse
  },
)

// ---- Prices and discounts for individual dentists ----

const practiceSummary = (world: World, { name, kind, city, icon }: Account) => ({
  name,
  kind,
  city: cityName(world, city),
  icon,
})

interface TermKind {
  verbs: typeof privilegeRequests
  listName: 'privileges' | 'specialOffers'
  isValid: (value: string) => boolean
  initialValue: (world: World, laboratoryId: string, practiceKind: string) => string
}

const registerTermHandlers = ({ verbs, listName, isValid, initialValue }: TermKind) => {
  const canSeeCatalogue = isLaboratoryWith(laboratoryRights.seeCatalogue)
  const findOwnTerm = ({ world, requester }: Context, id: string) =>
    world.catalogues[listName].find(term => term.id === id && term.laboratory === requester.account.id)

  registerHandler(verbs.list, canSeeCatalogue, ({ practiceKind }, { world, requester }) => {
    const terms = currentTerms(world, world.catalogues[listName], requester.account.id, practiceKind)
    return {
      dentists: terms.map(({ id, account, value }) => ({
        ...practiceSummary(world, findActivePractice(world, account, practiceKind)!),
        id,
        value,
      })),
    }
  })

  registerHandler(verbs.listOtherDentists, canSeeCatalogue, ({ practiceKind }, { world, requester }) => {
    if (!isPractice(practiceKind)) return {}
    const terms = currentTerms(world, world.catalogues[listName], requester.account.id, practiceKind)
    const dentists = world.accounts.filter(
      ({ id }) => findActivePractice(world, id, practiceKind) && !terms.some(({ account }) => account === id),
    )
    return { dentists: dentists.map(account => ({ ...practiceSummary(world, account), id: account.id })) }
  })

  registerHandler(verbs.add, canManageCatalogue, ({ account, kind }, { world, requester }) => {
    const laboratory = requester.account.id
    const terms = world.catalogues[listName]
    if (!isPractice(kind) || !findActivePractice(world, account, kind)) return nothingToDoResponse
    const isAdded = terms.some(term => term.laboratory === laboratory && term.account === account)
    if (!isAdded) terms.push({ id: newId(world), laboratory, account, value: initialValue(world, laboratory, kind) })
    return doneResponse
  })

  registerHandler(verbs.edit, canManageCatalogue, ({ id, value }, context) => {
    const term = findOwnTerm(context, id)
    if (!term) return nothingToDoResponse
    if (!isValid(value)) return refusedResponse
    term.value = value
    return doneResponse
  })

  registerHandler(verbs.delete, canManageCatalogue, ({ id }, context) => {
    const deleted = findOwnTerm(context, id)
    if (!deleted) return nothingToDoResponse
    const { catalogues } = context.world
    catalogues[listName] = catalogues[listName].filter(term => term !== deleted)
    return doneResponse
  })
}

registerTermHandlers({
  verbs: privilegeRequests,
  listName: 'privileges',
  isValid: isPriceVisibility,
  initialValue: cataloguePriceVisibility,
})

registerTermHandlers({
  verbs: specialOfferRequests,
  listName: 'specialOffers',
  isValid: value => Number(value) < 99,
  initialValue: () => '',
})

// ---- The terminal ----

terminalCommands.add(
  'plan',
  'gives a parcel-box plan to every laboratory and practice, or ends all plans',
  ({ world: { accounts, catalogues } }) => {
    if (Object.keys(catalogues.plans).length > 0) {
      catalogues.plans = {}
      return 'No plans any more.'
    }
    const subscribers = accounts.filter(({ kind }) => isPracticeOrLaboratory(kind))
    catalogues.plans = Object.fromEntries(subscribers.map(({ id }) => [id, { options: 'colis', parcels: '3' }]))
    return 'Every laboratory and practice has a plan.'
  },
)
