// Somebody may not see or do what they asked for. They are told so, and stay where they are.
import { onBackKeyDown3 } from '../back'
import { Lang_txt, loadTexts } from '../langjs'
import { reopen } from '../navigation'
import { notAllowed } from '../notAllowed'
import { showPage } from '../reveal'
import { showInstead } from '../screen'
import { session } from '../storage/stores'
import { tell } from '../ui/popup'
import { caller } from './caller'

export const tellRefused = async ({ writes }: { writes: boolean }) => {
  await loadTexts(document.documentElement.lang, 'both')
  showPage(true)
  // A screen whose change was refused shows again how things stand. One that came out of the shell goes back into it: it
  // would take the same photo, or the same place, once more.
  const goOn = caller.mode === 'n' && session.Lastpage_HomeAplication ? onBackKeyDown3 : reopen
  if (writes) tell(Lang_txt[338]).addEventListener('close', () => goOn())
  else showInstead(notAllowed())
}
