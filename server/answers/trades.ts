// Lists the trades that a practice may need, such as plumbing, and the tradespeople in a city.
import { tradeRights } from '../../src/core/wire/rights'
import { listTradespeopleRequest, listTradesRequest } from '../../src/core/wire/trades'
import { cityName } from '../countries'
import { registerHandler } from '../handlers'
import { isPracticeOrLaboratoryWith } from '../requesters'
import { tradeNames } from '../samples/trades'
import { pickTranslation } from '../translations'

const canSeeTrades = isPracticeOrLaboratoryWith(tradeRights.enter)

/** The app requests the people of a trade by this id. It includes the city, because the request has no field for it. */
const tradeId = (city: string, trade: string) => `${city}-${trade}`

registerHandler(listTradesRequest, canSeeTrades, ({ city }, { world, language }) => {
  const rows = Object.entries(tradeNames).map(([trade, names]) => ({
    id: tradeId(city, trade),
    name: pickTranslation(names, language),
    picture: `photo/bricolage/${trade}.webp`,
    people: world.trades.people.filter(person => person.city === city && person.trade === trade).length,
  }))
  return {
    offered: world.home.hasTrades,
    trades: rows,
    // The trades that the user can select: those with at least one person in this city.
    choices: rows.filter(({ people }) => people > 0),
  }
})

registerHandler(listTradespeopleRequest, canSeeTrades, ({ trade: id }, { world }) => {
  const people = world.trades.people.filter(({ city, trade }) => tradeId(city, trade) === id)
  return {
    people: people.map(({ phones: [phone = '', phone2 = ''], ...person }) => ({
      ...person,
      trade: id,
      phone,
      phone2,
      city: cityName(world, person.city),
    })),
    votes: { people: people.length, all: people.reduce((total, { votes }) => total + votes, 0) },
  }
})
