// Which accounts have the screens that notifications and advertisements open.
import { currentAccount } from '../core/account/currentAccount'
import { practiceKinds, professionalKinds } from '../core/wire/professions'
import type { ScreenName } from '../core/wire/screenNames'

/** The kinds of accounts that have a screen, by the word that follows `HomeAplication` in the screen's name. */
const accountKinds: Record<string, readonly string[]> = {
  // The sections with the laboratories, the appointments and the patients
  p1: practiceKinds,
  p5: practiceKinds,
  p11: practiceKinds,
  // The screens of other kinds of accounts
  laboratoire: ['laboratoire_dentaire'],
  fournisseur: ['fournisseur'],
  Anonnce: ['bonne_occasion'],
  SyndicatsDL: ['syndicatsD', 'syndicatsL'],
  patientdentiste: ['patientdentiste'],
  directeur: ['directeur_general'],
  // Full-page advertisements open by themselves, but not from a notification.
  pagepub: [],
}

export const isScreenOfAccount = (screen: ScreenName): boolean => {
  // All other screens, such as the settings, exist in every account.
  if (!screen.startsWith('HomeAplication_')) return true
  // For example "p5" in `HomeAplication_p5-comments`.
  const [, word = ''] = screen.split(/[_-]/)
  // Practices and laboratories share the sections that aren't listed, such as the store ("p2").
  const kinds = accountKinds[word] ?? professionalKinds
  return kinds.includes(currentAccount().kind)
}

/**
 * These screens show ads and products of other people, so it doesn't matter in which of the user's accounts they open. Other
 * screens may show something that belongs to a single account, such as an order.
 */
export const publicScreens: ScreenName[] = [
  'HomeAplication_Anonnce_bonne_occasion_p1-afiche',
  'HomeAplication_Anonnce_jobe_stage_p1-afiche',
  'HomeAplication_p4-DerirIriverivArticle_afiche',
  'HomeAplication_p7-JobeStageArticle_afiche',
  'HomeAplication_p2_produit',
]
