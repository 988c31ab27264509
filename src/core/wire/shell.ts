// The requests for notifications, advertisements and loyalty points.
import { list, optional, rawText, separatedFields, separatedTexts, text, textOrVide, uriEncodedText } from './codec'
import { toScreenName } from './knownScreens'
import type { ScreenName } from './screenNames'
import { reads, readsInBackground } from './verb'

// ---- Notifications and advertisements ----

/** `target` says what a tap opens, usually a screen. `action` selects the item that it shows: see `storageEntryCodec`. */
export const notificationRecord = separatedFields('<_>', {
  from: text,
  title: text,
  text,
  target: text,
  action: rawText,
})
export const notificationListCodec = list('<__>', notificationRecord)

/** Some screens use the camera, the photo library or the phone's location as soon as they open. */
const usesCameraOrPosition = (screen: ScreenName) =>
  /(-avatar|-GPS|-camera|-galery|-GalleryAddd?|FotoUPP?|_QR|-qrlogin)$/.test(screen)

/** The shell displays its header above each screen, so notifications can't open it. */
const headerScreen: ScreenName = 'HomeAplication_config'

const isForNotifications = (screen: ScreenName) => {
  const isOfSectionOrSettings = screen.startsWith('HomeAplication_') || screen.startsWith('Gistion')
  return isOfSectionOrSettings && screen !== headerScreen && !usesCameraOrPosition(screen)
}

/** Returns undefined if the screen doesn't exist or notifications can't open it. */
export const screenForNotification = (name: string): ScreenName | undefined => {
  const screen = toScreenName(name)
  return screen && isForNotifications(screen) ? screen : undefined
}

/**
 * Selects the item that a notification or advertisement is about. `value` contains the parameters for the screen that
 * opens, such as "NOTIFICATION<@@>7". The app ignores them unless `store` is "SS" and `key` is "PAGE_TempValue".
 */
export const storageEntryCodec = separatedFields('<___>', { store: text, key: text, value: rawText })

/** `kind` is "tel" for a phone number, or "site" for a web address without "https://". */
export const externalLinkCodec = separatedTexts('<___>', 'kind', 'value')

export const noAction = 'vide'
const popup = {
  id: text,
  title: text,
  type: text,
  page: text,
  option: separatedTexts('@', 'seconds', 'content', 'fullScreen'),
  /**
   * What a tap on the popup opens: "url" followed by a web address, "data" followed by a screen of the app, or `noAction`.
   */
  action: rawText,
}
export const popupAdvertisement = separatedFields('<_>', popup)

/** The stored form of a popup. It also contains the audience for which the app requested the popup. */
export const popupRecord = separatedFields('<_>', { ...popup, audience: text })

export const fullPageAdvertisement = separatedTexts('<_>', 'id', 'title', 'page')

/** Who sees an advertisement: all users, or those in a city. */
export const audiences = { everybody: 't', city: 'v' } as const
export type Audience = (typeof audiences)[keyof typeof audiences]

const background = { transport: { tokens: 'none' } } as const

/** The servers must leave out what this phone has already received, because the app would show it again. */
export const fetchNewNotificationsRequest = readsInBackground(
  'RD1',
  'NOTIFICATION',
  {},
  { key: rawText, notifications: rawText },
  background,
)

export const fetchNewAdvertisementRequest = readsInBackground(
  'RD1',
  'ADS',
  { audience: text, seen: list('<_>', text) },
  { key: rawText, kind: text, id: textOrVide, data: rawText },
  background,
)

export const advertisementGoneCode = '1155'

export const countAdvertisementTapRequest = readsInBackground(
  'RD1',
  'ADSCountClick',
  { id: text, audience: text },
  {},
  background,
)

export const fetchAdvertisedPageRequest = reads(
  'RD1',
  'GOPAGEPUB',
  { page: text },
  { title: uriEncodedText, message: uriEncodedText },
)

/** The `state` of the session in messages from the real-time connection. */
export const sessionStates = { valid: 'on', ended: 'off' } as const

/**
 * A message from the real-time connection. It contains the change tokens, and a value for each kind of news, such as
 * notifications. The app compares all of them with the stored ones. If a value for news differs, there is news to fetch.
 */
export const pushMessage = separatedFields('<@>', {
  state: text,
  TVG: rawText,
  TVU: rawText,
  TVC: rawText,
  TVCU: rawText,
  notification: rawText,
  everybody: rawText,
  city: rawText,
})

// ---- Loyalty ----

export const loyaltyBalanceCodec = separatedTexts(
  '<_>',
  'created',
  'conversionCap',
  'current',
  'reserved',
  /** The current conversion of points into money: its state and its amount, such as "s-250". "0" if there is none. */
  'conversion',
)

export const fetchLoyaltyPointsRequest = reads(
  'RD3',
  'Apps_DL__PointsFidelio=POINTSFIDELIO',
  {},
  { record: optional(loyaltyBalanceCodec) },
)
