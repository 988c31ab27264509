// The requests for notifications, advertisements and loyalty points.
import {
  count,
  flag,
  list,
  optional,
  rawText,
  rawTextOrVide,
  separatedFields,
  separatedTexts,
  text,
  textOrVide,
  uriEncodedText,
} from './codec'
import { reads, readsInBackground } from './verb'

// ---- Notifications and advertisements ----

/**
 * `target` says what a tap opens: a screen, "goto" for a phone number or a website, or "statubar" for nothing. `action` says
 * which item the screen shows, or which number or website opens: see the two formats below.
 */
export const notificationRecord = separatedFields('<_>', {
  from: text,
  title: text,
  text,
  target: text,
  action: rawText,
})
export const notificationListCodec = list('<__>', notificationRecord)

/**
 * A screen and what the app stores before it opens, such as
 * "HomeAplication_p2_produit.html<___>SS<___>PAGE_TempValue<___>NOTIFICATION<@@>7". The app only accepts this store and key, which
 * are those of the screen's parameters.
 */
export const announcedScreenCodec = separatedFields('<___>', { name: text, store: text, key: text, value: rawText })

/** `kind` is "tel" for a phone number, or "site" for a web address without "https://". */
export const externalLinkCodec = separatedTexts('<___>', 'kind', 'value')

const popup = {
  id: text,
  title: text,
  type: text,
  page: text,
  option: separatedFields('@', { seconds: count, content: text, isFullScreen: flag('true', 'false') }),
  /**
   * What a tap on the popup opens, such as "url<_-_>https://example.com" or, in the format of `announcedScreenCodec`,
   * "data<_-_>HomeAplication_p2_produit.html<___>…". Empty if it opens nothing.
   */
  action: rawTextOrVide,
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
  { key: rawText, notifications: rawTextOrVide },
  background,
)

export const fetchNewAdvertisementRequest = readsInBackground(
  'RD1',
  'ADS',
  { audience: text, seen: list('<_>', text) },
  { key: rawText, kind: text, id: textOrVide, data: rawTextOrVide },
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
