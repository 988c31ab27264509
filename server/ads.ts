// Second-hand ads and job ads, from the first draft to their end.
import {
  type AdInput,
  type AdKind,
  adListSummaryCodec,
  adReasons,
  everywhere,
  jobVerbs,
  secondHandVerbs,
} from '../src/core/wire/ads'
import type { ItemState } from '../src/core/wire/items'
import { isProfessional } from '../src/core/wire/professions'
import { jobRights, type RightName, secondHandRights } from '../src/core/wire/rights'
import type { ScreenName } from '../src/core/wire/screenNames'
import { jobs, secondHand } from './adSamples'
import { terminalCommands } from './commands'
import {
  changeItem,
  emptyPhotoSlots,
  formatDate,
  handleItems,
  type Item,
  mayChange,
  onlyAuthors,
  ownItem,
} from './items'
import { type Account, fullName, newId, samplePeople } from './people'
import { denied, done, handle, type Member, nothingThere } from './platform'
import { isAdvertiser, isProfessionalWith } from './rights'
import { cityOf, countryOfCity } from './startup'
import type { World } from './world'

interface PlacedAd extends AdInput, Item {
  kind: AdKind
  /** When it ends, in milliseconds. */
  end: number
  views: number
  /** What people have against it, by their ids. */
  reports: Record<string, string>
}

const day = 86_400_000
const lifetime = 30 * day
/** An ad can be kept on when so little is left. */
const lastDays = 7 * day
const pageSize = 20

const sections: Record<
  AdKind,
  { verbs: typeof jobVerbs; right: RightName; pages: [own: ScreenName, advertiser: ScreenName] }
> = {
  DERIRIRIVERIV: {
    verbs: secondHandVerbs,
    right: secondHandRights.enter,
    pages: [
      'HomeAplication_p4-DerirIriverivArticle_myarticle_afiche',
      'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_afiche',
    ],
  },
  JOBESTAGE: {
    verbs: jobVerbs,
    right: jobRights.enter,
    pages: [
      'HomeAplication_p7-JobeStageArticle_myarticle_afiche',
      'HomeAplication_Anonnce_jobe_stage_p1-myarticle_afiche',
    ],
  },
}

// ---- What stands there already ----

/** Every third ad is of the person who tries the app, in each of the accounts; in turn they stand so. */
const ownStates: ItemState[] = ['y', 'n', 'e', 'y']

export const sampleAds = () => {
  const { accounts, links } = samplePeople()
  const now = Date.now()
  const authors = links.flatMap(({ user, account: id }) => {
    const account = accounts.find(account => account.id === id)
    return account && takesPart(account) ? [{ user, account }] : []
  })
  const own = authors.filter(({ user }) => user === '1')
  const others = authors.filter(({ user }) => user !== '1' && user !== '100')
  const place = (kind: AdKind, from: number) => (sample: (typeof jobs)[number], at: number) => {
    const turn = at / 3
    const isOwn = Number.isInteger(turn)
    const { user, account } = isOwn ? own[turn % own.length]! : others[(at * 7) % others.length]!
    const published = now - (at * 27 * day) / 60
    const [phone = ''] = account.phones
    return {
      ...sample,
      id: `${from + at}`,
      kind,
      user,
      account: account.id,
      state: isOwn ? ownStates[Math.floor(turn / own.length) % ownStates.length]! : 'y',
      // Some want to be called, some to be written to, and most take both.
      phone: at % 5 === 1 ? '' : phone,
      whatsapp: at % 5 === 3 ? '' : `+212${phone.slice(1)}`,
      city: at % 9 === 8 ? everywhere : account.city,
      photos: emptyPhotoSlots().map((_, slot) => sample.photos[slot] ?? ''),
      at: published,
      end: published + lifetime,
      views: (at * 37) % 240,
      reports: {},
    } satisfies PlacedAd
  }
  const all: PlacedAd[] = [...secondHand.map(place('DERIRIRIVERIV', 501)), ...jobs.map(place('JOBESTAGE', 601))]
  return {
    all,
    /** Sections that are closed to everybody, or to a person: "JOBESTAGE", "JOBESTAGE 1". */
    blocked: [] as string[],
  }
}

// ---- Who may do what ----

/** Whom the sections are there for. */
const takesPart = ({ kind }: Account) => isProfessional(kind) || kind === 'bonne_occasion'

const isBlocked = ({ ads }: World, { user }: Member, kind: AdKind) =>
  ads.blocked.includes(kind) || ads.blocked.includes(`${kind} ${user.id}`)

// ---- The ads ----

/**
 * Published ads go when their time is over. Those of people who never entered here go on, or the place would be empty
 * a month after it was opened.
 */
const adsOf = ({ ads, users }: World, kind: AdKind) => {
  const now = Date.now()
  const isHere = (id: string) => users.some(user => user.id === id && user.sessions.length > 0)
  ads.all = ads.all.filter(ad => ad.state !== 'y' || ad.end > now || !isHere(ad.user))
  for (const ad of ads.all) {
    const over = ad.state === 'y' ? Math.max(0, Math.ceil((now - ad.end) / lifetime)) : 0
    ad.at += over * lifetime
    ad.end += over * lifetime
  }
  return ads.all.filter(ad => ad.kind === kind)
}

/** Only then its end can be moved. */
const isEnding = ({ state, end }: PlacedAd) => state === 'y' && end - Date.now() < lastDays

const accountOf = ({ accounts }: World, { account }: Item) => accounts.find(({ id }) => id === account)

const labelOf = (world: World, { city }: PlacedAd) => (city === everywhere ? city : (cityOf(world, city)?.label ?? ''))

const rowOf = (world: World, ad: PlacedAd) => ({
  ...ad,
  city: labelOf(world, ad),
  photo: ad.photos[0] ?? '',
  date: formatDate(ad.at),
  time: String(ad.at),
})

const describe = (world: World, ad: PlacedAd) => {
  const author = world.users.find(({ id }) => id === ad.user)
  return {
    ...rowOf(world, ad),
    photos: ad.photos.slice(1),
    end: formatDate(ad.end),
    account: accountOf(world, ad)?.name ?? '',
    author: fullName(author),
    views: String(ad.views),
  }
}

const isWhole = (world: World, kind: AdKind, { title, figure, city }: AdInput) =>
  title !== '' &&
  (kind === 'JOBESTAGE' ? /^[1-7]$/ : /^\d{1,6}$/).test(figure) &&
  (city === everywhere || cityOf(world, city) !== undefined)

/** The home tells the app how long ads last, and the app passes it on. */
const isLifetime = ({ shell }: World, kind: AdKind, days: string) => shell.home[`${kind}_OP`].AutoTimeDell === days

const handleAds = (kind: AdKind) => {
  const { verbs, pages, right } = sections[kind]
  const itemsOf = (world: World) => adsOf(world, kind)
  const takePart = (asker: Member) => isAdvertiser(asker) || isProfessionalWith(right)(asker)
  const author = onlyAuthors(takePart, itemsOf)

  handleItems(verbs, {
    publishes: takePart,
    itemsOf,
    remove: ({ ads }, ad) => {
      ads.all = ads.all.filter(other => other !== ad)
    },
    word: kind,
    ownPage: (world, ad) => pages[accountOf(world, ad)?.kind === 'bonne_occasion' ? 1 : 0],
    onPublish: ad => {
      ad.at = Date.now()
      // Days that were added before it was changed stay.
      ad.end = Math.max(ad.end, ad.at + lifetime)
    },
  })

  handle(verbs.list, takePart, ({ offset, anchor }, { world, asker }) => {
    const all = adsOf(world, kind)
    const countOwn = (state: ItemState) =>
      String(all.filter(ad => ad.state === state && ad.account === asker.account.id && mayChange(asker, ad)).length)
    const option = adListSummaryCodec.write({
      Block_general: world.ads.blocked.includes(kind) ? 'y' : 'n',
      Block_user: isBlocked(world, asker, kind) ? 'y' : 'n',
      y: countOwn('y'),
      n: countOwn('n'),
      e: countOwn('e'),
    })
    if (isBlocked(world, asker, kind)) return { rows: [], option }
    const country = countryOfCity(world, asker.user.city)
    const isFirst = offset === 'n'
    // What was published since the first page would shift the next ones.
    const rows = all
      .filter(ad => ad.state === 'y' && (isFirst || ad.at <= Number(anchor)))
      .filter(ad => countryOfCity(world, ad.city === everywhere ? accountOf(world, ad)?.city : ad.city) === country)
      .sort((one, other) => other.at - one.at)
    const from = isFirst ? 0 : Number(offset) || 0
    return { rows: rows.slice(from, from + pageSize).map(ad => rowOf(world, ad)), option }
  })

  handle(verbs.Article_afiche, takePart, ({ id }, { world, asker }) => {
    const ad = adsOf(world, kind).find(ad => ad.id === id && ad.state === 'y')
    if (!ad) return {}
    if (ad.account !== asker.account.id) ad.views++
    return { ad: describe(world, ad) }
  })

  handle(verbs.Article_Warning, takePart, ({ id, reason }, { world, asker, tell }) => {
    const ad = adsOf(world, kind).find(ad => ad.id === id && ad.state === 'y')
    if (!ad) return nothingThere
    if (isBlocked(world, asker, kind) || !adReasons.includes(reason)) return denied
    ad.reports[asker.user.id] = reason
    tell(`“${ad.title}” (${id}) was reported, for reason ${reason}.`)
    return done
  })

  handle(verbs.Article_add, takePart, ({ ad, autoTimeDell }, { world, asker }) => {
    const { user, account } = asker
    const isGood = isWhole(world, kind, ad) && isLifetime(world, kind, autoTimeDell)
    if (isBlocked(world, asker, kind) || !isGood) return denied
    const id = newId(world)
    const at = Date.now()
    const rest = { at, end: at + lifetime, views: 0, reports: {}, photos: emptyPhotoSlots() }
    world.ads.all.push({ ...ad, ...rest, id, kind, user: user.id, account: account.id, state: 'e' })
    return { ...done, id }
  })

  handle(verbs.list_myarticle, takePart, ({ state }, { world, asker }) => ({
    rows: adsOf(world, kind)
      .filter(ad => ad.state === state && ad.account === asker.account.id && mayChange(asker, ad))
      .sort((one, other) => other.at - one.at)
      .map(ad => rowOf(world, ad)),
  }))

  handle(verbs.myarticle_afiche, takePart, ({ id }, { world, asker }) => {
    // A notification finds its author in any of their accounts.
    const ad = adsOf(world, kind).find(
      ad => ad.id === id && (ad.account === asker.account.id || ad.user === asker.user.id),
    )
    if (!ad) return {}
    const { city, state, account, user } = ad
    return {
      ad: {
        ...describe(world, ad),
        city: { key: city, label: labelOf(world, ad) },
        state,
        ownerAccount: account,
        ownerUser: user,
        renewable: isEnding(ad),
        refused: ad.refused,
      },
    }
  })

  handle(verbs.myarticle_EditTxt, author, ({ id, ad: text }, context) => {
    const { world } = context
    if (!isWhole(world, kind, text)) return denied
    return changeItem(context, adsOf(world, kind), id, ['e'], ad => Object.assign(ad, text))
  })

  handle(verbs.myarticle_ADDTIME, author, ({ id, autoTimeDell }, context) => {
    const all = adsOf(context.world, kind)
    const ad = ownItem(context.asker, all, id)
    if ((ad && !isEnding(ad)) || !isLifetime(context.world, kind, autoTimeDell)) return denied
    return changeItem(context, all, id, ['y'], ad => {
      ad.end += lifetime
    })
  })
}

handleAds('DERIRIRIVERIV')
handleAds('JOBESTAGE')

// ---- The terminal ----

terminalCommands.add(
  'block',
  'ads | jobs [all] – keeps the people who are signed in, or everybody, out of a section, or lets them in again',
  ({ world }, [section, whom]) => {
    const kind = { ads: 'DERIRIRIVERIV', jobs: 'JOBESTAGE' }[section ?? '']
    if (!kind) return 'Which section: ads or jobs?'
    const people = world.users.filter(({ sessions }) => sessions.length)
    const blocks = whom === 'all' ? [kind] : people.map(({ id }) => `${kind} ${id}`)
    const { blocked } = world.ads
    const lifted = blocks.some(block => blocked.includes(block))
    world.ads.blocked = lifted ? blocked.filter(block => !blocks.includes(block)) : [...blocked, ...blocks]
    return lifted ? 'Open again.' : 'Blocked.'
  },
)
