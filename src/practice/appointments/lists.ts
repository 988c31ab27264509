// Three lists of the appointment service: appointments that patients have requested, their comments, and the browsers
// in which users are signed in.
import { html, nothing, type TemplateResult } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { longList } from '../../core/lists/longList'
import { reloadScreen } from '../../core/navigation'
import { reloadWithMessage } from '../../core/reloadWithMessage'
import { refreshOnResume } from '../../core/request/refresh'
import { draw } from '../../core/screen'
import { persistent } from '../../core/storage/stores'
import {
  avatar,
  card,
  emptyState,
  iconButton,
  labelWithContext,
  type Outcome,
  outcomeButton,
  row,
  withLineBreaks,
} from '../../core/ui'
import {
  type accountAndLanguage,
  LIST_appointmentswaiting,
  LIST_appointmentswaiting_active,
  LIST_appointmentswaiting_dell,
  LIST_comments,
  LIST_comments_active,
  LIST_comments_dell,
  LIST_connecteddevices,
} from '../../core/wire/appointments'
import { type Codec, type Decoded, type Fields, outcomes } from '../../core/wire/codec'
import { nothingFoundCode } from '../../core/wire/responseCodes'
import type { Verb } from '../../core/wire/verb'
import { appointmentAccountId } from './screenParams'
import { type AppointmentsScreen, appointmentsScreen, changeAppointments, fetchAppointments } from './sectionScreen'

interface ListScreen<Row> {
  name: AppointmentsScreen
  verb: Verb<typeof accountAndLanguage, Fields, { infodata: Codec<Row[]> }>
  emptyText: () => string
  /** Whether the row is included in the number in the title. By default, all rows are included. */
  isCounted?: (row: Row) => boolean
  renderCard: (row: Row) => TemplateResult
  /**
   * Returns a value that isn't part of the row, but changes how its card looks, such as whether the user has to confirm a
   * deletion. The card is rendered again when this value changes.
   */
  dependsOn?: (row: Row) => unknown
}

/** Builds a screen that shows the rows of a response as cards, with their number in the title. */
const listScreen = <Row extends { id: string }>({
  name,
  verb,
  emptyText,
  isCounted = () => true,
  renderCard,
  dependsOn,
}: ListScreen<Row>) => {
  let rows: Row[] | undefined

  /** Requests and shows the rows. Only a refresh passes a `fallback`, which is called if there is no response. */
  const fetchRows = async (fallback?: () => void) => {
    const { code, infodata } = await fetchAppointments(verb, fallback)
    const isRefresh = fallback !== undefined
    const isSaving = document.querySelector('[aria-busy="true"]') !== null
    // New rows could replace the button that is about to show the outcome. After saving, the screen reloads anyway.
    if (isRefresh && isSaving) return
    rows = code === nothingFoundCode ? [] : infodata
    draw()
  }

  /** `keyed` gives each row elements of its own. Otherwise, a refresh could move a pressed button to another patient. */
  const keyedCard = (row: Row) => keyed(row.id, renderCard(row))

  return appointmentsScreen({
    name,
    load: async () => {
      await fetchRows()
      refreshOnResume(fetchRows)
    },
    count: () => (rows?.length ? rows.filter(isCounted).length : undefined),
    view: () => {
      if (!rows) return undefined
      return rows.length ? longList(rows, keyedCard, { dependsOn }) : emptyState(emptyText())
    },
  })
}

type RowOf<V extends { plainFields: { infodata: Codec<unknown[]> } }> = Decoded<V['plainFields']['infodata']>[number]

/** After each change, the screen reloads and shows the current data. */
const afterOutcome: Partial<Record<Outcome, () => void>> = {
  [outcomes.done]: reloadScreen,
  [outcomes.refused]: reloadWithMessage,
}

// ---- Requested appointments ----

/** How long the user can confirm the deletion of a request. */
const confirmationTimeMs = 3000

/** The id of the request whose deletion the user has to confirm with a second tap. */
let requestToDelete = ''
let isDeleting = false

/** Called when the user wants to delete a request. For three seconds, shows a button that confirms the deletion. */
const function_dellaske = (requestId: string) => {
  if (isDeleting) return
  requestToDelete = requestId
  draw()
  const confirmationButton = document.querySelector<HTMLElement>('.part_actions .danger')
  confirmationButton?.focus()
  const cancelDeletion = () => {
    const isStillWaiting = requestToDelete === requestId && !isDeleting
    if (!isStillWaiting) return
    // The focus is only visible for users of a keyboard or a screen reader, who need more time.
    if (confirmationButton?.matches(':focus-visible')) return setTimeout(cancelDeletion, confirmationTimeMs)
    requestToDelete = ''
    draw()
  }
  setTimeout(cancelDeletion, confirmationTimeMs)
}

/** Deletes a requested appointment, and returns the outcome. */
const function_dell = async (id: string) => {
  isDeleting = true
  const { outcome } = await changeAppointments(LIST_appointmentswaiting_dell, () => ({ id }))
  return outcome
}

/** Accepts a requested appointment in the user's name, and returns the outcome. */
const function_active = async (id: string) => {
  const { outcome } = await changeAppointments(LIST_appointmentswaiting_active, () => ({
    id,
    user: persistent.userName,
  }))
  return outcome
}

type BookingRequest = RowOf<typeof LIST_appointmentswaiting>

const acceptButton = ({ id, name }: BookingRequest) =>
  outcomeButton(labelWithContext(Lang_txt[txt.confirmAppointment], name), () => function_active(id), { afterOutcome })

const confirmDeletionButton = ({ id, name }: BookingRequest) => {
  const label = labelWithContext(Lang_txt[txt.confirmAppointmentDeletion], name)
  return outcomeButton(label, () => function_dell(id), { kind: 'danger', afterOutcome })
}

/** The card of a requested appointment, with the buttons to accept it and to delete it. */
const bookingRequestCard = (request: BookingRequest) => {
  const { id, name, phone, reason, day, time, highlighted, confirmable, deletable } = request
  const isConfirmingDeletion = requestToDelete === id
  const acceptButtonIfPossible = () => (confirmable ? acceptButton(request) : nothing)
  return card(
    html`
      ${row({ leading: avatar(name), title: name, text: html`<strong>${phone}</strong>` })}
      ${row({ leading: 'calendar', title: html`${day} - ${time}`, text: reason })}
      <div class="part_actions">
        ${deletable ? iconButton('x', `${Lang_txt_G[txtG.remove]} : ${name}`, () => function_dellaske(id)) : nothing}
        ${
          // `keyed` creates a new element, so that the focus doesn't move from one button to the other.
          keyed(isConfirmingDeletion, isConfirmingDeletion ? confirmDeletionButton(request) : acceptButtonIfPossible())
        }
      </div>`,
    { id: `afichePro_${id}`, class: highlighted ? 'part_entry marked_entry' : 'part_entry' },
  )
}

export const appointmentswaiting = listScreen({
  name: 'appointmentswaiting',
  verb: LIST_appointmentswaiting,
  emptyText: () => Lang_txt[txt.noWaitingAppointments],
  renderCard: bookingRequestCard,
  dependsOn: ({ id }) => id === requestToDelete,
})

// ---- Comments ----

/** Sends the request that approves or deletes a comment, and returns the outcome. */
const changeComment = async (verb: typeof LIST_comments_active, id: string) => {
  const { outcome } = await changeAppointments(verb, () => ({ id, account: appointmentAccountId() }))
  return outcome
}

/** The card of a patient's comment, with a button that deletes the comment, and one that approves it if necessary. */
const commentCard = ({ id, date, approved, author, words }: RowOf<typeof LIST_comments>) => {
  const deleteComment = () => changeComment(LIST_comments_dell, id)
  const approveComment = () => changeComment(LIST_comments_active, id)
  const deleteLabel = labelWithContext(Lang_txt_G[txtG.remove], author)
  const approveLabel = labelWithContext(Lang_txt[txt.accept], author)
  return card(
    html`
      ${row({ leading: avatar(author), title: author, text: date })}
      <p>${withLineBreaks(words)}</p>
      <div class="part_actions">
        ${outcomeButton(deleteLabel, deleteComment, { kind: 'secondary', icon: 'trash', afterOutcome })}
        ${approved ? nothing : outcomeButton(approveLabel, approveComment, { icon: 'check', afterOutcome })}
      </div>`,
    { id: `afichePro_${id}`, class: approved ? 'part_entry' : 'part_entry marked_entry' },
  )
}

export const comments = listScreen({
  name: 'comments',
  verb: LIST_comments,
  emptyText: () => Lang_txt[txt.nothingToDisplay],
  isCounted: ({ approved }) => !approved,
  renderCard: commentCard,
})

// ---- Browsers in which users are signed in ----

export const connecteddevices = listScreen({
  name: 'connecteddevices',
  verb: LIST_connecteddevices,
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
