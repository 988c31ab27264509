// Handles the requests for second-hand ads and job ads. Authors write and renew them, and other users read and report them.
import {
  type AdInput,
  type AdKind,
  adListSummaryCodec,
  adReasons,
  everywhere,
  jobAdRequests,
  secondHandAdRequests,
} from '../src/core/wire/ads'
import { type ItemState, itemState } from '../src/core/wire/items'
import { isPracticeOrLaboratory } from '../src/core/wire/professions'
import { jobRights, type RightName, secondHandRights } from '../src/core/wire/rights'
import type { ScreenName } from '../src/core/wire/screenNames'
import { type AdSample, jobSamples, secondHandSamples } from './adSamples'
import { terminalCommands } from './commands'
import {
  authorOrAdminAccessRule,
  canChangeItem,
  changeOwnItem,
  createEmptyPhotoSlots,
  findItemOfAccount,
  formatDate,
  type Item,
  type Paging,
  padPhotoSlots,
  registerItemHandlers,
  selectPage,
} from './items'
import { type Account, firstUserId, fullName, guestId, newId, samplePeople } from './people'
import {
  type Context,
  doneResponse,
  type Member,
  nothingToDoResponse,
  refusedResponse,
  registerHandler,
} from './platform'
import { isAdvertiser, isPracticeOrLaboratoryWith } from './rights'
import { countryOfCity, findCity } from './startup'
import type { World } from './world'

// The app's codes for the two kinds of ads.
const secondHandKind = 'DERIRIRIVERIV'
const jobKind = 'JOBESTAGE'

interface StoredAd extends AdInput, Item {
  kind: AdKind
  /** When the ad expires, as a timestamp in milliseconds. */
  end: number
  views: number
  /** Maps the ids of users who have reported the ad to their reasons. */
  reports: Record<string, string>
}

const dayMs = 86_400_000
const lifetimeMs = 30 * dayMs
/** Ads can be renewed during this time before they expire. */
const renewalPeriodMs = 7 * dayMs
const pageSize = 20

/** The settings that differ between second-hand ads and job ads. */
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

const isAdvertiserAccount = ({ kind }: Account) => kind === 'bonne_occasion'

// ---- The sample ads ----

/** The states of the first sample user's ads. The user has four ads of each kind in each account that can publish ads. */
const firstUserStates = [itemState.published, itemState.inReview, itemState.draft, itemState.published]

/** The author of a sample ad, the account to which the ad belongs, and the state of the ad. */
interface SampleAuthor {
  user: string
  account: Account
  state: ItemState
}

/** Lists all pairs of a sample user and one of their accounts that can publish ads. Guests are left out. */
const findPossibleAuthors = () => {
  const { accounts, links } = samplePeople()
  const publishers = accounts.filter(account => isPracticeOrLaboratory(account.kind) || isAdvertiserAccount(account))
  const linksWithoutGuests = links.filter(({ user }) => user !== guestId)
  return linksWithoutGuests.flatMap(({ user, account: accountId }) => {
    const account = publishers.find(({ id }) => id === accountId)
    return account ? [{ user, account }] : []
  })
}

/** Lists the authors of the sample ads, each with an account and the state of their ad. */
const createSampleAuthors = () => {
  const authors = findPossibleAuthors()
  const firstUserAuthors = authors.filter(({ user }) => user === firstUserId)
  const otherAuthors = authors.filter(({ user }) => user !== firstUserId)
  return {
    // Each account of the first sample user that can publish ads gets ads in every state, as examples.
    firstUser: firstUserStates.flatMap(state => firstUserAuthors.map((author): SampleAuthor => ({ ...author, state }))),
    others: otherAuthors.map((author): SampleAuthor => ({ ...author, state: itemState.published })),
  }
}

/** Selects the author of a sample ad. Every third ad belongs to the first sample user. */
const selectAuthor = ({ firstUser, others }: ReturnType<typeof createSampleAuthors>, adIndex: number) => {
  const belongsToFirstUser = adIndex % 3 === 0
  if (belongsToFirstUser) return firstUser[(adIndex / 3) % firstUser.length]!
  // Multiplying by seven mixes the authors. Otherwise, the ads would appear in the order of their authors' ids.
  return others[(adIndex * 7) % others.length]!
}

// The id of the first sample ad of each kind.
const firstSecondHandAdId = 501
const firstJobAdId = 601

/**
 * Returns a sample ad's time of publication. The 60 ads of each kind are up to 27 days old, because ads expire after 30 days.
 */
const sampleAdTime = (adIndex: number) => Date.now() - (adIndex * 27 * dayMs) / 60

/** Converts a Moroccan phone number to the international format, in which +212 replaces the first 0. */
const toInternationalNumber = (phone: string) => `+212${phone.slice(1)}`

/** Decides which optional details a sample ad has. They vary with its index, so that the list has examples of all cases. */
const optionalDetails = (index: number) => ({
  hasPhone: index % 5 !== 1,
  hasWhatsapp: index % 5 !== 3,
  isForAllCities: index % 9 === 8,
})

/** Creates a sample ad from its texts, with contact details, dates and an invented number of views. */
const createAd = (
  sample: AdSample,
  index: number,
  { id, kind, author }: { id: string; kind: AdKind; author: SampleAuthor },
): StoredAd => {
  const { user, account, state } = author
  const [phone = ''] = account.phones
  const { hasPhone, hasWhatsapp, isForAllCities } = optionalDetails(index)
  const at = sampleAdTime(index)
  const inventedViews = (index * 37) % 240
  return {
    ...sample,
    id,
    kind,
    user,
    account: account.id,
    state,
    phone: hasPhone ? phone : '',
    whatsapp: hasWhatsapp ? toInternationalNumber(phone) : '',
    city: isForAllCities ? everywhere : account.city,
    photos: padPhotoSlots(sample.photos),
    at,
    end: at + lifetimeMs,
    views: inventedViews,
    reports: {},
  }
}

interface AdData {
  /** The ads of both kinds, in all states. */
  all: StoredAd[]
  /** The blocked sections: "JOBESTAGE" for all users, or "JOBESTAGE 1" for the user with the id 1. */
  blocked: string[]
}

/** Creates the sample ads of both kinds. All users can enter both sections, so `blocked` is empty. */
export const sampleAds = (): AdData => {
  const authors = createSampleAuthors()
  const createAds = (kind: AdKind, samples: AdSample[], firstId: number) =>
    samples.map((sample, index) =>
      createAd(sample, index, { id: `${firstId + index}`, kind, author: selectAuthor(authors, index) }),
    )
  return {
    all: [
      ...createAds(secondHandKind, secondHandSamples, firstSecondHandAdId),
      ...createAds(jobKind, jobSamples, firstJobAdId),
    ],
    blocked: [],
  }
}

// ---- Access ----

/**
 * Creates the access rule of a section. All members of an advertiser's account have access, because such accounts have no
 * separate rights for staff.
 */
const accessRuleForSection = (kind: AdKind) => {
  const isProfessionalWithRight = isPracticeOrLaboratoryWith(sections[kind].right)
  return (requester: Member) => isAdvertiser(requester) || isProfessionalWithRight(requester)
}

/** True if the section is blocked for all users, or for the requester. */
const isBlocked = ({ ads }: World, { user }: Member, kind: AdKind) =>
  ads.blocked.includes(kind) || ads.blocked.includes(`${kind} ${user.id}`)

// ---- The state of an ad ----

const isExpired = ({ state, end }: StoredAd) => state === itemState.published && end <= Date.now()

const isRenewable = ({ state, end }: StoredAd) => state === itemState.published && end - Date.now() < renewalPeriodMs

const deleteAd = ({ ads }: World, deletedAd: StoredAd) => {
  ads.all = ads.all.filter(ad => ad !== deletedAd)
}

/** Renews an expired sample ad. Otherwise, the lists would be empty a month after the first start of the platform. */
const renewExpiredAd = (ad: StoredAd) => {
  // Several lifetimes may have passed if nobody has used the platform for months.
  const missedLifetimes = Math.ceil((Date.now() - ad.end) / lifetimeMs)
  ad.at += missedLifetimes * lifetimeMs
  ad.end += missedLifetimes * lifetimeMs
}

/** Deletes expired ads, but renews those of sample users who have never signed in. */
const processExpiredAds = (world: World) => {
  for (const ad of world.ads.all.filter(isExpired)) {
    const hasAuthorSignedIn = world.users.some(({ id, sessions }) => id === ad.user && sessions.length > 0)
    if (hasAuthorSignedIn) deleteAd(world, ad)
    else renewExpiredAd(ad)
  }
}

/** Returns all ads of this kind, whatever their state, after deleting or renewing the expired ones. */
const currentAds = (world: World, kind: AdKind) => {
  processExpiredAds(world)
  return world.ads.all.filter(ad => ad.kind === kind)
}

const findPublishedAd = (world: World, kind: AdKind, id: string) =>
  currentAds(world, kind).find(ad => ad.id === id && ad.state === itemState.published)

/** Returns the ads in this state that belong to the requester's account and that the requester may change. */
const manageableAds = (ads: StoredAd[], requester: Member, state: string) =>
  ads.filter(ad => ad.state === state && ad.account === requester.account.id && canChangeItem(requester, ad))

// ---- What the app displays of an ad ----

const accountOf = ({ accounts }: World, { account }: Item) => accounts.find(({ id }) => id === account)

const cityLabelOf = (world: World, { city }: StoredAd) =>
  city === everywhere ? city : (findCity(world, city)?.label ?? '')

/** Returns the country whose users see the ad. */
const countryOfAd = (world: World, ad: StoredAd) =>
  countryOfCity(world, ad.city === everywhere ? accountOf(world, ad)?.city : ad.city)

/** Returns the data of an ad for a list. `photo` is its first photo. */
const adRow = (world: World, ad: StoredAd) => ({
  ...ad,
  city: cityLabelOf(world, ad),
  photo: ad.photos[0] ?? '',
  date: formatDate(ad.at),
  time: String(ad.at),
})

/** Returns the data of an ad for its own page. `photo` is its first photo, and `photos` contains the others. */
const adDetails = (world: World, ad: StoredAd) => {
  const author = world.users.find(({ id }) => id === ad.user)
  const [, ...furtherPhotos] = ad.photos
  return {
    ...adRow(world, ad),
    photos: furtherPhotos,
    end: formatDate(ad.end),
    account: accountOf(world, ad)?.name ?? '',
    author: fullName(author),
    views: String(ad.views),
  }
}

// ---- All published ads ----

/**
 * Returns whether the section is blocked for all users (`Block_general`) or for the requester (`Block_user`), and how many ads
 * the requester can manage in each state.
 */
const listSummary = (world: World, requester: Member, kind: AdKind, ads: StoredAd[]) => {
  const countManageableAds = (state: ItemState) => String(manageableAds(ads, requester, state).length)
  return adListSummaryCodec.write({
    Block_general: world.ads.blocked.includes(kind) ? 'y' : 'n',
    Block_user: isBlocked(world, requester, kind) ? 'y' : 'n',
    [itemState.published]: countManageableAds(itemState.published),
    [itemState.inReview]: countManageableAds(itemState.inReview),
    [itemState.draft]: countManageableAds(itemState.draft),
  })
}

/**
 * Returns a page of the ads in the user's country, the latest first. Returns no ads if the section is blocked for the user.
 * `option` contains the result of `listSummary`.
 */
const listPublishedAds = (kind: AdKind, paging: Paging, { world, requester }: Context) => {
  const ads = currentAds(world, kind)
  const summary = listSummary(world, requester, kind, ads)
  if (isBlocked(world, requester, kind)) return { rows: [], option: summary }
  const country = countryOfCity(world, requester.user.city)
  const visibleAds = ads.filter(ad => ad.state === itemState.published && countryOfAd(world, ad) === country)
  return { rows: selectPage(visibleAds, paging, pageSize).map(ad => adRow(world, ad)), option: summary }
}

/**
 * Returns a published ad, and increases its number of views if another account opens it. The response is empty if the ad is no
 * longer published.
 */
const openPublishedAd = (kind: AdKind, id: string, { world, requester }: Context) => {
  const ad = findPublishedAd(world, kind, id)
  if (!ad) return {}
  const isVisitor = ad.account !== requester.account.id
  if (isVisitor) ad.views++
  return { ad: adDetails(world, ad) }
}

/** Reports an ad for one of the reasons that users can select. */
const reportAd = (kind: AdKind, { id, reason }: { id: string; reason: string }, context: Context) => {
  const { world, requester, showMessage } = context
  const ad = findPublishedAd(world, kind, id)
  if (!ad) return nothingToDoResponse
  if (isBlocked(world, requester, kind) || !adReasons.includes(reason)) return refusedResponse
  ad.reports[requester.user.id] = reason
  showMessage(`“${ad.title}” (${id}) was reported, for reason ${reason}.`)
  return doneResponse
}

/** Registers the handlers for listing, opening and reporting published ads. */
const registerPublishedAdHandlers = (kind: AdKind) => {
  const { verbs } = sections[kind]
  const sectionRule = accessRuleForSection(kind)
  registerHandler(verbs.list, sectionRule, (paging, context) => listPublishedAds(kind, paging, context))
  registerHandler(verbs.Article_afiche, sectionRule, ({ id }, context) => openPublishedAd(kind, id, context))
  registerHandler(verbs.Article_Warning, sectionRule, (report, context) => reportAd(kind, report, context))
}

// ---- The ads of the requester's account ----

/** The valid values of the field `figure`: the price of a second-hand ad, or the style of a job ad's card. */
const figurePatterns: Record<AdKind, RegExp> = { [secondHandKind]: /^\d{1,6}$/, [jobKind]: /^[1-7]$/ }

/** Checks the values that the author has entered for an ad. */
const isValidAd = (world: World, kind: AdKind, { title, figure, city }: AdInput) => {
  const isKnownCity = city === everywhere || findCity(world, city) !== undefined
  return title !== '' && figurePatterns[kind].test(figure) && isKnownCity
}

/** True if the lifetime of ads that the app has stored (`days`) is still the current one. */
const isCurrentLifetime = ({ shell }: World, kind: AdKind, days: string) =>
  shell.home[`${kind}_OP`].AutoTimeDell === days

/** Returns the screen on which the owner of an ad sees it. */
const ownAdScreen = (world: World, ad: StoredAd) => {
  const { ownAdScreens } = sections[ad.kind]
  const account = accountOf(world, ad)
  return account && isAdvertiserAccount(account) ? ownAdScreens.advertiser : ownAdScreens.professional
}

/** Starts the lifetime of an ad. An ad that was renewed before it was edited keeps the additional time. */
const startLifetime = (ad: StoredAd) => {
  ad.at = Date.now()
  ad.end = Math.max(ad.end, ad.at + lifetimeMs)
}

/** Creates a draft, and returns its id. Refuses if the lifetime of ads that the app sends (`autoTimeDell`) is outdated. */
const createDraft = (
  kind: AdKind,
  { ad, autoTimeDell: lifetimeKnownToApp }: { ad: AdInput; autoTimeDell: string },
  { world, requester }: Context,
) => {
  const isAccepted = isValidAd(world, kind, ad) && isCurrentLifetime(world, kind, lifetimeKnownToApp)
  if (isBlocked(world, requester, kind) || !isAccepted) return refusedResponse
  const id = newId(world)
  const now = Date.now()
  world.ads.all.push({
    ...ad,
    id,
    kind,
    user: requester.user.id,
    account: requester.account.id,
    state: itemState.draft,
    photos: createEmptyPhotoSlots(),
    at: now,
    end: now + lifetimeMs,
    views: 0,
    reports: {},
  })
  return { ...doneResponse, id }
}

/** Lists the ads in this state that the requester can manage, the latest first. */
const listOwnAds = (kind: AdKind, state: string, { world, requester }: Context) => {
  const ads = manageableAds(currentAds(world, kind), requester, state).sort((a, b) => b.at - a.at)
  return { rows: ads.map(ad => adRow(world, ad)) }
}

/**
 * True if the ad belongs to the open account or was written by the requester. The author counts, too, because a notification
 * can open an ad that belongs to another of the author's accounts.
 */
const isOwnAd = ({ account, user }: StoredAd, requester: Member) =>
  account === requester.account.id || user === requester.user.id

/** Returns an ad with the details that its owner needs to manage it. The response is empty if the ad no longer exists. */
const ownAdResponse = (kind: AdKind, id: string, { world, requester }: Context) => {
  const ad = currentAds(world, kind).find(ad => ad.id === id && isOwnAd(ad, requester))
  if (!ad) return {}
  return {
    ad: {
      ...adDetails(world, ad),
      city: { key: ad.city, label: cityLabelOf(world, ad) },
      state: ad.state,
      ownerAccount: ad.account,
      ownerUser: ad.user,
      renewable: isRenewable(ad),
      refused: ad.refused,
    },
  }
}

/** Changes the texts of a draft. */
const editDraft = (kind: AdKind, { id, ad: input }: { id: string; ad: AdInput }, context: Context) => {
  const { world } = context
  if (!isValidAd(world, kind, input)) return refusedResponse
  return changeOwnItem(context, currentAds(world, kind), { id, states: [itemState.draft] }, ad => {
    Object.assign(ad, input)
  })
}

/**
 * Extends a published ad by one lifetime if it expires soon. Refuses if the lifetime that the app sends (`autoTimeDell`, in
 * days) is outdated.
 */
const renewAd = (
  kind: AdKind,
  { id, autoTimeDell: lifetimeKnownToApp }: { id: string; autoTimeDell: string },
  { world, requester }: Context,
) => {
  if (!isCurrentLifetime(world, kind, lifetimeKnownToApp)) return refusedResponse
  const ad = findItemOfAccount(requester, currentAds(world, kind), id)
  if (!ad) return nothingToDoResponse
  if (!isRenewable(ad)) return refusedResponse
  ad.end += lifetimeMs
  return doneResponse
}

/** Registers the handlers for managing an account's own ads, such as creating, editing and renewing them. */
const registerOwnAdHandlers = (kind: AdKind) => {
  const { verbs } = sections[kind]
  const adsOfKind = (world: World) => currentAds(world, kind)
  const sectionRule = accessRuleForSection(kind)
  // Only the author of an ad and the account's administrator may edit or renew it.
  const authorOrAdminOnly = authorOrAdminAccessRule(sectionRule, adsOfKind)

  // Photos, publishing, reviews and deleting work in the same way for all kinds of items.
  registerItemHandlers(verbs, {
    canPublish: sectionRule,
    getItems: adsOfKind,
    deleteItem: deleteAd,
    // A tap on the notification about a review opens this screen, with the ad's kind and id as parameters.
    notificationScreen: ownAdScreen,
    screenParamsKind: kind,
    onPublish: startLifetime,
  })
  registerHandler(verbs.Article_add, sectionRule, (values, context) => createDraft(kind, values, context))
  registerHandler(verbs.list_myarticle, sectionRule, ({ state }, context) => listOwnAds(kind, state, context))
  registerHandler(verbs.myarticle_afiche, sectionRule, ({ id }, context) => ownAdResponse(kind, id, context))
  registerHandler(verbs.myarticle_EditTxt, authorOrAdminOnly, (values, context) => editDraft(kind, values, context))
  registerHandler(verbs.myarticle_ADDTIME, authorOrAdminOnly, (values, context) => renewAd(kind, values, context))
}

for (const kind of [secondHandKind, jobKind] as const) {
  registerPublishedAdHandlers(kind)
  registerOwnAdHandlers(kind)
}

// ---- The terminal ----

terminalCommands.add(
  'block',
  'ads | jobs [all] – blocks a section for the users who are signed in, or for all users, or unblocks it again',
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
