import { inShell, inWindow, type Visits } from './visit'

const union = (handOver: string) => ({ kind: 'syndicatsD', session: { PAGE_TempValue: handOver } })
const members = inShell(union('ABONNE<@@>vide'))

export default {
  HomeAplication_SyndicatsDL_p1: inShell({ kind: 'syndicatsD' }),
  'HomeAplication_SyndicatsDL_p2-Anonnce': inShell(union('ANONNCE<@@>vide')),
  'HomeAplication_SyndicatsDL_p2-Anonnce_myarticle_afiche': inShell(union('ANONNCE<@@>703')),
  'HomeAplication_SyndicatsDL_p2-Anonnce_addFotoUPP': inWindow(union('ANONNCE<@@>703<@@>2<@@>vide')),
  'HomeAplication_SyndicatsDL_p3-Abonne': members,
  'HomeAplication_SyndicatsDL_p3-List': members,
  'HomeAplication_SyndicatsDL_p3-Waiting': members,
  HomeAplication_p6: inShell({ kind: 'dentiste' }),
  'HomeAplication_p6-Syndicats_list': inShell({ kind: 'dentiste' }),
} satisfies Visits
