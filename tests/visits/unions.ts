import { inside, type Visits, whole } from './visit'

const union = (handOver: string) => ({ kind: 'syndicatsD', session: { PAGE_TempValue: handOver } })
const members = inside(union('ABONNE<@@>vide'))

export default {
  HomeAplication_SyndicatsDL_p1: inside({ kind: 'syndicatsD' }),
  'HomeAplication_SyndicatsDL_p2-Anonnce': inside(union('ANONNCE<@@>vide')),
  'HomeAplication_SyndicatsDL_p2-Anonnce_myarticle_afiche': inside(union('ANONNCE<@@>703')),
  'HomeAplication_SyndicatsDL_p2-Anonnce_addFotoUPP': whole(union('ANONNCE<@@>703<@@>2<@@>vide')),
  'HomeAplication_SyndicatsDL_p3-Abonne': members,
  'HomeAplication_SyndicatsDL_p3-List': members,
  'HomeAplication_SyndicatsDL_p3-Waiting': members,
  HomeAplication_p6: inside({ kind: 'dentiste' }),
  'HomeAplication_p6-Syndicats_list': inside({ kind: 'dentiste' }),
} satisfies Visits
