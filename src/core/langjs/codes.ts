// What a reply code means. A screen that says so has the texts before it starts.
import { persistent } from '../storage/stores'
import { findIn, loadCodes } from '.'

const errorMessages = await loadCodes(persistent.LSL_CG_lang)

export const Function_Lang_CODEERROR = (code: string) => findIn(errorMessages, code) ?? errorMessages.other ?? ''
