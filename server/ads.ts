// Second-hand ads and job ads: their authors write and renew them, and other users read and report them.
import {
  type AdInput,
  type AdKind,
  adListSummaryCodec,
  adReasons,
  everywhere,
  jobVerbs,
  secondHandVerbs,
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
  fillPhotoSlots,
  findOwnItem,
  formatDate,
  type Item,
  registerItemHandlers,
  selectPage,
} from './items'
import { type Account, firstUserId, fullName, guestId, newId, samplePeople } from './people'
import { doneResponse, type Member, nothingToDoResponse, refusedResponse, registerHandler } from './platform'
import { isAdvertiser, isPracticeOrLaboratoryWith } from './rights'
import { countryOfCity, findCity } from './startup'
import type { World } from './world'

// The app's codes for the two kinds of ads.
const secondHandKind = 'DERIRIRIVERIV'
const jobKind = 'JOBESTAGE'

interface StoredAd extends AdInput, Item {
  kind: AdKind
  /** When the ad expires, in milliseconds. */
  end: number
  views: number
  /** Why users have reported the ad: the reason of each user, by the user's id. */
  reports: Record<string, string>
}

const dayMs = 86_400_000
const lifetimeMs = 30 * dayMs
/** An ad can only be renewed when it expires within this time. */
const renewalPeriodMs = 7 * dayMs
const pageSize = 20

/** What differs between second-hand ads and job ads. */
interface AdSection {
  verbs: typeof jobVerbs
  right: RightName
  /** The screens on which authors see their ads. Advertisers' accounts have a screen of their own. */
  ownAdScreens: { professional: ScreenName; advertiser: ScreenName }
}

const sections: Record<AdKind, AdSection> = {
  [secondHandKind]: {
    verbs: secondHandVerbs,
    right: secondHandRights.enter,
    ownAdScreens: {
      professional: 'HomeAplication_p4-DerirIriverivArticle_myarticle_afiche',
      advertiser: 'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_afiche',
    },
  },
  [jobKind]: {
    verbs: jobVerbs,
    right: jobRights.enter,
    ownAdScreens: {
      professional: 'HomeAplication_p7-JobeStageArticle_myarticle_afiche',
      advertiser: 'HomeAplication_Anonnce_jobe_stage_p1-myarticle_afiche',
    },
  },
}

const isAdvertiserAccount = ({ kind }: Account) => kind === 'bonne_occasion'

// ---- The sample ads ----

/** The states of the first sample user's ads. */
const firstUserStates = [itemState.published, itemState.inReview, itemState.draft, itemState.published]

/** The author of a sample ad, the account to which the ad belongs, and the state of the ad. */
interface SampleAuthor {
  user: string
  account: Account
  state: ItemState
}

/** Lists the sample users who work in accounts that can publish ads, once for each of these accounts. Guests are left out. */
const findPossibleAuthors = () => {
  const { accounts, links } = samplePeople()
  const publishers = accounts.filter(account => isPracticeOrLaboratory(account.kind) || isAdvertiserAccount(account))
  return links.flatMap(({ user, account: accountId }) => {
    const account = publishers.find(({ id }) => id === accountId)
    return account && user !== guestId ? [{ user, account }] : []
  })
}

/** Lists the authors of the sample ads, each with the state of their ad. */
const createSampleAuthors = () => {
  const authors = findPossibleAuthors()
  const firstUserAuthors = authors.filter(({ user }) => user === firstUserId)
  const otherAuthors = authors.filter(({ user }) => user !== firstUserId)
  return {
    // The first sample user has ads in every state, in each of their accounts.
    firstUser: firstUserStates.flatMap(state => firstUserAuthors.map((author): SampleAuthor => ({ ...author, state }))),
    others: otherAuthors.map((author): SampleAuthor => ({ ...author, state: itemState.published })),
  }
}

/** Selects the author of a sample ad. Every third ad belongs to the first sample user. */
const selectAuthor = ({ firstUser, others }: ReturnType<typeof createSampleAuthors>, adIndex: number) => {
  const belongsToFirstUser = adIndex % 3 === 0
  if (belongsToFirstUser) return firstUser[(adIndex / 3) % firstUser.length]!
  // The steps of seven mix the authors, who would otherwise appear in the order of their ids.
  return others[(adIndex * 7) % others.length]!
}

// The sample ads of each kind are numbered from these ids.
const firstSecondHandAdId = 501
const firstJobAdId = 601

/**
 * Completes the texts of a sample ad with contact details and dates. The index decides about the optional details, so that the
 * list contains examples of all cases.
 */
const createAd = (
  sample: AdSample,
  index: number,
  { id, kind, author }: { id: string; kind: AdKind; author: SampleAuthor },
): StoredAd => {
  const { user, account, state } = author
  const [phone = ''] = account.phones
  // Some authors can only be reached on WhatsApp, some only by phone, and most in both ways.
  const hasPhone = index % 5 !== 1
  const hasWhatsapp = index % 5 !== 3
  const isForAllCities = index % 9 === 8
  // There are 60 sample ads of each kind. They are up to 27 days old, because ads expire after 30 days.
  const at = Date.now() - (index * 27 * dayMs) / 60
  return {
    ...sample,
    id,
    kind,
    user,
    account: account.id,
    state,
    phone: hasPhone ? phone : '',
    // The international number, in which the dial code takes the place of the first 0.
    whatsapp: hasWhatsapp ? `+212${phone.slice(1)}` : '',
    city: isForAllCities ? everywhere : account.city,
    photos: fillPhotoSlots(sample.photos),
    at,
    end: at + lifetimeMs,
    views: (index * 37) % 240,
    reports: {},
  }
}

/** Creates the sample ads of both kinds. No section is blocked. */
export const sampleAds = () => {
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
    /** The blocked sections: "JOBESTAGE" for all users, or "JOBESTAGE 1" for the user with the id 1. */
    blocked: [] as string[],
  }
}

// ---- Access ----

/** Creates the access rule of a section. Advertisers need no right, because their accounts have no rights for staff. */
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

/** Moves the dates of an expired ad forward by whole lifetimes, until the ad is current again. */
const renewExpiredAd = (ad: StoredAd) => {
  const missedLifetimes = Math.ceil((Date.now() - ad.end) / lifetimeMs)
  ad.at += missedLifetimes * lifetimeMs
  ad.end += missedLifetimes * lifetimeMs
}

/**
 * Deletes the expired ads of users who are signed in on a phone. All other authors are sample users who have never signed in.
 * Their ads are renewed, because the lists would otherwise be empty a month after the first start of the platform.
 */
const processExpiredAds = (world: World) => {
  for (const ad of world.ads.all.filter(isExpired)) {
    const isAuthorSignedIn = world.users.some(({ id, sessions }) => id === ad.user && sessions.length > 0)
    if (isAuthorSignedIn) deleteAd(world, ad)
    else renewExpiredAd(ad)
  }
}

/** Returns all ads of a kind that exist at the moment, in all states. */
const currentAds = (world: World, kind: AdKind) => {
  processExpiredAds(world)
  return world.ads.all.filter(ad => ad.kind === kind)
}

const findPublishedAd = (world: World, kind: AdKind, id: string) =>
  currentAds(world, kind).find(ad => ad.id === id && ad.state === itemState.published)

/** Returns the ads of the requester's account that are in this state, except those that only a colleague may change. */
const manageableAds = (ads: StoredAd[], requester: Member, state: string) =>
  ads.filter(ad => ad.state === state && ad.account === requester.account.id && canChangeItem(requester, ad))

// ---- What the app displays of an ad ----

const accountOf = ({ accounts }: World, { account }: Item) => accounts.find(({ id }) => id === account)

const cityLabelOf = (world: World, { city }: StoredAd) =>
  city === everywhere ? city : (findCity(world, city)?.label ?? '')

/** Returns the country whose users see the ad. */
const countryOfAd = (world: World, ad: StoredAd) =>
  countryOfCity(world, ad.city === everywhere ? accountOf(world, ad)?.city : ad.city)

/** Returns an ad as lists display it, with its first photo. */
const adRow = (world: World, ad: StoredAd) => ({
  ...ad,
  city: cityLabelOf(world, ad),
  photo: ad.photos[0] ?? '',
  date: formatDate(ad.at),
  time: String(ad.at),
})

/** Returns an ad as its own page displays it, with more details than in a list. */
const adDetails = (world: World, ad: StoredAd) => {
  const author = world.users.find(({ id }) => id === ad.user)
  return {
    ...adRow(world, ad),
    // The first photo is in the field `photo` already.
    photos: ad.photos.slice(1),
    end: formatDate(ad.end),
    account: accountOf(world, ad)?.name ?? '',
    author: fullName(author),
    views: String(ad.views),
  }
}

// ---- All published ads ----

/**
 * Returns what the list of ads needs to know about the requester: whether the section is blocked for all users or for them,
 * and how many ads of their account they can manage, in each state.
 */
const listSummary = (world: World, requester: Member, kind: AdKind, ads: StoredAd[]) => {
  const countOwnAds = (state: ItemState) => String(manageableAds(ads, requester, state).length)
  return adListSummaryCodec.write({
    Block_general: world.ads.blocked.includes(kind) ? 'y' : 'n',
    Block_user: isBlocked(world, requester, kind) ? 'y' : 'n',
    // The names of these three fields are the codes of the states.
    [itemState.published]: countOwnAds(itemState.published),
    [itemState.inReview]: countOwnAds(itemState.inReview),
    [itemState.draft]: countOwnAds(itemState.draft),
  })
}

/** Handles the verbs with which users list, open and report the ads of all authors. */
const registerPublishedAdHandlers = (kind: AdKind) => {
  const { verbs } = sections[kind]
  const canEnter = accessRuleForSection(kind)

  // Returns a page of the ads in the user's country, the latest first. Blocked users get no ads.
  registerHandler(verbs.list, canEnter, (paging, { world, requester }) => {
    const ads = currentAds(world, kind)
    const summary = listSummary(world, requester, kind, ads)
    if (isBlocked(world, requester, kind)) return { rows: [], option: summary }
    const country = countryOfCity(world, requester.user.city)
    const visibleAds = ads.filter(ad => ad.state === itemState.published && countryOfAd(world, ad) === country)
    return { rows: selectPage(visibleAds, paging, pageSize).map(ad => adRow(world, ad)), option: summary }
  })

  // Opens an ad. The response is empty if the ad is no longer published.
  registerHandler(verbs.Article_afiche, canEnter, ({ id }, { world, requester }) => {
    const ad = findPublishedAd(world, kind, id)
    if (!ad) return {}
    if (ad.account !== requester.account.id) ad.views++
    return { ad: adDetails(world, ad) }
  })

  // Reports an ad.
  registerHandler(verbs.Article_Warning, canEnter, ({ id, reason }, { world, requester, showMessage }) => {
    const ad = findPublishedAd(world, kind, id)
    if (!ad) return nothingToDoResponse
    if (isBlocked(world, requester, kind) || !adReasons.includes(reason)) return refusedResponse
    ad.reports[requester.user.id] = reason
    showMessage(`“${ad.title}” (${id}) was reported, for reason ${reason}.`)
    return doneResponse
  })
}

// ---- The ads of the requester's account ----

/** The valid values of the field `figure`: the price of a second-hand ad, or the style of a job ad's card. */
const figurePatterns: Record<AdKind, RegExp> = { [secondHandKind]: /^\d{1,6}$/, [jobKind]: /^[1-7]$/ }

/** Checks the values that the author has entered for an ad. */
const isValidAd = (world: World, kind: AdKind, { title, figure, city }: AdInput) => {
  const isKnownCity = city === everywhere || findCity(world, city) !== undefined
  return title !== '' && figurePatterns[kind].test(figure) && isKnownCity
}

/**
 * True if this is the number of days for which ads are currently shown. The app gets the number with the home screen, and
 * sends it back here.
 */
const isCurrentLifetime = ({ shell }: World, kind: AdKind, days: string) =>
  shell.home[`${kind}_OP`].AutoTimeDell === days

/** Handles the verbs with which authors create, edit, publish, renew and delete their ads. */
const registerOwnAdHandlers = (kind: AdKind) => {
  const { verbs, ownAdScreens } = sections[kind]
  const adsOfKind = (world: World) => currentAds(world, kind)
  const canEnter = accessRuleForSection(kind)
  const authorsOnly = authorOrAdminAccessRule(canEnter, adsOfKind)

  // Handles the photos, the review and the deletion of ads.
  registerItemHandlers(verbs, {
    canPublish: canEnter,
    getItems: adsOfKind,
    deleteItem: deleteAd,
    screenParamsKind: kind,
    ownItemScreen: (world, ad) => {
      const account = accountOf(world, ad)
      return account && isAdvertiserAccount(account) ? ownAdScreens.advertiser : ownAdScreens.professional
    },
    onPublish: ad => {
      ad.at = Date.now()
      // If the ad was renewed before it was edited, it keeps the additional time.
      ad.end = Math.max(ad.end, ad.at + lifetimeMs)
    },
  })

  // Creates a draft, and returns its id.
  registerHandler(verbs.Article_add, canEnter, ({ ad, autoTimeDell }, { world, requester }) => {
    const isAccepted = isValidAd(world, kind, ad) && isCurrentLifetime(world, kind, autoTimeDell)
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
  })

  // Lists the requester's ads in one state.
  registerHandler(verbs.list_myarticle, canEnter, ({ state }, { world, requester }) => {
    const ads = manageableAds(currentAds(world, kind), requester, state).sort((a, b) => b.at - a.at)
    return { rows: ads.map(ad => adRow(world, ad)) }
  })

  // Opens an ad for its owner.
  registerHandler(verbs.myarticle_afiche, canEnter, ({ id }, { world, requester }) => {
    // A notification can open an ad while its author uses another of their accounts.
    const isOwn = ({ account, user }: StoredAd) => account === requester.account.id || user === requester.user.id
    const ad = currentAds(world, kind).find(ad => ad.id === id && isOwn(ad))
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
  })

  // Changes the texts of a draft.
  registerHandler(verbs.myarticle_EditTxt, authorsOnly, ({ id, ad: input }, context) => {
    const { world } = context
    if (!isValidAd(world, kind, input)) return refusedResponse
    return changeOwnItem(context, currentAds(world, kind), { id, states: [itemState.draft] }, ad => {
      Object.assign(ad, input)
    })
  })

  // Renews an ad that expires soon.
  registerHandler(verbs.myarticle_ADDTIME, authorsOnly, ({ id, autoTimeDell }, context) => {
    const { world, requester } = context
    const ads = currentAds(world, kind)
    const ad = findOwnItem(requester, ads, id)
    if ((ad && !isRenewable(ad)) || !isCurrentLifetime(world, kind, autoTimeDell)) return refusedResponse
    return changeOwnItem(context, ads, { id, states: [itemState.published] }, ad => {
      ad.end += lifetimeMs
    })
  })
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
