// A screen that lists data of the appointment service, and keeps the list up to date.
import type { TemplateResult } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { lazyCardList } from '../../core/lists/longList'
import { refreshOnResume } from '../../core/request/refresh'
import { redrawScreen } from '../../core/screen'
import { emptyState, isSaving } from '../../core/ui'
import type { accountAndLanguage } from '../../core/wire/appointments'
import type { Codec, Fields } from '../../core/wire/codec'
import { nothingFoundCode } from '../../core/wire/responseCodes'
import type { Verb } from '../../core/wire/verb'
import { fetchFromAppointmentService } from './appointmentService'
import { type AppointmentsScreen, defineAppointmentsScreen } from './sectionScreen'

interface ListScreen<Row> {
  name: AppointmentsScreen
  listRequest: Verb<typeof accountAndLanguage, Fields, { content: Codec<Row[]> }>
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

export const listScreen = <Row extends { id: string }>(options: ListScreen<Row>) => {
  const { name, listRequest, isCountedInBadge = () => true } = options
  let rows: Row[] | undefined

  const showRows = ({ code, content }: { code: string; content: Row[] }) => {
    rows = code === nothingFoundCode ? [] : content
    redrawScreen()
  }

  const refreshRows = async (onFailure: () => void) => {
    const response = await fetchFromAppointmentService(listRequest, onFailure)
    // Don't replace the cards while a change is being saved. The screen reloads afterwards.
    if (!isSaving()) showRows(response)
  }

  return defineAppointmentsScreen({
    name,
    load: async () => {
      showRows(await fetchFromAppointmentService(listRequest))
      refreshOnResume(refreshRows)
    },
    getBadgeNumber: () => (rows?.length ? rows.filter(isCountedInBadge).length : undefined),
    view: () => rows && cardList(rows, options),
  })
}
