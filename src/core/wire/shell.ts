// What the servers announce while the app is open, and the points that an account has earned.
import { list, optional, rawText, record, text, textOrVide, uriEncodedText } from './codec'
import { screenOf } from './screenOf'
import { reads, readsInBackground } from './verb'

// ---- Announcements ----

/** What a tap on a notification opens, and with what. */
export const notificationRecord = record('<_>', { from: text, title: text, text, target: text, action: rawText })
export const notificationListCodec = list('<__>', notificationRecord)

/** These take a picture, a position or a code as soon as they open. */
const captures = /(-avatar|-GPS|-camera|-galery|-GalleryAddd?|FotoUPP?|_QR|-qrlogin)$/

/** The screen that an announcement names: it opens only what the shell shows, and never acts for the person. */
export const shownScreenOf = (name: string) => {
  const screen = screenOf(name)
  const shown = screen && /^(HomeAplication_(?!config)|Gistion)/.test(screen) && !captures.test(screen)
  return shown ? screen : undefined
}

/** A value that an action stores before its screen opens. */
export const storageEntryCodec = record('<___>', { store: text, key: text, value: rawText })

/** "tel" and a number, or "site" and an address without its scheme. */
export const externalLinkCodec = record('<___>', 'word', 'value')

const popup = {
  id: text,
  title: text,
  type: text,
  page: text,
  option: record('@', 'seconds', 'content', 'fullScreen'),
  /** "vide", or "url" or "data" with what it opens. */
  action: rawText,
}
export const popupAdvertisement = record('<_>', popup)

/** A popup as the shell gets it: the advertisement, and for whom it was asked for. */
export const popupRecord = record('<_>', { ...popup, audience: text })

/** A page of its own: the advertisement, its title, and the page. */
export const fullPageAdvertisement = record('<_>', 'id', 'title', 'page')

/** Everybody, or the people of one city. */
export type Audience = 't' | 'v'

const background = { tokens: 'none' } as const

/** Everything that it brings is shown, so it brings what this phone hasn't had yet. */
export const NOTIFICATION = readsInBackground(
  'RD1',
  'NOTIFICATION',
  {},
  { key: text, notifications: rawText },
  background,
)

export const ADS = readsInBackground(
  'RD1',
  'ADS',
  { audience: text, seen: list('<_>', text) },
  { key: text, kind: text, id: textOrVide, data: rawText },
  background,
)

export const advertisementGoneCode = '1155'

export const ADSCountClick = readsInBackground('RD1', 'ADSCountClick', { id: text, audience: text }, {}, background)

export const GOPAGEPUB = reads('RD1', 'GOPAGEPUB', { page: text }, { title: uriEncodedText, message: uriEncodedText })

/** Whether the session of the real-time connection is still valid. */
export const sessionStates = { valid: 'on', ended: 'off' } as const

/** What the real-time connection brings: the change tokens, and a key for each kind of announcement. */
export const pushMessage = record('<@>', 'state', 'TVG', 'TVU', 'TVC', 'TVCU', 'notification', 'everybody', 'city')

// ---- Loyalty ----

export const loyaltyBalanceCodec = record(
  '<_>',
  'dateinsertsql',
  'SoldMax',
  'Solde_actuel',
  'Solde_reserve',
  /** "0", or what is being turned into money: a kind and an amount. */
  'Solde_transfere',
)

export const POINTSFIDELIO = reads(
  'RD3',
  'Apps_DL__PointsFidelio=POINTSFIDELIO',
  {},
  { record: optional(loyaltyBalanceCodec) },
)
