// The list of pending invitations, in which the practice can delete them.
import { html } from 'lit-html'
import { Lang_txt_G } from '../../core/langjs'
import * as txtG from '../../core/langjs/txtG'
import { lazyCardList } from '../../core/lists/longList'
import { reloadWithMessage } from '../../core/navigation'
import {
  button,
  buttonWithStatus,
  emptyState,
  errorOutcome,
  labelWithScreenReaderText,
  loadingMessage,
} from '../../core/ui'
import { outcomes } from '../../core/wire/codec'
import type { Invitation } from '../../core/wire/patients'
import { reloadAfterRefusal, reloadWithList } from './invitationPanels'
import { deleteInvitation, pendingInvitations } from './pendingInvitations'
import { patientCodeCard } from './shared'

const pendingInvitationCard = (invitation: Invitation) => {
  const { id, phone, name, date } = invitation
  return patientCodeCard(invitation, {
    title: phone || '—',
    text: html`<strong>${name}</strong><br>${date}`,
    controls: buttonWithStatus(labelWithScreenReaderText(Lang_txt_G[txtG.remove], phone), () => deleteInvitation(id), {
      kind: 'secondary',
      icon: 'trash',
      afterOutcome: {
        [outcomes.done]: reloadWithList,
        [outcomes.refused]: reloadAfterRefusal,
        [outcomes.nothingToDo]: reloadAfterRefusal,
        // The invitation was already deleted. The button displays this for a second longer than other outcomes.
        [errorOutcome]: () => reloadWithList(() => reloadWithMessage(1000)),
      },
    }),
  })
}

export const invitationList = (openForm: () => void) => {
  if (!pendingInvitations) return loadingMessage()
  if (!pendingInvitations.length) {
    return emptyState(
      Lang_txt_G[txtG.nothingToDisplay],
      undefined,
      button(Lang_txt_G[txtG.addNew], openForm, { icon: 'user-plus' }),
    )
  }
  return html`<div id="PAGE_list">${lazyCardList(pendingInvitations, pendingInvitationCard)}</div>`
}
