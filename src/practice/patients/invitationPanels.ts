// The screen for invitations has two panels: a form for inviting patients, and the list of pending invitations. The screen's
// parameter says which one is open.
import { reloadScreen, reloadWithMessage } from '../../core/navigation'
import { setScreenParams } from '../../core/screenParams'

export const formPanel = 'PAGE_home'
export const listPanel = 'PAGE_list'
export type Panel = typeof formPanel | typeof listPanel

export const setNextPanel = (panel: Panel): void => setScreenParams('PATIENT', panel)

export const reloadWithList = (reload: () => void = reloadScreen): void => {
  setNextPanel(listPanel)
  reload()
}

/** Opens the form, even if the user wanted to delete an invitation. */
export const reloadAfterRefusal = (): void => {
  setNextPanel(formPanel)
  reloadWithMessage()
}
