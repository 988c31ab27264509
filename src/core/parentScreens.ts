// The hierarchy of screens: the back key leads from each screen to its parent, up to the account's start screen.
import { currentAccountScreenNames } from './startScreens'
import { toScreenName } from './wire/knownScreens'
import type { ScreenName } from './wire/screenNames'

export const startScreen = (): ScreenName => currentAccountScreenNames().startScreen

const staffList = 'Gistion_page_G2_Supervisors'

/** The parents of screens that aren't named after their parent. */
const otherParents: Partial<Record<ScreenName, ScreenName>> = {
  'HomeAplication_laboratoire_dentaire_p-Supervisors': staffList,
  'HomeAplication_p-Supervisors': staffList,
  Gistion_page_G2_Relocate: staffList,
  'HomeAplication_fournisseur_p1-add': 'HomeAplication_fournisseur_p1-myarticle_yne',
}

/**
 * Finds the parent of a screen by its name: the parent of `HomeAplication_p2_Panier` is `HomeAplication_p2`. Shortens
 * the name part by part until it is the name of a screen.
 */
const parentByName = (name: string): ScreenName | undefined => {
  const lastPart = /[-_]?[^-_]*$/
  const nameWithoutLastPart = name.replace(lastPart, '')
  if (!nameWithoutLastPart) return undefined
  return toScreenName(nameWithoutLastPart) ?? parentByName(nameWithoutLastPart)
}

/** If this screen edits an item or adds photos to it, returns the item's page. */
const itemPageOf = (name: ScreenName) => {
  // The names of the two screens only differ in their ending: `…myarticle_EditTxt` belongs to `…myarticle_afiche`.
  const itemPage = toScreenName(name.replace(/(addFoto|myarticle_Edit(Txt|Foto))$/, 'myarticle_afiche'))
  return itemPage === name ? undefined : itemPage
}

export const parentOf = (name: ScreenName): ScreenName => {
  const parent = itemPageOf(name) ?? otherParents[name] ?? parentByName(name)
  // `HomeAplication` is the shell around all these screens, so nobody can go back to it.
  return parent && parent !== 'HomeAplication' ? parent : startScreen()
}

/** Whether a screen is `ancestor` itself, or one of the pages below it. */
export const isPartOf = (name: ScreenName, ancestor: ScreenName): boolean =>
  name === ancestor || (name !== startScreen() && isPartOf(parentOf(name), ancestor))
