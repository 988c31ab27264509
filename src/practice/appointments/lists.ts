// Two lists of the appointment service: patients' comments, and the browsers in which users are signed in.
import { html, nothing } from 'lit-html'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { avatar, card, lineBreaksToHtml, oneAtATime, row } from '../../core/ui'
import {
  approveCommentRequest,
  deleteCommentRequest,
  listCommentsRequest,
  listSignedInBrowsersRequest,
} from '../../core/wire/appointments'
import type { ResponseOf } from '../../core/wire/verb'
import { changeAndReloadButton, listScreen, saveChange, serviceAccountId } from './appointmentsSection'

// ---- Comments ----

type Comment = ResponseOf<typeof listCommentsRequest>['content'][number]

const commentCard = ({ id, date, approved, author, words }: Comment) => {
  const getValues = () => ({ id, account: serviceAccountId })
  const deleteComment = oneAtATime(() => saveChange(deleteCommentRequest, getValues))
  const approveComment = oneAtATime(() => saveChange(approveCommentRequest, getValues))
  return card(
    html`
      ${row({ leading: avatar(), title: author, text: date })}
      <p>${lineBreaksToHtml(words)}</p>
      <div class="part_actions">
        ${changeAndReloadButton(Lang_txt_G[txtG.remove], author, deleteComment, { kind: 'secondary', icon: 'trash' })}
        ${approved ? nothing : changeAndReloadButton(Lang_txt[txt.accept], author, approveComment, { icon: 'check' })}
      </div>`,
    { id: `afichePro_${id}`, class: approved ? 'part_entry' : 'part_entry marked_entry' },
  )
}

export const comments = listScreen({
  name: 'comments',
  listRequest: listCommentsRequest,
  emptyText: () => Lang_txt[txt.noWaitingAppointments],
  isCountedInBadge: ({ approved }) => !approved,
  renderCard: commentCard,
})

// ---- Browsers in which users are signed in ----

export const connecteddevices = listScreen({
  name: 'connecteddevices',
  listRequest: listSignedInBrowsersRequest,
  emptyText: () => Lang_txt[txt.noConnectedDevices],
  renderCard: ({ id, date, user, ip }) =>
    card(
      row({
        leading: 'img/webp/admin-settings-male-80x80.png',
        title: user,
        text: html`${date}<br>IP : ${ip}`,
      }),
      { id: `afichePro_${id}` },
    ),
})
