// What the files in `answers/` share. `registerHandler` says how the platform answers a request, and who may send it. The rest
// are the usual responses, new ids, and the pages of long lists.
import { type Fields, outcomes, type Paging, type ValuesOf } from '../src/core/wire/codec'
import { changedCode, notAllowedCode, writeFailedCode } from '../src/core/wire/responseCodes'
import type { ResponseOf, Verb, VerbResponse } from '../src/core/wire/verb'
import type { Member, Requester } from './requesters'
import type { World } from './world'

/** What a handler gets in addition to the values of the request. */
export interface Context<R extends Requester = Member> {
  world: World
  requester: R
  language: string
  /** The host name by which the app reached the platform. */
  host: string
  /** Identifies the app's release. This code is also the passphrase for most responses. */
  installCode: string
  /** Shows a message in the terminal. A real platform would send it by SMS or e-mail, or to its staff. */
  showMessage: (text: string) => void
}

type AccessRule<V extends Fields = Fields> = (requester: Member, values: ValuesOf<V>, world: World) => boolean

/** Used in place of an access rule for requests that need no session, such as the sign-in. */
export const publicAccess = 'anybody'

export const notAllowedResponse = { code: notAllowedCode }

// The responses to requests that change something:
export const changedResponse = { code: changedCode }
export const writeFailedResponse = { code: writeFailedCode }
// The same for verbs whose response has the field `outcome`:
export const doneResponse = { outcome: outcomes.done } as const
export const refusedResponse = { outcome: outcomes.refused } as const
/** The response if the item that should be changed doesn't exist. */
export const nothingToDoResponse = { outcome: outcomes.nothingToDo } as const

export type AnyResponse = Partial<VerbResponse<Fields, Fields>>

export interface Route {
  verb: Verb
  accessRule: AccessRule | typeof publicAccess
  handler: (values: ValuesOf<Fields>, context: Context<Requester>) => AnyResponse
  /** True if guests may also use a verb that changes something. */
  guestsMayWrite: boolean
}

/**
 * All routes, by the family and the name of their verb. `Route` doesn't specify the types of the fields, because they differ
 * between verbs. `registerHandler` checks that each handler fits its verb.
 */
export const routes = new Map<string, Route>()

/** Only handlers with public access get requesters who aren't signed in to an account. */
type RequesterAllowedBy<Rule> = Rule extends typeof publicAccess ? Requester : Member

/** The app may send a request again after a failure, so handlers have to allow for repeated requests. */
export const registerHandler = <V extends Verb, Rule extends AccessRule<V['requestFields']> | typeof publicAccess>(
  verb: V,
  accessRule: Rule,
  handler: (values: ValuesOf<V['requestFields']>, context: Context<RequesterAllowedBy<Rule>>) => Partial<ResponseOf<V>>,
  { guestsMayWrite = false } = {},
): void => {
  // Each verb has its own types of fields, but all entries of `routes` need the same type, so cast the route.
  const route = { verb, accessRule, handler, guestsMayWrite } as Route
  routes.set(`${verb.family}@${verb.name}`, route)
}

/** Each id is greater than all previous ones. All kinds of data share one counter. */
export const newId = (world: { lastId: number }): string => {
  world.lastId++
  // The ids from 2000 to 2999 belong to the products of the sample shops.
  if (world.lastId >= 2000 && world.lastId <= 2999) world.lastId = 3000
  return String(world.lastId)
}

/** Selects a page of a list that begins with the latest row. For further pages, the app sends this row's time as the anchor. */
export const selectPage = <Row>(
  rows: Row[],
  timeOf: (row: Row) => string | number,
  { offset, anchor }: Paging,
  pageSize: number,
) => {
  const start = Number(offset) || 0
  return rows
    .map(row => ({ row, time: String(timeOf(row)) }))
    .filter(({ time }) => anchor === '0' || time <= anchor)
    .sort((a, b) => b.time.localeCompare(a.time))
    .slice(start, start + pageSize)
    .map(({ row }) => row)
}
