// Three lists of the appointment service: the bookings that the practice hasn't accepted yet, patients' comments, and the browsers
// in which users are signed in.
import { html, nothing, type TemplateResult } from 'lit-html'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { cardList } from '../../core/lists/cardList'
import { reloadScreen } from '../../core/navigation'
import { redrawScreen } from '../../core/screen'
import { persistent } from '../../core/storage/stores'
import {
  type Action,
  avatar,
  type ButtonOptions,
  buttonWithStatus,
  card,
  emptyState,
  iconButton,
  labelWithScreenReaderText,
  lineBreaksToHtml,
  loadingMessage,
  oneAtATime,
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
import { outcomes } from '../../core/wire/codec'
import type { ResponseOf } from '../../core/wire/verb'
import {
  appointmentsHeader,
  defineAppointmentsScreen,
  fetchFromAppointmentService,
  saveChange,
  serviceAccountId,
} from './appointmentsSection'

/** `entries` is undefined until the list is loaded. */
const entryList = <Entry>(
  entries: Entry[] | undefined,
  entryCard: (entry: Entry) => TemplateResult,
  emptyText: string,
) => {
  if (!entries) return loadingMessage()
  return entries.length ? cardList(entries, entryCard) : emptyState(emptyText)
}

/** A button that accepts or deletes an entry of a list. Then the screen reloads with the current list. */
const changeAndReloadButton = (label: string, entryName: string, change: Action, options?: ButtonOptions) =>
  buttonWithStatus(labelWithScreenReaderText(label, entryName), change, {
    ...options,
    afterOutcome: { [outcomes.done]: reloadScreen, [outcomes.refused]: reloadScreen },
  })

// ---- Bookings: the practice accepts them with one tap, or deletes them with two ----

type Booking = ResponseOf<typeof listWaitingAppointmentsRequest>['content'][number]

/** Bookings with a timer have a button that confirms the deletion, in place of the one that accepts the booking. */
const confirmationTimers = new Map<string, ReturnType<typeof setTimeout>>()

const bookingCard = ({ id, name, phone, reason, day, time, highlighted, confirmable, deletable }: Booking) => {
  const mustConfirmDeletion = confirmationTimers.has(id)
  // Only hide the button that isn't needed, because it may still be busy.
  const acceptButton = changeAndReloadButton(Lang_txt[txt.confirmAppointment], name, () => acceptBooking(id), {
    hidden: mustConfirmDeletion,
  })
  const deleteButton = changeAndReloadButton(Lang_txt[txt.confirmAppointmentDeletion], name, () => deleteBooking(id), {
    id: `dell_${id}`,
    kind: 'danger',
    hidden: !mustConfirmDeletion,
  })
  return card(
    html`
      ${row({ leading: avatar(), title: name, text: html`<strong>${phone}</strong>` })}
      ${row({ leading: 'calendar', title: html`${day} - ${time}`, text: reason })}
      <div class="part_actions">
        ${deletable ? iconButton('x', `${Lang_txt_G[txtG.remove]} : ${name}`, () => askToConfirmDeletion(id)) : nothing}
        ${confirmable ? acceptButton : nothing}
        ${deleteButton}
      </div>`,
    { id: `afichePro_${id}`, class: highlighted ? 'part_entry marked_entry' : 'part_entry' },
  )
}

const acceptBooking = (id: string) =>
  saveChange(acceptWaitingAppointmentRequest, () => ({ id, user: persistent.userName }))

const askToConfirmDeletion = (id: string): void => {
  if (confirmationTimers.has(id)) return
  const endConfirmation = () => {
    confirmationTimers.delete(id)
    redrawScreen()
  }
  confirmationTimers.set(id, setTimeout(endConfirmation, 3000))
  redrawScreen()
  // Screen readers then read the new button.
  document.getElementById(`dell_${id}`)?.focus()
}

const deleteBooking = (id: string) => {
  // Otherwise, the user could accept the booking while it is being deleted.
  clearTimeout(confirmationTimers.get(id))
  return saveChange(deleteWaitingAppointmentRequest, () => ({ id }))
}

let bookings: Booking[] | undefined

export const waitingAppointments = defineAppointmentsScreen({
  load: async () => {
    bookings = (await fetchFromAppointmentService(listWaitingAppointmentsRequest)).content
  },
  view: () => [
    appointmentsHeader('appointmentswaiting', bookings?.length),
    entryList(bookings, bookingCard, Lang_txt[txt.noWaitingAppointments]),
  ],
})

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

let comments: Comment[] | undefined

export const patientComments = defineAppointmentsScreen({
  load: async () => {
    comments = (await fetchFromAppointmentService(listCommentsRequest)).content
  },
  view: () => [
    appointmentsHeader('comments', comments?.filter(({ approved }) => !approved).length),
    entryList(comments, commentCard, Lang_txt[txt.noWaitingAppointments]),
  ],
})

// ---- Browsers in which users are signed in ----

type Browser = ResponseOf<typeof listSignedInBrowsersRequest>['content'][number]

const browserCard = ({ id, date, user, ip }: Browser) =>
  card(row({ leading: 'img/webp/admin-settings-male-80x80.png', title: user, text: html`${date}<br>IP : ${ip}` }), {
    id: `afichePro_${id}`,
  })

let browsers: Browser[] | undefined

export const signedInBrowsers = defineAppointmentsScreen({
  load: async () => {
    browsers = (await fetchFromAppointmentService(listSignedInBrowsersRequest)).content
  },
  view: () => [
    appointmentsHeader('connecteddevices', browsers?.length),
    entryList(browsers, browserCard, Lang_txt[txt.noConnectedDevices]),
  ],
})

// Exported under the names that the platform's documentation uses.
export { acceptBooking as function_active, askToConfirmDeletion as function_dellaske, deleteBooking as function_dell }
