// What a reply code means. A screen that says so has the texts before it starts.
import { persistent } from '../storage/stores'
import { loadErrorMessages, lookUp } from '.'

const errorMessages = await loadErrorMessages(persistent.language)

export const Function_Lang_CODEERROR = (code: string) => lookUp(errorMessages, code) ?? errorMessages.other ?? ''
