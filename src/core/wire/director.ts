// The statistics and lists that the platform's director can see.
import { type Decoded, type Fields, list, optional, separatedTexts } from './codec'
import { reads } from './verb'

const administration = <R extends Fields, P extends Fields = Record<never, never>>(
  action: string,
  response: R,
  plainFields?: P,
) => reads('RD3', `Apps_directeur=Administration_${action}`, {}, response, { plainFields })

/**
 * The numbers of users, of accounts of most kinds, of accounts that are waiting for activation, and of ads and other
 * items that are waiting for review.
 */
export const countsCodec = separatedTexts(
  '<_>',
  'users',
  'fournisseur',
  'bonne_occasion',
  'dentiste',
  'laboratoire_dentaire',
  'orthodontiste',
  'chirurgien_dentiste',
  'activations',
  'ads',
)

export const userRow = separatedTexts(
  '<_>',
  'id',
  'state',
  'name',
  'sex',
  'registered',
  'birth',
  'mail',
  'mailVerified',
  'phone',
  'phoneVerified',
  'city',
  'district',
  'entered',
  'age',
)

export const accountRow = separatedTexts(
  '<_>',
  'id',
  'state',
  'user',
  'created',
  'userName',
  'name',
  'kind',
  'icon',
  'logo',
  'phone',
  'phone2',
  'paypal',
  'visa',
  'bank',
  'legalForm',
  'rc',
  'if',
  'city',
)

/** An ad or another item that is waiting for review. `city` is the key of the city, or "ALL" for all cities. */
export const waitingAdRow = separatedTexts(
  '<_>',
  'id',
  'date',
  'state',
  'account',
  'user',
  'accountName',
  'userName',
  'city',
  'title',
  'description',
  'photo',
  'type',
  'right',
  'accountKind',
  'adKind',
  'class',
)

/**
 * A user who has been online recently. `entered` is the time of the sign-in, and `seen` the time of the last request.
 */
export const onlineRow = separatedTexts(
  '<_>',
  'user',
  'userName',
  'sex',
  'entered',
  'seen',
  'info',
  'account',
  'kind',
  'role',
)

export type OnlineRow = Decoded<typeof onlineRow>

export const Administration_p1_AutoLoding = administration('p1_AutoLoding', { counts: optional(countsCodec) })
export const Administration_p2_user = administration('p2_user', {}, { LISTEINFO: list('<__>', userRow) })
export const Administration_p2_compte = administration('p2_compte', {}, { LISTEINFO: list('<__>', accountRow) })
export const Administration_p3_Advertisinguser = administration('p3_Advertisinguser', {
  rows: list('<__>', waitingAdRow),
})
export const Administration_p4_Online = administration('p4_Online', { rows: list('<__>', onlineRow) })
export const Administration_p4_Online24h = administration('p4_Online24h', { rows: list('<__>', onlineRow) })
