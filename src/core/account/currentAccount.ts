// The account that the user works in, and the country that was selected during the installation.
import { guestMode } from '../storage/keys'
import { persistent } from '../storage/stores'
import { separatedTexts, text } from '../wire/codec'
import { accountAccess, accountKindListCodec, accountSummary } from '../wire/enteredAccount'

export const currentAccount = () => accountSummary.read(persistent.accountSummary)

/** The role is "admin" or "user". */
export const currentAccountIdAndRole = () => accountAccess.read(persistent.accountAccess)

/** Returns a label such as "Dentist". If the servers list the kind twice, the last label applies. */
export const accountKindLabel = (kind: string): string | undefined =>
  accountKindListCodec
    .read(persistent.accountKinds)
    .filter(listed => listed.kind === kind)
    .at(-1)?.label

export const accountPictureUrl = (icon = ''): string => icon || 'img/webp/admin-settings-male-80x80.png'

const countryRecord = separatedTexts(',', 'country', 'dialCode', 'digits', 'example')

/**
 * `digits` is the length of the country's phone numbers. `example` is a number as it's dialled within the country, such
 * as "0612345678", or '' if unknown. For guests, only the country's name may be known.
 */
export const currentCountry = () => countryRecord.read(persistent.country)

/** The sign that is displayed after an amount, such as "DH". */
export const currencySymbol = (): string => text.read(persistent.currency).split('-')[0] ?? ''

export const isGuest = (): boolean => persistent.guestMode === guestMode.on
