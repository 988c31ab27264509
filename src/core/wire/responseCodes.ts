// The response codes that several verbs share. The codes of a single verb are declared next to it.

/** The state of a response that was accepted. The state is the field before the code. */
export const successState = 'on'

/** The response code that most verbs use for success. */
export const successCode = '1174'
/** A change was saved. Most verbs without an outcome use this code. */
export const changedCode = '1175'
/** The database refused a change, so nothing was saved. The same request may succeed a moment later. */
export const writeFailedCode = '1132'
/** The user lacks a right. */
export const notAllowedCode = '1002'
/** The user or staff member doesn't exist. */
export const unknownUserCode = '1148'
/** There is nothing to display. */
export const noInformationCode = '1149'
/** The requested list is empty, or the requested page or record is missing. */
export const nothingFoundCode = '1163'
/** The item of a change no longer exists. */
export const itemGoneCode = '1164'

/** The error for a request that the server can't process. */
export const invalidRequestCode = '1123'

/**
 * The results of a connection test. No server sends these codes, but they have texts like the others. A passed test has a
 * code, too, so that the next test can see whether the result has changed.
 */
export const connectionPassedCode = '1100'
/** The errors of the servers that every installation knows. */
export const installServerErrorCodes = { server: '1111', database: '1112' } as const
/** The errors of the servers of the user's country. */
export const countryServerErrorCodes = { server: '1108', database: '1109' } as const
