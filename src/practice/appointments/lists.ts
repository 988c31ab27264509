// Three lists of the appointment service: appointments that patients have requested, their comments, and the browsers
// in which users are signed in.
import { html, nothing, type TemplateResult } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { lazyCardList } from '../../core/lists/longList'
import { reloadScreen } from '../../core/navigation'
import { reloadWithMessage } from '../../core/reloadWithMessage'
import { isSaving, refreshOnResume } from '../../core/request/refresh'
import { redrawScreen } from '../../core/screen'
import { persistent } from '../../core/storage/stores'
import {
  avatar,
  buttonWithStatus,
  card,
  emptyState,
  iconButton,
  labelWithScreenReaderText,
  lineBreaksToHtml,
  type Outcome,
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
import { type Codec, type Decoded, type Fields, outcomes } from '../../core/wire/codec'
import { nothingFoundCode } from '../../core/wire/responseCodes'
import type { Verb } from '../../core/wire/verb'
import { accountIdAtAppointmentService } from './screenParams'
import {
  type AppointmentsScreen,
  defineAppointmentsScreen,
  fetchFromAppointmentService,
  sendToAppointmentService,
} from './sectionScreen'

interface ListScreen<Row> {
  name: AppointmentsScreen
  verb: Verb<typeof accountAndLanguage, Fields, { infodata: Codec<Row[]> }>
  emptyText: () => string
  /** By default, the badge in the header counts all rows. */
  isCountedInBadge?: (row: Row) => boolean
  renderCard: (row: Row) => TemplateResult
  /** As in `lazyCardList`. */
  rerenderOnChangeOf?: (row: Row) => unknown
}

const cardList = <Row extends { id: string }>(
  rows: Row[],
  { emptyText, renderCard, rerenderOnChangeOf }: ListScreen<Row>,
) => {
  if (rows.length === 0) return emptyState(emptyText())
  // `keyed` never reuses a card for another row. Otherwise, a button that the user has just pressed could belong to
  // another patient after a refresh.
  return lazyCardList(rows, row => keyed(row.id, renderCard(row)), { rerenderOnChangeOf })
}

const listScreen = <Row extends { id: string }>(options: ListScreen<Row>) => {
  const { name, verb, isCountedInBadge = () => true } = options
  let rows: Row[] | undefined

  const showRows = ({ code, infodata }: { code: string; infodata: Row[] }) => {
    rows = code === nothingFoundCode ? [] : infodata
    redrawScreen()
  }

  const refreshRows = async (onFailure: () => void) => {
    const response = await fetchFromAppointmentService(verb, onFailure)
    // Don't replace the cards while a change is being saved. The screen reloads afterwards.
    if (!isSaving()) showRows(response)
  }

  return defineAppointmentsScreen({
    name,
    load: async () => {
      showRows(await fetchFromAppointmentService(verb))
      refreshOnResume(refreshRows)
    },
    getBadgeNumber: () => (rows?.length ? rows.filter(isCountedInBadge).length : undefined),
    view: () => rows && cardList(rows, options),
  })
}

type RowOf<V extends { plainFields: { infodata: Codec<unknown[]> } }> = Decoded<V['plainFields']['infodata']>[number]

/** After each change, the screen reloads and shows the current data. */
const reloadAfterOutcome: Partial<Record<Outcome, () => void>> = {
  [outcomes.done]: reloadScreen,
  [outcomes.refused]: reloadWithMessage,
}

// ---- Requested appointments ----

/** The id of the request whose deletion the user has to confirm with a second tap. */
let requestIdToDelete = ''
/** True from the second tap until the screen reloads. */
let isDeleting = false

/** After three seconds, hides the button that confirms a deletion, unless the user has tapped it. */
const hideConfirmationLater = (requestId: string, confirmationButton: HTMLElement | null) => {
  setTimeout(() => {
    const isStillWaiting = requestIdToDelete === requestId && !isDeleting
    if (!isStillWaiting) return
    // Users of a keyboard or a screen reader need more time. For them, the browser highlights the focused button.
    if (confirmationButton?.matches(':focus-visible')) {
      hideConfirmationLater(requestId, confirmationButton)
      return
    }
    requestIdToDelete = ''
    redrawScreen()
  }, 3000)
}

const askToConfirmDeletion = (requestId: string): void => {
  if (isDeleting) return
  requestIdToDelete = requestId
  redrawScreen()
  const confirmationButton = document.querySelector<HTMLElement>('.part_actions .danger')
  confirmationButton?.focus()
  hideConfirmationLater(requestId, confirmationButton)
}

const deleteAppointmentRequest = async (id: string) => {
  isDeleting = true
  const { outcome } = await sendToAppointmentService(deleteWaitingAppointmentRequest, () => ({ id }))
  return outcome
}

const acceptAppointmentRequest = async (id: string) => {
  const { outcome } = await sendToAppointmentService(acceptWaitingAppointmentRequest, () => ({
    id,
    user: persistent.userName,
  }))
  return outcome
}

type BookingRequest = RowOf<typeof listWaitingAppointmentsRequest>

const acceptButton = ({ id, name }: BookingRequest) =>
  buttonWithStatus(
    labelWithScreenReaderText(Lang_txt[txt.confirmAppointment], name),
    () => acceptAppointmentRequest(id),
    { afterOutcome: reloadAfterOutcome },
  )

const confirmDeletionButton = ({ id, name }: BookingRequest) => {
  const label = labelWithScreenReaderText(Lang_txt[txt.confirmAppointmentDeletion], name)
  return buttonWithStatus(label, () => deleteAppointmentRequest(id), {
    kind: 'danger',
    afterOutcome: reloadAfterOutcome,
  })
}

const acceptOrDeleteButton = (request: BookingRequest) => {
  // `keyed` creates a new element for each button, so that the focus doesn't stay on a button that now does something else.
  if (requestIdToDelete === request.id) return keyed('delete', confirmDeletionButton(request))
  return keyed('accept', request.confirmable ? acceptButton(request) : nothing)
}

const bookingRequestCard = (request: BookingRequest) => {
  const { id, name, phone, reason, day, time, highlighted, deletable } = request
  return card(
    html`
      ${row({ leading: avatar(name), title: name, text: html`<strong>${phone}</strong>` })}
      ${row({ leading: 'calendar', title: html`${day} - ${time}`, text: reason })}
      <div class="part_actions">
        ${deletable ? iconButton('x', `${Lang_txt_G[txtG.remove]} : ${name}`, () => askToConfirmDeletion(id)) : nothing}
        ${acceptOrDeleteButton(request)}
      </div>`,
    { id: `afichePro_${id}`, class: highlighted ? 'part_entry marked_entry' : 'part_entry' },
  )
}

export const appointmentswaiting = listScreen({
  name: 'appointmentswaiting',
  verb: listWaitingAppointmentsRequest,
  emptyText: () => Lang_txt[txt.noWaitingAppointments],
  renderCard: bookingRequestCard,
  rerenderOnChangeOf: ({ id }) => id === requestIdToDelete,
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
export {
  acceptAppointmentRequest as function_active,
  askToConfirmDeletion as function_dellaske,
  deleteAppointmentRequest as function_dell,
}
