// The response codes that several requests share. A code that belongs to a single request is declared next to it.

/** The first field of a response if the servers have accepted the request. */
export const successState = 'on'

/** The code that most requests return for success. */
export const successCode = '1174'
/** A change was saved. Most requests that save a change return this code if their response has no `outcome` field. */
export const changedCode = '1175'
/** The database refused a change, so nothing was saved. The same request may succeed a moment later. */
export const writeFailedCode = '1132'
export const notAllowedCode = '1002'
/** The user or staff member doesn't exist. */
export const unknownUserCode = '1148'
/** There is no information to display, for example because the user has no accounts. */
export const noInformationCode = '1149'
/** The requested list is empty, or the requested page or record is missing. */
export const nothingFoundCode = '1163'
/** The entry that the user wants to change or delete no longer exists. */
export const itemGoneCode = '1164'

export const invalidRequestCode = '1123'

/**
 * The app's own codes for the results of a connection test. Like the servers' codes, each has a message. A passed test
 * also has a code, so that the next test can see whether the result has changed.
 */
export const connectionPassedCode = '1100'
export const installServerErrorCodes = { server: '1111', database: '1112' } as const
export const countryServerErrorCodes = { server: '1108', database: '1109' } as const
