// Second-hand ads and job ads. Authors write and renew them, and other users read and report them.
import { type AdInput, type AdKind, everywhere, jobAdRequests, secondHandAdRequests } from '../../src/core/wire/ads'
import type { Paging } from '../../src/core/wire/codec'
import { type ItemState, itemState } from '../../src/core/wire/items'
import { jobRights, secondHandRights } from '../../src/core/wire/rights'
import type { RightName } from '../../src/core/wire/rightsLayouts'
import type { ScreenName } from '../../src/core/wire/screenNames'
import { cityName, countryOfCity, findCity } from '../countries'
import { dayMs, formatDate } from '../dates'
import {
  type Context,
  doneResponse,
  newId,
  nothingToDoResponse,
  refusedResponse,
  registerHandler,
  selectPage,
} from '../handlers'
import { type Account, fullName } from '../people'
import { isAdvertiser, isPracticeOrLaboratoryWith, type Member } from '../requesters'
import { terminalCommands } from '../terminal'
import type { World } from '../world'
import {
  authorOrAdminAccessRule,
  canChangeItem,
  changeItemOfAccount,
  findItemOfAccount,
  type Item,
  photoSlots,
  registerItemHandlers,
} from './items'

// The app's codes for the two kinds of ads.
export const secondHandKind = 'DERIRIRIVERIV'
export const jobKind = 'JOBESTAGE'

export interface StoredAd extends AdInput, Item {
  kind: AdKind
  /** When the ad expires, as a timestamp in milliseconds. */
  end: number
  views: number
}

export const lifetimeMs = 30 * dayMs
/** Ads can be renewed during this time before they expire. */
const renewalPeriodMs = 7 * dayMs
const pageSize = 20

interface AdSection {
  verbs: typeof jobAdRequests
  right: RightName
  /** The screens on which authors see their own ads: one for professionals, and one for advertisers. */
  ownAdScreens: { professional: ScreenName; advertiser: ScreenName }
}

const sections: Record<AdKind, AdSection> = {
  [secondHandKind]: {
    verbs: secondHandAdRequests,
    right: secondHandRights.enter,
    ownAdScreens: {
      professional: 'HomeAplication_p4-DerirIriverivArticle_myarticle_afiche',
      advertiser: 'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_afiche',
    },
  },
  [jobKind]: {
    verbs: jobAdRequests,
    right: jobRights.enter,
    ownAdScreens: {
      professional: 'HomeAplication_p7-JobeStageArticle_myarticle_afiche',
      advertiser: 'HomeAplication_Anonnce_jobe_stage_p1-myarticle_afiche',
    },
  },
}

export const isAdvertiserAccount = ({ kind }: Account) => kind === 'bonne_occasion'

// ---- The stored ads ----

const isRenewable = ({ state, end }: StoredAd) => state === itemState.published && end - Date.now() < renewalPeriodMs

const deleteAd = ({ ads }: World, deletedAd: StoredAd) => {
  ads.all = ads.all.filter(ad => ad !== deletedAd)
}

const adsOfKind = ({ ads }: World, kind: AdKind) => ads.all.filter(ad => ad.kind === kind)

const findPublishedAd = (world: World, kind: AdKind, id: string) =>
  adsOfKind(world, kind).find(ad => ad.id === id && ad.state === itemState.published)

const manageableAds = (ads: StoredAd[], requester: Member, state: string) =>
  ads.filter(ad => ad.state === state && ad.account === requester.account.id && canChangeItem(requester, ad))

// ---- What the app displays of an ad ----

const accountOf = ({ accounts }: World, { account }: Item) => accounts.find(({ id }) => id === account)

/** Only users in this country see the ad. */
const countryOfAd = (world: World, ad: StoredAd) =>
  countryOfCity(world, ad.city === everywhere ? accountOf(world, ad)?.city : ad.city)

const adRow = (world: World, ad: StoredAd) => ({
  ...ad,
  city: cityName(world, ad.city),
  photo: ad.photos[0] ?? '',
  date: formatDate(ad.at),
  time: String(ad.at),
})

const adDetails = (world: World, ad: StoredAd) => {
  const author = world.users.find(({ id }) => id === ad.user)
  return {
    ...adRow(world, ad),
    // The first photo is in `photo`.
    photos: ad.photos.slice(1),
    end: formatDate(ad.end),
    account: accountOf(world, ad)?.name ?? '',
    author: fullName(author),
    views: String(ad.views),
  }
}

// ---- All published ads ----

const isBlocked = ({ ads }: World, { user }: Member, kind: AdKind) =>
  ads.blocked.includes(kind) || ads.blocked.includes(`${kind} ${user.id}`)

const listSummary = (world: World, requester: Member, kind: AdKind, ads: StoredAd[]) => {
  const countManageableAds = (state: ItemState) => String(manageableAds(ads, requester, state).length)
  return {
    sectionBlocked: world.ads.blocked.includes(kind),
    userBlocked: isBlocked(world, requester, kind),
    [itemState.published]: countManageableAds(itemState.published),
    [itemState.inReview]: countManageableAds(itemState.inReview),
    [itemState.draft]: countManageableAds(itemState.draft),
  }
}

const listPublishedAds = (kind: AdKind, paging: Paging, { world, requester }: Context) => {
  const ads = adsOfKind(world, kind)
  const summary = listSummary(world, requester, kind, ads)
  if (isBlocked(world, requester, kind)) return { rows: [], summary }
  const country = countryOfCity(world, requester.user.city)
  const visibleAds = ads.filter(ad => ad.state === itemState.published && countryOfAd(world, ad) === country)
  return { rows: selectPage(visibleAds, ({ at }) => at, paging, pageSize).map(ad => adRow(world, ad)), summary }
}

const openPublishedAd = (kind: AdKind, id: string, { world, requester }: Context) => {
  const ad = findPublishedAd(world, kind, id)
  if (!ad) return {}
  // Only views by other accounts count.
  if (ad.account !== requester.account.id) ad.views++
  return { ad: adDetails(world, ad) }
}

const reportAd = (kind: AdKind, { id, reason }: { id: string; reason: string }, context: Context) => {
  const { world, requester, showMessage } = context
  const ad = findPublishedAd(world, kind, id)
  if (!ad) return nothingToDoResponse
  if (isBlocked(world, requester, kind) || !/^[1-4]$/.test(reason)) return refusedResponse
  showMessage(`“${ad.title}” (${id}) was reported, for reason ${reason}.`)
  return doneResponse
}

// ---- The ads of the requester's account ----

/** The valid values of the field `figure`: the price of a second-hand ad, or the style of a job ad's card. */
const figurePatterns: Record<AdKind, RegExp> = { [secondHandKind]: /^\d{1,6}$/, [jobKind]: /^[1-7]$/ }

const isValidAd = (world: World, kind: AdKind, { title, figure, city }: AdInput) => {
  const isKnownCity = city === everywhere || findCity(world, city) !== undefined
  return title !== '' && figurePatterns[kind].test(figure) && isKnownCity
}

/** With a new or renewed ad, the app sends the lifetime that it has stored. If that is outdated, the ad is refused. */
const isCurrentLifetime = ({ home }: World, kind: AdKind, days: string) =>
  (kind === jobKind ? home.jobsConfig : home.secondHandConfig).lifetime === days

const ownAdScreen = (world: World, ad: StoredAd) => {
  const { ownAdScreens } = sections[ad.kind]
  const account = accountOf(world, ad)
  return account && isAdvertiserAccount(account) ? ownAdScreens.advertiser : ownAdScreens.professional
}

const createDraft = (
  kind: AdKind,
  { input, lifetime }: { input: AdInput; lifetime: string },
  { world, requester }: Context,
) => {
  const isAccepted = isValidAd(world, kind, input) && isCurrentLifetime(world, kind, lifetime)
  if (isBlocked(world, requester, kind) || !isAccepted) return refusedResponse
  const id = newId(world)
  const now = Date.now()
  world.ads.all.push({
    ...input,
    id,
    kind,
    user: requester.user.id,
    account: requester.account.id,
    state: itemState.draft,
    photos: photoSlots(),
    at: now,
    end: now + lifetimeMs,
    views: 0,
  })
  return { ...doneResponse, id }
}

const listOwnAds = (kind: AdKind, state: string, { world, requester }: Context) => {
  const ads = manageableAds(adsOfKind(world, kind), requester, state).sort((a, b) => b.at - a.at)
  return { rows: ads.map(ad => adRow(world, ad)) }
}

/**
 * True if the ad belongs to the open account or was written by the requester. The author counts, too, because a notification
 * can open an ad that belongs to another of the author's accounts.
 */
const isOwnAd = ({ account, user }: StoredAd, requester: Member) =>
  account === requester.account.id || user === requester.user.id

const openOwnAd = (kind: AdKind, id: string, { world, requester }: Context) => {
  const ad = adsOfKind(world, kind).find(ad => ad.id === id && isOwnAd(ad, requester))
  if (!ad) return {}
  return {
    ad: {
      ...adDetails(world, ad),
      city: { key: ad.city, label: cityName(world, ad.city) },
      state: ad.state,
      ownerAccount: ad.account,
      ownerUser: ad.user,
      renewable: isRenewable(ad),
    },
  }
}

const editDraft = (kind: AdKind, { id, input }: { id: string; input: AdInput }, context: Context) => {
  const { world } = context
  if (!isValidAd(world, kind, input)) return refusedResponse
  return changeItemOfAccount(context, adsOfKind(world, kind), { id, states: [itemState.draft] }, ad => {
    Object.assign(ad, input)
  })
}

const renewAd = (kind: AdKind, { id, lifetime }: { id: string; lifetime: string }, { world, requester }: Context) => {
  if (!isCurrentLifetime(world, kind, lifetime)) return refusedResponse
  const ad = findItemOfAccount(requester, adsOfKind(world, kind), id)
  if (!ad) return nothingToDoResponse
  if (!isRenewable(ad)) return refusedResponse
  ad.end += lifetimeMs
  return doneResponse
}

// ---- The requests ----

for (const kind of [secondHandKind, jobKind] as const) {
  const { verbs, right } = sections[kind]
  const isProfessionalWithRight = isPracticeOrLaboratoryWith(right)
  const sectionRule = (requester: Member) => isAdvertiser(requester) || isProfessionalWithRight(requester)
  registerHandler(verbs.list, sectionRule, (paging, context) => listPublishedAds(kind, paging, context))
  registerHandler(verbs.fetchPublished, sectionRule, ({ id }, context) => openPublishedAd(kind, id, context))
  registerHandler(verbs.report, sectionRule, (report, context) => reportAd(kind, report, context))

  const getItems = (world: World) => adsOfKind(world, kind)
  const authorOrAdminOnly = authorOrAdminAccessRule(sectionRule, getItems)
  registerItemHandlers(verbs, {
    canPublish: sectionRule,
    getItems,
    deleteItem: deleteAd,
    notificationScreen: ownAdScreen,
    screenParamsKind: kind,
  })
  registerHandler(verbs.create, sectionRule, (values, context) => createDraft(kind, values, context))
  registerHandler(verbs.listOwn, sectionRule, ({ state }, context) => listOwnAds(kind, state, context))
  registerHandler(verbs.fetchOwn, sectionRule, ({ id }, context) => openOwnAd(kind, id, context))
  registerHandler(verbs.editText, authorOrAdminOnly, (values, context) => editDraft(kind, values, context))
  registerHandler(verbs.renew, authorOrAdminOnly, (values, context) => renewAd(kind, values, context))
}

// ---- The terminal ----

terminalCommands.add(
  'block ads | jobs [all]',
  'blocks a section for the users who are signed in, or for all users, or unblocks it again',
  ({ world }, [section = '', audience]) => {
    const kind = { ads: secondHandKind, jobs: jobKind }[section]
    if (!kind) return 'Which section: ads or jobs?'
    const signedInUsers = world.users.filter(({ sessions }) => sessions.length)
    const blocks = audience === 'all' ? [kind] : signedInUsers.map(({ id }) => `${kind} ${id}`)
    const { ads } = world
    if (blocks.some(block => ads.blocked.includes(block))) {
      ads.blocked = ads.blocked.filter(block => !blocks.includes(block))
      return 'Unblocked.'
    }
    ads.blocked.push(...blocks)
    return 'Blocked.'
  },
)
