// The catalogues of laboratories. Each laboratory has a catalogue for each kind of practice, which consists of classes and their
// products. Laboratories can't invent products: they add some of the available ones, and set the prices.
import {
  addCatalogueProductRequest,
  addProductClassRequest,
  changeCatalogueProductRequest,
  type EditableClass,
  type EditableProduct,
  fetchOwnCatalogueRequest,
  listAddableProductsRequest,
  showOrHideProductClassRequest,
  showOrHideProductRequest,
} from '../../src/core/wire/laboratoryMenus'
import { isPractice, isPracticeOrLaboratory, type PracticeKind } from '../../src/core/wire/professions'
import { laboratoryRights } from '../../src/core/wire/rights'
import { type Context, doneResponse, newId, nothingToDoResponse, refusedResponse, registerHandler } from '../handlers'
import { hasAnyRight, isLaboratoryWith } from '../requesters'
import { terminalCommands } from '../terminal'
import type { World } from '../world'
import { canManageCatalogue, cataloguePriceVisibility, currentTerms, type DentistTerm } from './laboratoryPrices'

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

/** Staff who manage the catalogue may also edit products, because they enter the price of each product that they add. */
const canEditProducts = isLaboratoryWith(laboratoryRights.manageCatalogue, laboratoryRights.editProducts)

const findOwnClass = ({ world, requester }: Context, id: string) =>
  world.menus.classes.find(item => item.id === id && item.laboratory === requester.account.id)

const findOwnProduct = (context: Context, id: string) => {
  const product = context.world.menus.products.find(item => item.id === id)
  return product && findOwnClass(context, product.class) ? product : undefined
}

// ---- The catalogue ----

registerHandler(
  fetchOwnCatalogueRequest,
  isLaboratoryWith(laboratoryRights.enter),
  ({ practiceKind }, { world, requester }) => {
    const { menus } = world
    const laboratoryId = requester.account.id
    const plan = menus.plans[laboratoryId]
    const planDetails = {
      hasPlan: plan !== undefined,
      parcels: plan?.parcels ?? '0',
      planOptions: plan?.options ?? 'vide',
    }
    if (!hasAnyRight(requester, laboratoryRights.seeCatalogue)) return planDetails

    const classes = menus.classes.filter(item => item.laboratory === laboratoryId && item.practiceKind === practiceKind)
    const countTerms = (terms: DentistTerm[]) => String(currentTerms(world, terms, laboratoryId, practiceKind).length)
    return {
      ...planDetails,
      classes,
      products: menus.products.filter(product => classes.some(({ id }) => id === product.class)),
      offered: [...new Set(menus.availableProducts.map(product => product.class))],
      priceVisibility: cataloguePriceVisibility(world, laboratoryId, practiceKind),
      privileges: countTerms(menus.privileges),
      offers: countTerms(menus.specialOffers),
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
  const { availableProducts, classes } = world.menus
  const laboratory = requester.account.id
  const isAvailable = availableProducts.some(product => product.class === name)
  if (!isPractice(practiceKind) || !isAvailable) return refusedResponse
  const isAdded = classes.some(
    item => item.laboratory === laboratory && item.practiceKind === practiceKind && item.name === name,
  )
  if (!isAdded) classes.push({ id: newId(world), laboratory, practiceKind, name, shown: true })
  return doneResponse
})

const findAddedProduct = ({ menus }: World, classId: string, availableProductId: string) =>
  menus.products.find(product => product.class === classId && product.availableProduct === availableProductId)

registerHandler(listAddableProductsRequest, canManageCatalogue, ({ practiceKind, class: classId, name }, context) => {
  const { world } = context
  const ownClass = findOwnClass(context, classId)
  if (ownClass?.practiceKind !== practiceKind || ownClass.name !== name) return {}
  const productsOfClass = world.menus.availableProducts.filter(product => product.class === name)
  return { products: productsOfClass.filter(({ id }) => !findAddedProduct(world, classId, id)) }
})

registerHandler(addCatalogueProductRequest, canManageCatalogue, ({ product: request, practiceKind }, context) => {
  const { world } = context
  const { availableProducts, products } = world.menus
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

// ---- The terminal ----

terminalCommands.add(
  'plan',
  'gives a parcel-box plan to every laboratory and practice, or ends all plans',
  ({ world: { accounts, menus } }) => {
    if (Object.keys(menus.plans).length > 0) {
      menus.plans = {}
      return 'No plans any more.'
    }
    const subscribers = accounts.filter(({ kind }) => isPracticeOrLaboratory(kind))
    menus.plans = Object.fromEntries(subscribers.map(({ id }) => [id, { options: 'colis', parcels: '3' }]))
    return 'Every laboratory and practice has a plan.'
  },
)
