import { documentUrl } from '../../server/web/pages'
import { shellVisit, type Visits, windowVisit } from './visit'

const union = (screenParams: string) => ({ kind: 'syndicatsD', session: { PAGE_TempValue: screenParams } })
const members = shellVisit(union('ABONNE<@@>vide'))

export default {
  HomeAplication_SyndicatsDL_p1: shellVisit({ kind: 'syndicatsD' }),
  'HomeAplication_SyndicatsDL_p2-Anonnce': shellVisit(union('ANONNCE<@@>vide')),
  'HomeAplication_SyndicatsDL_p2-Anonnce_myarticle_afiche': shellVisit(union('ANONNCE<@@>703'), ({ world }) => {
    const news = world.unions.news.find(({ id }) => id === '703')
    news!.documents[0] = documentUrl('Affiche')
  }),
  'HomeAplication_SyndicatsDL_p2-Anonnce_addFotoUPP': windowVisit(union('ANONNCE<@@>703<@@>2<@@>vide')),
  'HomeAplication_SyndicatsDL_p3-Abonne': members,
  'HomeAplication_SyndicatsDL_p3-List': members,
  'HomeAplication_SyndicatsDL_p3-Waiting': members,
  HomeAplication_p6: shellVisit({ kind: 'dentiste' }),
  'HomeAplication_p6-Syndicats_list': shellVisit({ kind: 'dentiste' }),
} satisfies Visits
