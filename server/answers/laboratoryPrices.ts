// Which dentists see a laboratory's prices, and which of them get a discount.
import {
  changePriceVisibilityRequest,
  priceVisibility,
  privilegeRequests,
  specialOfferRequests,
} from '../../src/core/wire/laboratoryMenus'
import { isPractice } from '../../src/core/wire/professions'
import { laboratoryRights } from '../../src/core/wire/rights'
import { cityName } from '../countries'
import { type Context, doneResponse, newId, nothingToDoResponse, refusedResponse, registerHandler } from '../handlers'
import { type Account, guestId, isActive } from '../people'
import { isLaboratoryWith } from '../requesters'
import type { World } from '../world'

export const canManageCatalogue = isLaboratoryWith(laboratoryRights.manageCatalogue)

// ---- The setting of a whole catalogue ----

const isPriceVisibility = (value: string) => Object.values<string>(priceVisibility).includes(value)

/** For example, "201 dentiste" is the catalogue that the laboratory 201 shows to dentists. */
export const catalogueKey = (laboratoryId: string, practiceKind: string) => `${laboratoryId} ${practiceKind}`

export const cataloguePriceVisibility = ({ menus }: World, laboratoryId: string, practiceKind: string): string =>
  menus.priceVisibilities[catalogueKey(laboratoryId, practiceKind)] ?? priceVisibility.hidden

registerHandler(
  changePriceVisibilityRequest,
  canManageCatalogue,
  ({ practiceKind, priceVisibility: newVisibility }, { world, requester }) => {
    if (!isPractice(practiceKind) || !isPriceVisibility(newVisibility)) return refusedResponse
    world.menus.priceVisibilities[catalogueKey(requester.account.id, practiceKind)] = newVisibility
    return doneResponse
  },
)

// ---- The terms for individual dentists ----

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
export const currentTerms = (world: World, terms: DentistTerm[], laboratoryId: string, practiceKind: string) =>
  terms.filter(term => term.laboratory === laboratoryId && findActivePractice(world, term.account, practiceKind))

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
    world.menus[listName].find(term => term.id === id && term.laboratory === requester.account.id)

  registerHandler(verbs.list, canSeeCatalogue, ({ practiceKind }, { world, requester }) => {
    const terms = currentTerms(world, world.menus[listName], requester.account.id, practiceKind)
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
    const terms = currentTerms(world, world.menus[listName], requester.account.id, practiceKind)
    const dentists = world.accounts.filter(
      ({ id }) => findActivePractice(world, id, practiceKind) && !terms.some(({ account }) => account === id),
    )
    return { dentists: dentists.map(account => ({ ...practiceSummary(world, account), id: account.id })) }
  })

  registerHandler(verbs.add, canManageCatalogue, ({ account, kind }, { world, requester }) => {
    const laboratory = requester.account.id
    const terms = world.menus[listName]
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
    const { menus } = context.world
    menus[listName] = menus[listName].filter(term => term !== deleted)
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
  isValid: value => value === '' || (Number(value) >= 0 && Number(value) < 99),
  initialValue: () => '',
})
