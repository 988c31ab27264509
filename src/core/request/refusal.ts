// Somebody may not see or do what they asked for. They are told so, and stay where they are.
import { Lang_txt, loadTexts } from '../langjs'
import { reopen } from '../navigation'
import { notAllowed } from '../notAllowed'
import { showPage } from '../reveal'
import { showInstead } from '../screen'
import { tell } from '../ui/popup'

export const tellRefused = async ({ writes }: { writes: boolean }) => {
  await loadTexts(document.documentElement.lang, 'both')
  showPage(true)
  // A screen whose change was refused shows again how things stand.
  if (writes) tell(Lang_txt[338]).addEventListener('close', () => reopen())
  else showInstead(notAllowed())
}
