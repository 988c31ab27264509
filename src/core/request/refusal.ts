// Somebody may not see or do what they asked for. They are told so, and stay where they are.
import { Lang_txt, loadTexts } from '../langjs'
import { reopen } from '../navigation'
import { showPage } from '../reveal'
import { showInstead } from '../screen'
import { emptyState } from '../ui'
import { tell } from '../ui/popup'

export const tellRefused = async ({ writes }: { writes: boolean }) => {
  await loadTexts(document.documentElement.lang, 'both')
  showPage(true)
  const text = Lang_txt[338]
  // A screen whose change was refused shows again how things stand.
  if (writes) tell(text).addEventListener('close', () => reopen())
  else showInstead(emptyState(text))
}
