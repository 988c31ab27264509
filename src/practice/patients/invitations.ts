// The screen on which a practice invites patients to its patient area, and sees the pending invitations.
import { html } from 'lit-html'
import { goBack } from '../../core/back'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { discardUnsavedInput } from '../../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../../core/screen'
import { readScreenParams } from '../../core/screenParams'
import { pageHeader, tabBar } from '../../core/ui'
import { forgetTypedCode, invitationForm } from './invitationForm'
import { invitationList } from './invitationList'
import { formPanel, listPanel, type Panel, setNextPanel } from './invitationPanels'
import { isInvited, loadInvitations } from './pendingInvitations'
import { requirePatientsSection } from './shared'

let panel: Panel = readScreenParams()[0] === listPanel ? listPanel : formPanel

const showPanel = (newPanel: Panel) => {
  if (newPanel !== panel) forgetTypedCode()
  panel = newPanel
  // If the screen reloads, the same panel opens again.
  setNextPanel(panel)
  redrawScreen()
}

const tabs = () => {
  const tabFor = (tabPanel: Panel) => ({ active: tabPanel === panel, onTap: () => showPanel(tabPanel) })
  return tabBar(
    [
      { ...tabFor(formPanel), id: 'idgoto_padd', icon: 'plus', label: Lang_txt_G[txtG.addNew] },
      { ...tabFor(listPanel), id: 'idgoto_plist', icon: 'list', label: Lang_txt_G[txtG.list] },
    ],
    { id: 'invitation_tabs', label: Lang_txt_G[txtG.addPatient], labelsBelow: true },
  )
}

export default defineScreen({
  window: 'framed',
  guards: [requirePatientsSection],
  load: loadInvitations,
  reopenForm: ({ idtele: phoneField }) => {
    // If the phone number hasn't changed since it was sent, the invitation may exist although there was no response. Show the
    // list, so that the user sees whether it was created.
    const mayBeInvited = phoneField !== undefined && phoneField.sent === phoneField.now
    if (!mayBeInvited) return
    panel = listPanel
    if (isInvited(phoneField.now)) discardUnsavedInput()
  },
  view: () => html`
    ${tabs()}
    ${pageHeader(panel === formPanel ? Lang_txt_G[txtG.addPatient] : Lang_txt[txt.addPatients], { back: goBack })}
    ${panel === formPanel ? invitationForm() : invitationList(() => showPanel(formPanel))}`,
})
