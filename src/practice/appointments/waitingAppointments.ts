// Lists the bookings that the practice hasn't accepted yet, with buttons for accepting and deleting them.
import { html, nothing } from 'lit-html'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { redrawScreen } from '../../core/screen'
import { persistent } from '../../core/storage/stores'
import { avatar, card, iconButton, row } from '../../core/ui'
import {
  acceptWaitingAppointmentRequest,
  deleteWaitingAppointmentRequest,
  listWaitingAppointmentsRequest,
} from '../../core/wire/appointments'
import type { ResponseOf } from '../../core/wire/verb'
import { changeAndReloadButton, listScreen, saveChange } from './appointmentsSection'

// ---- Accepting a booking, or deleting it with two taps ----

/** The bookings with a button that confirms the deletion, in place of the one that accepts the booking. */
const idsToDelete = new Set<string>()
const confirmedDeletions = new Set<string>()

const askToConfirmDeletion = (id: string): void => {
  idsToDelete.add(id)
  redrawScreen()
  // Screen readers then read the new button.
  document.getElementById(`dell_${id}`)?.focus()
  setTimeout(() => {
    // Otherwise, the user could accept the booking while it is being deleted.
    if (!confirmedDeletions.has(id)) idsToDelete.delete(id)
    redrawScreen()
  }, 3000)
}

const deleteBooking = (id: string) => {
  confirmedDeletions.add(id)
  return saveChange(deleteWaitingAppointmentRequest, () => ({ id }))
}

const acceptBooking = (id: string) =>
  saveChange(acceptWaitingAppointmentRequest, () => ({ id, user: persistent.userName }))

type Booking = ResponseOf<typeof listWaitingAppointmentsRequest>['content'][number]

/** Only hides the button that isn't needed, because it may still be busy. */
const acceptAndDeleteButtons = ({ id, name, confirmable }: Booking) => {
  const mustConfirmDeletion = idsToDelete.has(id)
  const acceptButton = changeAndReloadButton(Lang_txt[txt.confirmAppointment], name, () => acceptBooking(id), {
    hidden: mustConfirmDeletion,
  })
  const deleteButton = changeAndReloadButton(Lang_txt[txt.confirmAppointmentDeletion], name, () => deleteBooking(id), {
    id: `dell_${id}`,
    kind: 'danger',
    hidden: !mustConfirmDeletion,
  })
  return [confirmable ? acceptButton : nothing, deleteButton]
}

const bookingCard = (booking: Booking) => {
  const { id, name, phone, reason, day, time, highlighted, deletable } = booking
  return card(
    html`
      ${row({ leading: avatar(), title: name, text: html`<strong>${phone}</strong>` })}
      ${row({ leading: 'calendar', title: html`${day} - ${time}`, text: reason })}
      <div class="part_actions">
        ${deletable ? iconButton('x', `${Lang_txt_G[txtG.remove]} : ${name}`, () => askToConfirmDeletion(id)) : nothing}
        ${acceptAndDeleteButtons(booking)}
      </div>`,
    { id: `afichePro_${id}`, class: highlighted ? 'part_entry marked_entry' : 'part_entry' },
  )
}

export default listScreen({
  name: 'appointmentswaiting',
  listRequest: listWaitingAppointmentsRequest,
  emptyText: () => Lang_txt[txt.noWaitingAppointments],
  renderCard: bookingCard,
})

// Exported under the names that the platform's documentation uses.
export { acceptBooking as function_active, askToConfirmDeletion as function_dellaske, deleteBooking as function_dell }
