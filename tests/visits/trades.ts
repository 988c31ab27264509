import { shellVisit, type Visit, type Visits } from './visit'

const names = { fr: 'Fauteuils dentaires', ar: 'كراسي الأسنان', en: 'Dental chairs' }

/** The list of tradespeople. Its parameters contain the name of the trade in the user's language. */
const tradespeople: Visit = (page, platform, screen, appearance = {}) => {
  const name = names[appearance.language ?? 'fr']
  const screenParams = `BRICOLAGE<@@>${name}<_>1-service-fauteuil-dentaire<@@>vide`
  return shellVisit({ kind: 'dentiste', session: { PAGE_TempValue: screenParams } })(page, platform, screen, appearance)
}

export default {
  HomeAplication_p3: shellVisit({ kind: 'dentiste' }),
  'HomeAplication_p3-BricolageService': tradespeople,
} satisfies Visits
