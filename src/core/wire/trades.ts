// The requests that list tradespeople, such as electricians, who work for practices and laboratories.
import { count, type Decoded, list, rawText, separatedFields, separatedTexts, text, textOrVide } from './codec'
import { reads } from './verb'

const trade = separatedFields('<_>', { id: text, name: text, picture: text, people: count })

/** The trades that the user can select on the screen that lists tradespeople. */
const tradeChoices = list(',', separatedTexts('<_>', 'id', 'name'))

export const selectedTradeKind = 'BRICOLAGE'
/** The parameters of that screen. `kind` is always `selectedTradeKind`. */
export const selectedTradeCodec = separatedFields('<@@>', {
  kind: rawText,
  trade: separatedTexts('<_>', 'name', 'id'),
  choices: tradeChoices,
})

const person = separatedFields('<_>', {
  id: text,
  trade: text,
  name: text,
  photo: textOrVide,
  phone: textOrVide,
  phone2: textOrVide,
  city: text,
  district: text,
  votes: count,
})
export type Tradesperson = Decoded<typeof person>

/** `offered` says whether trades are available. */
export const listTradesRequest = reads(
  'RD3',
  'Apps_DL__BricolageService=BRICOLAGE_list',
  { city: text },
  { offered: text, trades: list('<__>', trade), choices: tradeChoices },
)

/** `votes.all` is the number of votes for all these people together. */
export const listTradespeopleRequest = reads(
  'RD3',
  'Apps_DL__BricolageService=BRICOLAGE_list_listPersons',
  { trade: text },
  { people: list('<__>', person), votes: separatedFields('<_>', { people: count, all: count }) },
)
