// What a reply code means. A screen that says so has the texts before it starts.
import { persistent } from '../storage/stores'
import { loadCodes, lookUpIn } from '.'

const errorMessages = await loadCodes(persistent.language)

export const Function_Lang_CODEERROR = (code: string) => lookUpIn(errorMessages, code) ?? errorMessages.other ?? ''
