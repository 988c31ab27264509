// Somebody may not see or do what they asked for, or the servers no longer know them: entering the account anew tells.
import { isGuest } from '../account'
import { Lang_txt, loadTexts } from '../langjs'
import { notAllowed } from '../notAllowed'
import { showPage } from '../reveal'
import { showInstead } from '../screen'
import { tell } from '../ui/popup'
import { changeAccount } from '../waysOut'
import { showAnew } from './instead'

export const tellRefused = async ({ writes }: { writes: boolean }) => {
  await loadTexts(document.documentElement.lang, 'both')
  showPage(true)
  const way = isGuest() ? undefined : changeAccount()
  if (writes) tell(Lang_txt[338], way).addEventListener('close', showAnew)
  else showInstead(notAllowed(way))
}
