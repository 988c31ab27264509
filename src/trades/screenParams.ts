// What the trades hand over to the people of one of them.
import { rawText, record } from '../core/wire/codec'

/** The trade's name and id, and the trades among which the person can go on choosing, as the server told them. */
export const pickedTradeCodec = record('<@@>', {
  kind: rawText,
  trade: record('<_>', 'name', 'id'),
  choices: rawText,
})

export const screenParamKind = 'BRICOLAGE'
