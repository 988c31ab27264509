// The statistics and lists that the platform's director can see.
import { type Fields, list, optional, separatedTexts } from './codec'
import { reads, sentAs } from './verb'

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
  'companyRegister',
  'taxId',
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

/** `entered` is the time of the sign-in, and `seen` the time of the last request. */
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

const readsForDirector = <R extends Fields, P extends Fields = Record<never, never>>(
  name: string,
  response: R,
  plainFields?: P,
) => reads('RD3', `Apps_directeur=${name}`, {}, response, { plainFields })

const onlineUsers = { rows: list('<__>', onlineRow) }

export const fetchPlatformStatisticsRequest = readsForDirector('Administration_p1_AutoLoding', {
  counts: optional(countsCodec),
})
export const listAllUsersRequest = readsForDirector(
  'Administration_p2_user',
  {},
  { rows: sentAs('LISTEINFO', list('<__>', userRow)) },
)
export const listAllAccountsRequest = readsForDirector(
  'Administration_p2_compte',
  {},
  { rows: sentAs('LISTEINFO', list('<__>', accountRow)) },
)
export const listWaitingAdsRequest = readsForDirector('Administration_p3_Advertisinguser', {
  rows: list('<__>', waitingAdRow),
})
export const listOnlineUsersRequest = readsForDirector('Administration_p4_Online', onlineUsers)
export const listUsersOfLast24HoursRequest = readsForDirector('Administration_p4_Online24h', onlineUsers)
