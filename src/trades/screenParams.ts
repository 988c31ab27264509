// The screen parameters for the list of tradespeople, which are set when the user selects a trade.
import { rawText, separatedFields, separatedTexts } from '../core/wire/codec'
import { tradeChoicesCodec } from '../core/wire/trades'

export const tradeParamKind = 'BRICOLAGE'

export const selectedTradeCodec = separatedFields('<@@>', {
  /** Always `tradeParamKind`. */
  kind: rawText,
  trade: separatedTexts('<_>', 'name', 'id'),
  /** The trades that the user can switch to. */
  choices: tradeChoicesCodec,
})
