// Where the person is: the account that they work in, and the country.
import { openScreenByName } from './navigation'
import { guestMode } from './storage/keys'
import { persistent, session } from './storage/stores'
import { record, textOrVide } from './wire/codec'
import { accountAccess, accountKindListCodec, accountSummary } from './wire/enteredAccount'

export const currentAccount = () => accountSummary.read(persistent.accountSummary)

/** The account's id, and what the person is in it: "admin" or "user". */
export const currentAccess = () => accountAccess.read(persistent.accountAccess)

/** What an account of this kind is called; the sign-in brings the words. */
export const accountKindLabel = (kind: string) =>
  accountKindListCodec
    .read(persistent.accountKinds)
    .filter(item => item.kind === kind)
    .at(-1)?.label

/** The picture of an account, or of one that has none. */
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

/** Opens one of the account's own screens in the shell's content: a laboratory's "p1" is not a practice's. */
export const openAccountScreen = (ending: AccountScreen, after?: number) =>
  openScreenByName(`HomeAplication${session.screenInfix}${ending}`, { in: 'content', after })

const countryRecord = record(',', 'country', 'dialCode', 'digits', 'example')

/** The country's key, dial code, longest phone number and an example. A guest has the key alone. */
export const currentCountry = () => countryRecord.read(persistent.country)

/** The country's sign behind an amount. */
export const currencySymbol = () => persistent.currency.split('-')[0] ?? ''

export const isGuest = () => persistent.guestMode === guestMode.on
