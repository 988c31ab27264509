// The home of each account, what is announced to people while they use the app, and their loyalty points.
import { adsConfigCodec } from '../src/core/wire/ads'
import type { Decoded } from '../src/core/wire/codec'
import {
  Gistion_Config_home,
  laboratoryConfigCodec,
  loyaltyConfigCodec,
  practiceCard,
  profileRequirements,
  storeConfigCodec,
} from '../src/core/wire/configuration'
import { nothingFoundCode } from '../src/core/wire/responseCodes'
import { storeRights } from '../src/core/wire/rights'
import { screenOf } from '../src/core/wire/screenOf'
import {
  ADS,
  ADSCountClick,
  type Audience,
  advertisementGoneCode,
  fullPageAdvertisement,
  GOPAGEPUB,
  type loyaltyBalanceCodec,
  NOTIFICATION,
  notificationListCodec,
  notificationRecord,
  POINTSFIDELIO,
  popupAdvertisement,
} from '../src/core/wire/shell'
import { inLanguage, type Words } from './assortment'
import { terminalCommands } from './commands'
import { practiceOfPatient } from './patients'
import { authorOrAdminId, newId } from './people'
import { type Asker, handle } from './platform'
import { anyMember, isProfessionalWith } from './rights'
import { cityOf } from './startup'
import type { World } from './world'

const sampleHome = () => ({
  HOSTLAB_OP: {
    Afiche: 'n',
    BonneCommande: 'y',
    QRboite: 'y',
    FotoProduitinitial: 'y',
    GuideSuivreetapesproduction: 'y',
  },
  STORS_OP: {
    Afiche: 'y',
    ListPromotion: 'y',
    ListCategories: 'y',
    Panier: 'y',
    ModePaiement_livrasionCash: 'y',
    ModePaiement_Paypal: 'y',
    ModePaiement_Visa: 'y',
    ModePaiement_Dette: 'y',
    DateLivraison_memejour: 'n',
    DateLivraison_memejourPrix: '0',
    DateLivraison_jour1: 'y',
    DateLivraison_jour2: 'y',
    DateLivraison_jour3: 'y',
    whatsapp_Afiche: 'y',
    whatsapp_Tele: '+212661000010',
    whatsapp_TextWelcome: 'Bonjour,',
    whatsapp_TextUrl: 'Réf. ',
    COMPTEGENERALMODPAIEMENTSTORS_active: 'y',
    COMPTEGENERALMODPAIEMENTSTORS_type: 'vide',
  },
  PLUS: 'y',
  BRICOLAGE: 'y',
  DERIRIRIVERIV_OP: { Afiche: 'y', AutoDell: 'y', AutoTimeDell: '30', AficheRenouvelableDell: 'y' },
  RENDEZVOUS: 'y',
  FORUM: 'y',
  JOBESTAGE_OP: { Afiche: 'y', AutoDell: 'y', AutoTimeDell: '30', AficheRenouvelableDell: 'y' },
  VENDEUR: 'y',
  POINTSFIDELIO_OP: { Afiche: 'y', STORS: 'y', HOSTLAB: 'y' },
  PATIENT: 'y',
})
type Home = ReturnType<typeof sampleHome>

interface Notification {
  id: string
  user: string
  from: string
  title: string
  /** In the language that the person's phone asks in, where the platform has the words. */
  text: string | Words
  target: string
  action: string
}

interface Advertisement {
  id: string
  audience: Audience
  city: string
  kind: 'notification' | 'popup' | 'gotopagepub'
  data: string
  clicks: number
  /** When it ends. */
  end: number
}

export const sampleShell = () => ({
  home: sampleHome(),
  /** Where an account's home differs, by the account's id. */
  homes: {} as Record<string, Partial<Home>>,
  notifications: [] as Notification[],
  advertisements: [] as Advertisement[],
  pages: {} as Record<string, { title: string; message: string }>,
  /** By the person's id. */
  loyalty: {
    '1': {
      dateinsertsql: '2026-09-01',
      SoldMax: '5000',
      Solde_actuel: '1240',
      Solde_reserve: '150',
      Solde_transfere: 's-150',
    },
  } as Record<string, Decoded<typeof loyaltyBalanceCodec>>,
})

const homeOf = ({ shell }: World, account: string): Home => ({ ...shell.home, ...shell.homes[account] })

handle(Gistion_Config_home, anyMember, (_, { world, asker: { account, link } }) => {
  const home = homeOf(world, account.id)
  const practice = account.kind === 'patientdentiste' ? practiceOfPatient(world, account.id) : undefined
  return {
    home: {
      ...home,
      HOSTLAB_OP: laboratoryConfigCodec.write(home.HOSTLAB_OP),
      STORS_OP: storeConfigCodec.write(home.STORS_OP),
      DERIRIRIVERIV_OP: adsConfigCodec.write(home.DERIRIRIVERIV_OP),
      JOBESTAGE_OP: adsConfigCodec.write(home.JOBESTAGE_OP),
      POINTSFIDELIO_OP: loyaltyConfigCodec.write(home.POINTSFIDELIO_OP),
      GOOGLEAPISMAPS: 'vide',
      CompteUserinfoprincipe: profileRequirements.write(world.deviceUsers.asked),
      SupervisorsPermissions: link.permissions || 'vide',
    },
    ajaxbgPatientdentiste: 'vide',
    ajaxlogoPatientdentiste: practice?.logo || 'vide',
    ajaxinfoPatientdentiste: practice
      ? practiceCard.write({
          name: practice.dentist,
          phone1: practice.phones[0] ?? '',
          phone2: practice.phones[1] ?? '',
          address: `${cityOf(world, practice.city)?.label} - ${practice.district}`,
          site: practice.site || 'vide',
        })
      : 'vide',
  }
})

// ---- Announcements ----

const advertisementsFor = ({ shell }: World, { user }: Asker, audience: string) =>
  shell.advertisements.filter(
    ad => ad.audience === audience && (audience === 't' || ad.city === user?.city) && Date.now() < ad.end,
  )

const lastOf = (items: { id: string }[]) => items.at(-1)?.id ?? '0'

/** What tells a phone that there is something new: the key of each kind changes with it. */
export const latestIds = (world: World, asker: Asker) => ({
  notification: lastOf(world.shell.notifications.filter(({ user }) => user === asker.user?.id)),
  everybody: lastOf(advertisementsFor(world, asker, 't')),
  city: lastOf(advertisementsFor(world, asker, 'v')),
})

/** Lets a person's phone show a notification. The target is a screen, with what it is opened for, or "statubar". */
export const notifyUser = (
  world: World,
  user: string,
  { from = 'MirVale', title, text, target = 'statubar', action = 'vide' }: Partial<Notification> & { title: string },
) => {
  const id = newId(world)
  world.shell.notifications.push({ id, user, from, title, text: text ?? '', target, action })
}

/** Tells whoever answers for something how it goes on, and in which account when they have several. */
export const notifyAuthor = (
  world: World,
  { user: author, account }: { user: string; account: string },
  { text: { fr, ar, en }, ...notification }: Omit<Parameters<typeof notifyUser>[2], 'text'> & { text: Words },
) => {
  const user = authorOrAdminId(world, { user: author, account })
  const several = world.links.filter(link => link.user === user).length > 1
  const where = several ? ` – ${world.accounts.find(({ id }) => id === account)?.name}` : ''
  notifyUser(world, user, { ...notification, text: { fr: fr + where, ar: ar + where, en: en + where } })
}

handle(NOTIFICATION, anyMember, (_, { world, asker, language }) => {
  const { user, phone } = asker
  const since = (last: number) =>
    world.shell.notifications.filter(({ id, user: to }) => to === user.id && Number(id) > last)
  // A phone asks only for what it lacks: when nothing is newer, the last answer never arrived.
  if (since(phone.heard).length) Object.assign(phone, { heardBefore: phone.heard, heard: world.lastId })
  const waiting = since(phone.heardBefore ?? phone.heard).map(one => ({
    ...one,
    text: typeof one.text === 'string' ? one.text : inLanguage(one.text, language),
  }))
  return { key: latestIds(world, asker).notification, notifications: notificationListCodec.write(waiting) }
})

/** The newest one that the phone has not shown yet. */
handle(ADS, anyMember, ({ audience, seen }, { world, asker }) => {
  const ads = advertisementsFor(world, asker, audience)
  const ad = ads.filter(({ id }) => !seen.includes(id)).at(-1)
  return { key: lastOf(ads), kind: ad?.kind, id: ad?.id, data: ad?.data }
})

handle(ADSCountClick, anyMember, ({ id, audience }, { world }) => {
  const ad = world.shell.advertisements.find(ad => ad.id === id && ad.audience === audience)
  if (!ad) return { code: advertisementGoneCode }
  ad.clicks++
  return {}
})

handle(GOPAGEPUB, anyMember, ({ page }, { world }) =>
  Object.hasOwn(world.shell.pages, page) ? { ...world.shell.pages[page] } : { code: nothingFoundCode },
)

// ---- Loyalty ----

export const givePoints = ({ shell: { loyalty } }: World, user: string, points: number) => {
  const dateinsertsql = new Date().toISOString().slice(0, 10)
  const nothingYet = { dateinsertsql, SoldMax: '5000', Solde_actuel: '0', Solde_reserve: '0', Solde_transfere: '0' }
  loyalty[user] ??= nothingYet
  loyalty[user].Solde_actuel = String(Number(loyalty[user].Solde_actuel) + points)
}

handle(POINTSFIDELIO, isProfessionalWith(storeRights.enter), (_, { world, asker }) =>
  homeOf(world, asker.account.id).POINTSFIDELIO_OP.Afiche === 'y' ? { record: world.shell.loyalty[asker.user.id] } : {},
)

// ---- The terminal ----

terminalCommands.add(
  'notify',
  '[screen] text – notifies everybody whose browser allows it; a tap opens the screen',
  ({ world }, words) => {
    const screen = screenOf(words[0] ?? '')
    const title = words.slice(screen ? 1 : 0).join(' ') || 'Bonjour !'
    const people = world.users.filter(({ sessions }) => sessions.length)
    for (const { id } of people) notifyUser(world, id, { title, target: screen && `${screen}.html` })
    return people.length ? 'On its way.' : 'Nobody is signed in.'
  },
)

/** Adds an advertisement for everybody, or for a city. A phone that enters another account shows it anew, so it is short. */
export const advertise = (
  world: World,
  kind: Advertisement['kind'],
  data: (id: string) => string,
  audience: Audience = 't',
  city = '',
) => {
  const id = newId(world)
  world.shell.advertisements.push({ id, audience, city, kind, data: data(id), clicks: 0, end: Date.now() + 60_000 })
  return id
}

const samples: Record<string, (world: World, title: string) => void> = {
  notification: (world, title) =>
    advertise(world, 'notification', from =>
      notificationRecord.write({ from, title, text: 'MirVale', target: 'Gistion_page_Guide.html', action: 'vide' }),
    ),
  popup: (world, title) =>
    advertise(world, 'popup', id =>
      popupAdvertisement.write({
        id,
        title,
        type: 'txte',
        page: 'all',
        option: { seconds: '5', content: title, fullScreen: '' },
        action: `data<_-_>Gistion_page_Guide.html<___>SS<___>PAGE_TempValue<___>ADS<@@>${id}`,
      }),
    ),
  page: (world, title) =>
    advertise(world, 'gotopagepub', id => {
      world.shell.pages[id] = { title, message: title }
      return fullPageAdvertisement.write({ id, title, page: id })
    }),
}

terminalCommands.add(
  'ad',
  'popup | page | notification [text] – shows everybody an advertisement, for a minute',
  ({ world }, words) => {
    const [kind = '', ...text] = words
    const show = Object.hasOwn(samples, kind) ? samples[kind] : undefined
    if (!show) return 'Which kind: popup, page or notification?'
    show(world, text.join(' ') || 'Salon dentaire de Casablanca')
    return 'On its way.'
  },
)

const tokenHolders: Record<string, (world: World) => { token: string }[]> = {
  app: world => [world],
  user: ({ users }) => users,
  account: ({ accounts }) => accounts,
  link: ({ links }) => links,
}

terminalCommands.add(
  'change',
  'app | user | account | link – changes these tokens, as an administrator does',
  (platform, words) => {
    const [kind = ''] = words
    const holders = Object.hasOwn(tokenHolders, kind) ? tokenHolders[kind]?.(platform.world) : undefined
    if (!holders) return 'Which tokens: app, user, account or link?'
    for (const holder of holders) holder.token = `${kind}${newId(platform.world)}`
    return 'Changed.'
  },
)
