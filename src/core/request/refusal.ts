// Somebody may not see or do what they asked for. They are told so, and stay where they are.
import { Lang_txt, loadTexts } from '../langjs'
import { notAllowed } from '../notAllowed'
import { showPage } from '../reveal'
import { showInstead } from '../screen'
import { tell } from '../ui/popup'
import { showAnew } from './instead'

export const tellRefused = async ({ writes }: { writes: boolean }) => {
  await loadTexts(document.documentElement.lang, 'both')
  showPage(true)
  if (writes) tell(Lang_txt[338]).addEventListener('close', showAnew)
  else showInstead(notAllowed())
}
