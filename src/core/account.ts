// The account that the user works in, and the country that was selected during the installation.
import { openScreenIfExists } from './navigation'
import { guestMode } from './storage/keys'
import { persistent, session } from './storage/stores'
import { separatedTexts, textOrVide } from './wire/codec'
import { accountAccess, accountKindListCodec, accountSummary } from './wire/enteredAccount'

export const currentAccount = () => accountSummary.read(persistent.accountSummary)

/** The role is "admin" or "user". */
export const currentAccountIdAndRole = () => accountAccess.read(persistent.accountAccess)

/** Returns a label such as "Dentist". If the servers list the kind twice, the last label applies. */
export const accountKindLabel = (kind: string): string | undefined =>
  accountKindListCodec
    .read(persistent.accountKinds)
    .filter(listed => listed.kind === kind)
    .at(-1)?.label

export const accountPictureUrl = (storedUrl = ''): string =>
  textOrVide.read(storedUrl) || 'img/webp/admin-settings-male-80x80.png'

/** Screens that have a version for each kind of account. The names of all versions end with the value given here. */
export const accountScreen = {
  home: 'p1',
  // Laboratories and practices
  gallery: 'p1_gallery',
  workingHours: 'p1_worktime',
  parcelBox: 'p1_AbonnementColisBOITE',
  subscribedLaboratories: 'p1_AbonnementColisLISTLABORATOIRE',
  subscribedDentists: 'p1_AbonnementColisLISTDENTIST',
  subscription: 'p1_AbonnementColisGistion',
} as const
export type AccountScreen = (typeof accountScreen)[keyof typeof accountScreen]

/**
 * Opens a screen for the current kind of account. For example, a supplier's home is `HomeAplication_fournisseur_p1`.
 * Returns false if accounts of this kind don't have the screen.
 */
export const openScreenForAccountKind = (screen: AccountScreen, delayMs?: number): boolean =>
  openScreenIfExists(`HomeAplication${session.screenInfix}${screen}`, { target: 'content', delayMs })

const countryRecord = separatedTexts(',', 'country', 'dialCode', 'digits', 'example')

/**
 * `digits` is the length of the country's phone numbers. `example` is a number as it's dialled within the country, such
 * as "0612345678", or '' if unknown. For guests, only the country's name may be known.
 */
export const currentCountry = () => countryRecord.read(persistent.country)

/** The sign that is displayed after an amount, such as "DH". */
export const currencySymbol = (): string => persistent.currency.split('-')[0] ?? ''

/** The international code, such as "MAD". */
export const currencyCode = (): string => persistent.currency.split('-')[1] ?? ''

export const isGuest = (): boolean => persistent.guestMode === guestMode.on
