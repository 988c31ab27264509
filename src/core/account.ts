// The account that the user works in, and the country of the installation.
import { openScreenByName } from './navigation'
import { guestMode } from './storage/keys'
import { persistent, session } from './storage/stores'
import { record, textOrVide } from './wire/codec'
import { accountAccess, accountKindListCodec, accountSummary } from './wire/enteredAccount'

export const currentAccount = () => accountSummary.read(persistent.accountSummary)

/** The account's id, and the user's role in it: "admin" or "user". */
export const currentAccess = () => accountAccess.read(persistent.accountAccess)

/** The displayed name of a kind of account, or undefined if the servers' list doesn't contain it. */
export const accountKindLabel = (kind: string) =>
  accountKindListCodec
    .read(persistent.accountKinds)
    .filter(listed => listed.kind === kind)
    // If the servers list a kind twice, the last name applies.
    .at(-1)?.label

/** The account's picture, or a default one. */
export const accountPicture = (icon = '') => textOrVide.read(icon) || 'img/webp/admin-settings-male-80x80.png'

/** The screens whose names depend on the account's kind, by the end of the name. */
export const accountScreen = {
  home: 'p1',
  // Laboratories and practices
  gallery: 'p1_gallery',
  workingHours: 'p1_worktime',
  parcelBox: 'p1_AbonnementColisBOITE',
  subscribedLaboratories: 'p1_AbonnementColisLISTLABORATOIRE',
  subscribedDentists: 'p1_AbonnementColisLISTDENTIST',
  subscription: 'p1_AbonnementColisGistion',
  // The platform's director
  accounts: 'p2',
  ads: 'p3',
  onlineUsers: 'p4',
} as const
export type AccountScreen = (typeof accountScreen)[keyof typeof accountScreen]

/**
 * Opens the version of a screen that belongs to the account's kind. For the gallery of a laboratory, for example, that
 * is `HomeAplication_laboratoire_dentaire_p1_gallery`.
 */
export const openAccountScreen = (nameEnding: AccountScreen, delayMs?: number) =>
  openScreenByName(`HomeAplication${session.screenInfix}${nameEnding}`, { target: 'content', delayMs })

const countryRecord = record(',', 'country', 'dialCode', 'digits', 'example')

/** The country, its dial code, and the length and an example of its phone numbers. Guests only have the country. */
export const currentCountry = () => countryRecord.read(persistent.country)

/** The currency as it's displayed behind an amount, such as "DH". */
export const currencySymbol = () => persistent.currency.split('-')[0] ?? ''

export const isGuest = () => persistent.guestMode === guestMode.on
