// Handles the requests for home screens, notifications, advertisements and loyalty points.
import { adsConfigCodec } from '../src/core/wire/ads'
import type { Decoded } from '../src/core/wire/codec'
import {
  fetchHomeConfigurationRequest,
  laboratoryConfigCodec,
  loyaltyConfigCodec,
  practiceCard,
  profileRequirements,
  storeConfigCodec,
} from '../src/core/wire/configuration'
import { toScreenName } from '../src/core/wire/knownScreens'
import { nothingFoundCode } from '../src/core/wire/responseCodes'
import { storeRights } from '../src/core/wire/rights'
import {
  type Audience,
  advertisementGoneCode,
  countAdvertisementTapRequest,
  fetchAdvertisedPageRequest,
  fetchLoyaltyPointsRequest,
  fetchNewAdvertisementRequest,
  fetchNewNotificationsRequest,
  fullPageAdvertisement,
  type loyaltyBalanceCodec,
  notificationListCodec,
  notificationRecord,
  popupAdvertisement,
  storageEntryCodec,
} from '../src/core/wire/shell'
import { terminalCommands } from './commands'
import { practiceOfPatient } from './patients'
import { authorIdOrElseAdminId, firstUserId, newId } from './people'
import { type Requester, registerHandler } from './platform'
import { allowAnyMember, isPracticeOrLaboratoryWith } from './rights'
import { findCity } from './startup'
import { pickTranslation, type Translations } from './translations'
import type { World } from './world'

/**
 * Creates the configuration of the home screen. "y" or "n" says whether accounts have a section. If the section has options,
 * this value is in `Afiche`.
 */
const sampleHome = () => ({
  // For laboratories, `Afiche` says whether the user's city has a default laboratory, whose catalogue opens first. Without a
  // default laboratory, the app lists all laboratories of the city.
  HOSTLAB_OP: {
    Afiche: 'n',
    BonneCommande: 'y',
    QRboite: 'y',
    FotoProduitinitial: 'y',
    GuideSuivreetapesproduction: 'y',
  },
  // The settings of the store: its offers, product classes and cart, the payment methods, the delivery days, an adviser on
  // WhatsApp, and whether accounts can order at all.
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
  // The start screen, with a tile for each section.
  PLUS: 'y',
  // Tradespeople, such as plumbers.
  BRICOLAGE: 'y',
  // Ads for second-hand goods. They expire after 30 days, and their authors can renew them.
  DERIRIRIVERIV_OP: { Afiche: 'y', AutoDell: 'y', AutoTimeDell: '30', AficheRenouvelableDell: 'y' },
  // Appointments.
  RENDEZVOUS: 'y',
  // Unions.
  FORUM: 'y',
  // Job ads, with the same options as the ads for second-hand goods.
  JOBESTAGE_OP: { Afiche: 'y', AutoDell: 'y', AutoTimeDell: '30', AficheRenouvelableDell: 'y' },
  // Suppliers' shops.
  VENDEUR: 'y',
  // Loyalty points, in the store and with laboratories.
  POINTSFIDELIO_OP: { Afiche: 'y', STORS: 'y', HOSTLAB: 'y' },
  // The patients of a practice.
  PATIENT: 'y',
})
type Home = ReturnType<typeof sampleHome>
type LoyaltyBalance = Decoded<typeof loyaltyBalanceCodec>

interface Notification {
  id: string
  user: string
  from: string
  title: string
  /** The message. If it is translated, the phone gets it in the user's language. */
  text: string | Translations
  /** The screen that a tap opens, or "statubar" for none. */
  target: string
  /** The entry that the phone writes to its storage before it opens the screen, or "vide" for none. */
  action: string
}

interface Advertisement {
  id: string
  audience: Audience
  city: string
  kind: 'notification' | 'popup' | 'gotopagepub'
  data: string
  clicks: number
  /** When the advertisement ends, in milliseconds since 1970. */
  end: number
}

interface HomeScreenData {
  /** The configuration of the home screen that applies to all accounts. */
  home: Home
  /** The parts of `home` that differ for individual accounts, by account id. */
  homes: Record<string, Partial<Home>>
  notifications: Notification[]
  advertisements: Advertisement[]
  /** Full-page advertisements, by the advertisement's id. */
  pages: Record<string, { title: string; message: string }>
  /** The loyalty points of each user, by the user's id. */
  loyalty: Record<string, LoyaltyBalance>
}

/**
 * The first sample user has 1240 loyalty points, and 150 reserved ones. They can convert at most 5000 points into money. A
 * conversion into 150 dirhams is in progress ("s-150").
 */
const sampleLoyaltyBalance: LoyaltyBalance = {
  dateinsertsql: '2026-09-01',
  SoldMax: '5000',
  Solde_actuel: '1240',
  Solde_reserve: '150',
  Solde_transfere: 's-150',
}

export const sampleHomeScreenData = (): HomeScreenData => ({
  home: sampleHome(),
  homes: {},
  notifications: [],
  advertisements: [],
  pages: {},
  loyalty: { [firstUserId]: { ...sampleLoyaltyBalance } },
})

const homeOf = ({ shell }: World, accountId: string): Home => ({ ...shell.home, ...shell.homes[accountId] })

const practiceContact = (world: World, practice: NonNullable<ReturnType<typeof practiceOfPatient>>) => {
  const { dentist, phones, city, district, site } = practice
  const [phone1 = '', phone2 = ''] = phones
  const address = `${findCity(world, city)?.label} - ${district}`
  return practiceCard.write({ name: dentist, phone1, phone2, address, site: site || 'vide' })
}

// Fields that end in `_OP` contain the options of a section. Only patients get the fields about their practice
// (`…Patientdentiste`).
registerHandler(fetchHomeConfigurationRequest, allowAnyMember, (_, { world, requester: { account, link } }) => {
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
      // The platform has no API key for a map service.
      GOOGLEAPISMAPS: 'vide',
      // The profile fields that users have to fill in.
      CompteUserinfoprincipe: profileRequirements.write(world.deviceUsers.asked),
      SupervisorsPermissions: link.permissions || 'vide',
    },
    ajaxbgPatientdentiste: 'vide',
    ajaxlogoPatientdentiste: practice?.logo || 'vide',
    ajaxinfoPatientdentiste: practice ? practiceContact(world, practice) : 'vide',
  }
})

// ---- Notifications and advertisements ----

/** The codes for an advertisement's audience: everybody, or the users in one city. */
const audiences = { everybody: 't', city: 'v' } satisfies Record<string, Audience>

/** The advertisements that run at the moment: those for everybody, or those for the user's city. */
const currentAdvertisements = ({ shell }: World, { user }: Requester, audience: string) =>
  shell.advertisements.filter(ad => {
    const isForUser = audience === audiences.everybody || ad.city === user?.city
    return ad.audience === audience && isForUser && Date.now() < ad.end
  })

const lastIdOf = (items: { id: string }[]) => items.at(-1)?.id ?? '0'

/** When a phone receives an id that it doesn't know, it requests the notification or advertisement. */
export const latestNewsIds = (world: World, requester: Requester) => {
  const { notifications } = world.shell
  return {
    notification: lastIdOf(notifications.filter(({ user }) => user === requester.user?.id)),
    everybody: lastIdOf(currentAdvertisements(world, requester, audiences.everybody)),
    city: lastIdOf(currentAdvertisements(world, requester, audiences.city)),
  }
}

/**
 * When the user taps the notification, the app stores the kind and the id of its item, such as an order, and then opens the
 * item's screen, which reads them.
 */
export const notificationTapAction = (screenParamsKind: string, itemId: string): string =>
  storageEntryCodec.write({ store: 'SS', key: 'PAGE_TempValue', value: `${screenParamsKind}<@@>${itemId}` })

type NewNotification = Pick<Notification, 'title'> & Partial<Omit<Notification, 'id' | 'user'>>

export const notifyUser = (
  world: World,
  userId: string,
  { from = 'MirVale', title, text = '', target = 'statubar', action = 'vide' }: NewNotification,
): void => {
  world.shell.notifications.push({ id: newId(world), user: userId, from, title, text, target, action })
}

/** Notifies the author of an item, such as an ad, or the administrator if the author can no longer open the account. */
export const notifyAuthor = (
  world: World,
  item: { user: string; account: string },
  { text, ...notification }: NewNotification & { text: Translations },
): void => {
  const userId = authorIdOrElseAdminId(world, item)
  const hasSeveralAccounts = world.links.filter(link => link.user === userId).length > 1
  const account = world.accounts.find(({ id }) => id === item.account)
  // Users with several accounts see which one the item belongs to.
  const suffix = hasSeveralAccounts ? ` – ${account?.name}` : ''
  notifyUser(world, userId, {
    ...notification,
    text: { fr: text.fr + suffix, ar: text.ar + suffix, en: text.en + suffix },
  })
}

registerHandler(fetchNewNotificationsRequest, allowAnyMember, (_, { world, requester, language }) => {
  const { user, session } = requester
  // Ids increase, so newer notifications have greater ids.
  const notificationsAfter = (lastId: number) =>
    world.shell.notifications.filter(({ id, user: userId }) => userId === user.id && Number(id) > lastId)

  // Phones only send this request if they don't have the latest notification. If no notification was created since the last
  // request, the last response was probably lost, so send its notifications again.
  const hasNew = notificationsAfter(session.heard).length > 0
  if (hasNew) {
    session.heardBefore = session.heard
    session.heard = world.lastId
  }
  const lastReceivedId = session.heardBefore ?? session.heard
  const notifications = notificationsAfter(lastReceivedId).map(notification => ({
    ...notification,
    text: typeof notification.text === 'string' ? notification.text : pickTranslation(notification.text, language),
  }))
  return {
    key: latestNewsIds(world, requester).notification,
    notifications: notificationListCodec.write(notifications),
  }
})

registerHandler(fetchNewAdvertisementRequest, allowAnyMember, ({ audience, seen }, { world, requester }) => {
  const ads = currentAdvertisements(world, requester, audience)
  const ad = ads.filter(({ id }) => !seen.includes(id)).at(-1)
  return { key: lastIdOf(ads), kind: ad?.kind, id: ad?.id, data: ad?.data }
})

registerHandler(countAdvertisementTapRequest, allowAnyMember, ({ id, audience }, { world }) => {
  const ad = world.shell.advertisements.find(ad => ad.id === id && ad.audience === audience)
  if (!ad) return { code: advertisementGoneCode }
  ad.clicks++
  return {}
})

registerHandler(fetchAdvertisedPageRequest, allowAnyMember, ({ page }, { world }) =>
  Object.hasOwn(world.shell.pages, page) ? { ...world.shell.pages[page] } : { code: nothingFoundCode },
)

// ---- Loyalty points ----

const newLoyaltyBalance = (): LoyaltyBalance => ({
  dateinsertsql: new Date().toISOString().slice(0, 10),
  SoldMax: '5000',
  Solde_actuel: '0',
  Solde_reserve: '0',
  Solde_transfere: '0',
})

export const addLoyaltyPoints = ({ shell: { loyalty } }: World, userId: string, points: number): void => {
  const balance = loyalty[userId] ?? newLoyaltyBalance()
  balance.Solde_actuel = String(Number(balance.Solde_actuel) + points)
  loyalty[userId] = balance
}

// Loyalty points are only returned if the account's home screen offers them.
registerHandler(fetchLoyaltyPointsRequest, isPracticeOrLaboratoryWith(storeRights.enter), (_, { world, requester }) => {
  const isOffered = homeOf(world, requester.account.id).POINTSFIDELIO_OP.Afiche === 'y'
  return isOffered ? { record: world.shell.loyalty[requester.user.id] } : {}
})

// ---- The terminal ----

terminalCommands.add(
  'notify [screen] text',
  'notifies all users whose browser allows it; a tap opens the screen',
  ({ world }, words) => {
    const screen = toScreenName(words[0] ?? '')
    const title = words.slice(screen ? 1 : 0).join(' ') || 'Bonjour !'
    const signedInUsers = world.users.filter(({ sessions }) => sessions.length)
    for (const { id } of signedInUsers) notifyUser(world, id, { title, target: screen && `${screen}.html` })
    return signedInUsers.length ? 'On its way.' : 'Nobody is signed in.'
  },
)

/** The data has to contain the advertisement's id, so `createData` gets it. */
export const addAdvertisement = (
  world: World,
  kind: Advertisement['kind'],
  createData: (id: string) => string,
): string => {
  const id = newId(world)
  const data = createData(id)
  // Only a minute, because phones show the advertisement again whenever the user opens another account.
  const end = Date.now() + 60_000
  world.shell.advertisements.push({ id, audience: audiences.everybody, city: '', kind, data, clicks: 0, end })
  return id
}

/** The keys are the kinds that can be typed after the command "ad". */
const addSampleAdvertisement: Record<string, (world: World, title: string) => void> = {
  notification: (world, title) =>
    addAdvertisement(world, 'notification', id =>
      notificationRecord.write({
        from: id,
        title,
        text: 'MirVale',
        target: 'Gistion_page_Guide.html',
        action: 'vide',
      }),
    ),
  popup: (world, title) =>
    addAdvertisement(world, 'popup', id =>
      popupAdvertisement.write({
        id,
        title,
        type: 'txte',
        page: 'all',
        option: { seconds: '5', content: title, fullScreen: '' },
        // A tap opens a screen of the app, here the guide.
        action: `data<_-_>Gistion_page_Guide.html<___>${notificationTapAction('ADS', id)}`,
      }),
    ),
  page: (world, title) =>
    addAdvertisement(world, 'gotopagepub', id => {
      world.shell.pages[id] = { title, message: title }
      return fullPageAdvertisement.write({ id, title, page: id })
    }),
}

terminalCommands.add(
  'ad popup | page | notification [text]',
  'shows an advertisement to everybody, for a minute',
  ({ world }, words) => {
    const [kind = '', ...text] = words
    const addSample = Object.hasOwn(addSampleAdvertisement, kind) ? addSampleAdvertisement[kind] : undefined
    if (!addSample) return 'Which kind: popup, page or notification?'
    addSample(world, text.join(' ') || 'Salon dentaire de Casablanca')
    return 'On its way.'
  },
)

/** For each argument of the command "change", the objects that get a new change token. */
const tokenHolders: Record<string, (world: World) => { token: string }[]> = {
  app: world => [world],
  user: ({ users }) => users,
  account: ({ accounts }) => accounts,
  link: ({ links }) => links,
}

terminalCommands.add(
  'change app | user | account | link',
  'changes these tokens, as an administrator does',
  (platform, words) => {
    const [kind = ''] = words
    const holders = Object.hasOwn(tokenHolders, kind) ? tokenHolders[kind]?.(platform.world) : undefined
    if (!holders) return 'Which tokens: app, user, account or link?'
    for (const holder of holders) holder.token = `${kind}${newId(platform.world)}`
    return 'Changed.'
  },
)
