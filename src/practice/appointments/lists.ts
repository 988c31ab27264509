// Three lists of the appointment service: bookings that the practice hasn't accepted yet, patients' comments, and the
// browsers in which users are signed in.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { redrawScreen } from '../../core/screen'
import { persistent } from '../../core/storage/stores'
import {
  avatar,
  buttonWithStatus,
  card,
  iconButton,
  labelWithScreenReaderText,
  lineBreaksToHtml,
  row,
} from '../../core/ui'
import {
  acceptWaitingAppointmentRequest,
  approveCommentRequest,
  deleteCommentRequest,
  deleteWaitingAppointmentRequest,
  listCommentsRequest,
  listSignedInBrowsersRequest,
  listWaitingAppointmentsRequest,
} from '../../core/wire/appointments'
import { sendToAppointmentService } from './appointmentService'
import { listScreen, type RowOf, reloadAfterOutcome } from './listScreen'
import { accountIdAtAppointmentService } from './screenParams'

// ---- Bookings to accept ----

/** The id of the booking whose deletion the user has to confirm with a second tap. */
let bookingIdToDelete = ''
/** True from the second tap until the screen reloads. */
let isDeleting = false

/** After three seconds, hides the button that confirms a deletion, unless the user has tapped it. */
const hideConfirmationLater = (bookingId: string, confirmationButton: HTMLElement | null) => {
  setTimeout(() => {
    const isStillWaiting = bookingIdToDelete === bookingId && !isDeleting
    if (!isStillWaiting) return
    // Users of a keyboard or a screen reader need more time. For them, the browser highlights the focused button.
    if (confirmationButton?.matches(':focus-visible')) {
      hideConfirmationLater(bookingId, confirmationButton)
      return
    }
    bookingIdToDelete = ''
    redrawScreen()
  }, 3000)
}

const askToConfirmDeletion = (bookingId: string): void => {
  if (isDeleting) return
  bookingIdToDelete = bookingId
  redrawScreen()
  const confirmationButton = document.querySelector<HTMLElement>('.part_actions .danger')
  confirmationButton?.focus()
  hideConfirmationLater(bookingId, confirmationButton)
}

const deleteBooking = async (id: string) => {
  isDeleting = true
  const { outcome } = await sendToAppointmentService(deleteWaitingAppointmentRequest, () => ({ id }))
  return outcome
}

const acceptBooking = async (id: string) => {
  const { outcome } = await sendToAppointmentService(acceptWaitingAppointmentRequest, () => ({
    id,
    user: persistent.userName,
  }))
  return outcome
}

type Booking = RowOf<typeof listWaitingAppointmentsRequest>

const acceptButton = ({ id, name }: Booking) =>
  buttonWithStatus(labelWithScreenReaderText(Lang_txt[txt.confirmAppointment], name), () => acceptBooking(id), {
    afterOutcome: reloadAfterOutcome,
  })

const confirmDeletionButton = ({ id, name }: Booking) => {
  const label = labelWithScreenReaderText(Lang_txt[txt.confirmAppointmentDeletion], name)
  return buttonWithStatus(label, () => deleteBooking(id), {
    kind: 'danger',
    afterOutcome: reloadAfterOutcome,
  })
}

const acceptOrDeleteButton = (booking: Booking) => {
  // `keyed` creates a new element for each button, so that the focus doesn't stay on a button that now does something else.
  if (bookingIdToDelete === booking.id) return keyed('delete', confirmDeletionButton(booking))
  return keyed('accept', booking.confirmable ? acceptButton(booking) : nothing)
}

const bookingCard = (booking: Booking) => {
  const { id, name, phone, reason, day, time, highlighted, deletable } = booking
  return card(
    html`
      ${row({ leading: avatar(name), title: name, text: html`<strong>${phone}</strong>` })}
      ${row({ leading: 'calendar', title: html`${day} - ${time}`, text: reason })}
      <div class="part_actions">
        ${deletable ? iconButton('x', `${Lang_txt_G[txtG.remove]} : ${name}`, () => askToConfirmDeletion(id)) : nothing}
        ${acceptOrDeleteButton(booking)}
      </div>`,
    { id: `afichePro_${id}`, class: highlighted ? 'part_entry marked_entry' : 'part_entry' },
  )
}

export const appointmentswaiting = listScreen({
  name: 'appointmentswaiting',
  verb: listWaitingAppointmentsRequest,
  emptyText: () => Lang_txt[txt.noWaitingAppointments],
  renderCard: bookingCard,
  rerenderOnChangeOf: ({ id }) => id === bookingIdToDelete,
})

// ---- Comments ----

const changeComment = async (verb: typeof approveCommentRequest, id: string) => {
  const { outcome } = await sendToAppointmentService(verb, () => ({ id, account: accountIdAtAppointmentService }))
  return outcome
}

const commentCard = ({ id, date, approved, author, words }: RowOf<typeof listCommentsRequest>) => {
  const deleteComment = () => changeComment(deleteCommentRequest, id)
  const approveComment = () => changeComment(approveCommentRequest, id)
  const deleteLabel = labelWithScreenReaderText(Lang_txt_G[txtG.remove], author)
  const approveLabel = labelWithScreenReaderText(Lang_txt[txt.accept], author)
  return card(
    html`
      ${row({ leading: avatar(author), title: author, text: date })}
      <p>${lineBreaksToHtml(words)}</p>
      <div class="part_actions">
        ${buttonWithStatus(deleteLabel, deleteComment, { kind: 'secondary', icon: 'trash', afterOutcome: reloadAfterOutcome })}
        ${approved ? nothing : buttonWithStatus(approveLabel, approveComment, { icon: 'check', afterOutcome: reloadAfterOutcome })}
      </div>`,
    { id: `afichePro_${id}`, class: approved ? 'part_entry' : 'part_entry marked_entry' },
  )
}

export const comments = listScreen({
  name: 'comments',
  verb: listCommentsRequest,
  emptyText: () => Lang_txt[txt.nothingToDisplay],
  isCountedInBadge: ({ approved }) => !approved,
  renderCard: commentCard,
})

// ---- Browsers in which users are signed in ----

export const connecteddevices = listScreen({
  name: 'connecteddevices',
  verb: listSignedInBrowsersRequest,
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

// Exported under the names that the platform's documentation uses.
export { acceptBooking as function_active, askToConfirmDeletion as function_dellaske, deleteBooking as function_dell }
