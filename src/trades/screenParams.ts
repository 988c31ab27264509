// The screen parameters that the list of trades passes to the screen with the tradespeople of one trade.
import { rawText, separatedFields, separatedTexts } from '../core/wire/codec'

/** The first screen parameter, which says that the parameters are for the screen with the tradespeople. */
export const tradeParamKind = 'BRICOLAGE'

export const selectedTradeCodec = separatedFields('<@@>', {
  /** Always `tradeParamKind`. */
  kind: rawText,
  trade: separatedTexts('<_>', 'name', 'id'),
  /** The trades that the user can switch to, in the format of `tradeChoicesCodec`. */
  choices: rawText,
})
