// Notifications and advertisements that arrive while the app is open, and the loyalty points of an account.
import { list, optional, rawText, separatedFields, separatedTexts, text, textOrVide, uriEncodedText } from './codec'
import { toScreenName } from './knownScreens'
import type { ScreenName } from './screenNames'
import { reads, readsInBackground } from './verb'

// ---- Notifications and advertisements ----

/** `target` says what a tap opens, such as a screen, and `action` contains its parameters. */
export const notificationRecord = separatedFields('<_>', {
  from: text,
  title: text,
  text,
  target: text,
  action: rawText,
})
export const notificationListCodec = list('<__>', notificationRecord)

/** Whether a screen opens the camera or the photo library, or reads the phone's position, without a tap. */
const usesCameraOrPosition = (screen: ScreenName) =>
  /(-avatar|-GPS|-camera|-galery|-GalleryAddd?|FotoUPP?|_QR|-qrlogin)$/.test(screen)

/** The shell's header, which the shell already displays above each screen. */
const headerScreen: ScreenName = 'HomeAplication_config'

/** Whether a notification may open this screen, which has to belong to a section of the app or to the settings. */
const isForNotifications = (screen: ScreenName) => {
  const isOfSectionOrSettings = screen.startsWith('HomeAplication_') || screen.startsWith('Gistion')
  return isOfSectionOrSettings && screen !== headerScreen && !usesCameraOrPosition(screen)
}

/** Returns the screen with this name, or undefined if there is none, or if a notification may not open it. */
export const screenForNotification = (name: string): ScreenName | undefined => {
  const screen = toScreenName(name)
  return screen && isForNotifications(screen) ? screen : undefined
}

/** The item of a notification or advertisement: the value that makes the screen show it, and where to store it. */
export const storageEntryCodec = separatedFields('<___>', { store: text, key: text, value: rawText })

/** The word "tel" with a phone number, or "site" with an address without "https://". */
export const externalLinkCodec = separatedTexts('<___>', 'word', 'value')

const popup = {
  id: text,
  title: text,
  type: text,
  page: text,
  option: separatedTexts('@', 'seconds', 'content', 'fullScreen'),
  /** What a tap opens: "url" or "data" with its parameters, or "vide" for nothing. */
  action: rawText,
}
export const popupAdvertisement = separatedFields('<_>', popup)

/** The popup as the shell stores it, with the audience for which it was requested. */
export const popupRecord = separatedFields('<_>', { ...popup, audience: text })

/** An advertisement that opens as a page. */
export const fullPageAdvertisement = separatedTexts('<_>', 'id', 'title', 'page')

/** "t" for all users, "v" for those of one city. */
export type Audience = 't' | 'v'

const background = { tokens: 'none' } as const

/** Fetches the notifications that this phone hasn't received yet. The app doesn't look for repeated ones. */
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

/** A message of the real-time connection: the change tokens, and a key for each kind of news. A new key means news. */
export const pushMessage = separatedTexts(
  '<@>',
  'state',
  'TVG',
  'TVU',
  'TVC',
  'TVCU',
  'notification',
  'everybody',
  'city',
)

// ---- Loyalty ----

export const loyaltyBalanceCodec = separatedTexts(
  '<_>',
  'dateinsertsql',
  'SoldMax',
  'Solde_actuel',
  'Solde_reserve',
  /** Points that are being converted into money: a kind and an amount, or "0". */
  'Solde_transfere',
)

export const POINTSFIDELIO = reads(
  'RD3',
  'Apps_DL__PointsFidelio=POINTSFIDELIO',
  {},
  { record: optional(loyaltyBalanceCodec) },
)
