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
  type accountAndLanguage,
  approveCommentRequest,
  deleteCommentRequest,
  deleteWaitingAppointmentRequest,
  listCommentsRequest,
  listSignedInBrowsersRequest,
  listWaitingAppointmentsRequest,
} from '../../core/wire/appointments'
import { type Codec, type Fields, outcomes } from '../../core/wire/codec'
import type { ResponseOf, Verb } from '../../core/wire/verb'
import {
  type AppointmentsScreen,
  appointmentsHeader,
  defineAppointmentsScreen,
  fetchFromAppointmentService,
  saveChange,
  serviceAccountId,
} from './appointmentsSection'

interface ListScreenOptions<Row> {
  name: AppointmentsScreen
  listRequest: Verb<typeof accountAndLanguage, Fields, { content: Codec<Row[]> }>
  emptyText: () => string
  /** By default, the badge in the header counts all rows. */
  isCountedInBadge?: (row: Row) => boolean
  renderCard: (row: Row) => TemplateResult
}

const listScreen = <Row>({
  name,
  listRequest,
  emptyText,
  isCountedInBadge = () => true,
  renderCard,
}: ListScreenOptions<Row>) => {
  let rows: Row[] | undefined

  const rowCards = () => {
    if (!rows) return loadingMessage()
    return rows.length ? cardList(rows, renderCard) : emptyState(emptyText())
  }

  return defineAppointmentsScreen({
    load: async () => {
      rows = (await fetchFromAppointmentService(listRequest)).content
    },
    view: () => [appointmentsHeader(name, rows?.length ? rows.filter(isCountedInBadge).length : undefined), rowCards()],
  })
}

/** A button that accepts or deletes an entry of a list. Then the screen reloads with the current list. */
const changeAndReloadButton = (label: string, entryName: string, change: Action, options?: ButtonOptions) =>
  buttonWithStatus(labelWithScreenReaderText(label, entryName), change, {
    ...options,
    afterOutcome: { [outcomes.done]: reloadScreen, [outcomes.refused]: reloadScreen },
  })

// ---- Bookings: the practice accepts them with one tap, or deletes them with two ----

const acceptBooking = (id: string) =>
  saveChange(acceptWaitingAppointmentRequest, () => ({ id, user: persistent.userName }))

/** Bookings with a timer have a button that confirms the deletion, in place of the one that accepts the booking. */
const confirmationTimers = new Map<string, ReturnType<typeof setTimeout>>()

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

type Booking = ResponseOf<typeof listWaitingAppointmentsRequest>['content'][number]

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

export const waitingAppointments = listScreen({
  name: 'appointmentswaiting',
  listRequest: listWaitingAppointmentsRequest,
  emptyText: () => Lang_txt[txt.noWaitingAppointments],
  renderCard: bookingCard,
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

// Exported under the names that the platform's documentation uses.
export { acceptBooking as function_active, askToConfirmDeletion as function_dellaske, deleteBooking as function_dell }
