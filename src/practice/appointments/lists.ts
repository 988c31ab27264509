// Three lists of the appointment service: who asks for an appointment, what patients say, and which browsers are in.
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
import { type AppointmentsPart, appointmentsScreen, changeAppointments, fetchAppointments } from './part'
import { handedAccountId } from './screenParams'

interface List<Row> {
  part: AppointmentsPart
  verb: Verb<typeof accountAndLanguage, Fields, { infodata: Codec<Row[]> }>
  /** What an empty list says. */
  empty: () => string
  /** Which rows the count is about; all of them unless stated. */
  counts?: (row: Row) => boolean
  entry: (row: Row) => TemplateResult
  /** What an entry shows besides its row. */
  shows?: (row: Row) => unknown
}

const listScreen = <Row extends { id: string }>({
  part,
  verb,
  empty,
  counts = () => true,
  entry,
  shows,
}: List<Row>) => {
  let rows: Row[] | undefined
  /** What somebody began for one patient never ends up beside another when the list is renewed. */
  const ownCard = (of: Row) => keyed(of.id, entry(of))
  const fetchRows = async (fallback?: () => void) => {
    const { code, infodata } = await fetchAppointments(verb, fallback)
    // A change that has begun meanwhile brings the new itself, and its button stays where it shows that.
    if (fallback && document.querySelector('[aria-busy="true"]')) return
    rows = code === nothingFoundCode ? [] : infodata
    draw()
  }
  return appointmentsScreen({
    part,
    load: async () => {
      await fetchRows()
      refreshOnResume(fetchRows)
    },
    count: () => (rows?.length ? rows.filter(counts).length : undefined),
    view: () => rows && (rows.length ? longList(rows, ownCard, { dependsOn: shows }) : emptyState(empty())),
  })
}

type RowOf<V extends { plain: { infodata: Codec<unknown[]> } }> = Decoded<V['plain']['infodata']>[number]

/** The screen shows what the service holds, whatever came of a change. */
const next: Partial<Record<Outcome, () => void>> = {
  [outcomes.done]: reloadScreen,
  [outcomes.refused]: reloadWithMessage,
}

// ---- Who asks for an appointment ----

/** The request whose deletion waits for a second tap. */
let doomed = ''
let deleting = false

const function_dellaske = (id: string) => {
  if (deleting) return
  doomed = id
  draw()
  const question = document.querySelector<HTMLElement>('.part_actions .danger')
  question?.focus()
  const takeBack = () => {
    if (doomed !== id || deleting) return
    // Who goes by the keys or by ear needs longer.
    if (question?.matches(':focus-visible')) return setTimeout(takeBack, 3000)
    doomed = ''
    draw()
  }
  setTimeout(takeBack, 3000)
}

const function_dell = async (id: string) => {
  deleting = true
  return (await changeAppointments(LIST_appointmentswaiting_dell, () => ({ id }))).outcome
}

const function_active = async (id: string) =>
  (
    await changeAppointments(LIST_appointmentswaiting_active, () => ({
      id,
      user: persistent.userName,
    }))
  ).outcome

const request = (of: RowOf<typeof LIST_appointmentswaiting>) => {
  const { id, name, phone, reason, day, time } = of
  const confirm = () =>
    of.confirmable
      ? outcomeButton(labelWithContext(Lang_txt[txt.confirmAppointment], name), () => function_active(id), {
          afterOutcome: next,
        })
      : nothing
  const remove = () =>
    outcomeButton(labelWithContext(Lang_txt[txt.confirmAppointmentDeletion], name), () => function_dell(id), {
      kind: 'danger',
      afterOutcome: next,
    })
  return card(
    html`
      ${row({ leading: avatar(name), title: name, text: html`<strong>${phone}</strong>` })}
      ${row({ leading: 'calendar', title: html`${day} - ${time}`, text: reason })}
      <div class="part_actions">
        ${of.deletable ? iconButton('x', `${Lang_txt_G[txtG.remove]} : ${name}`, () => function_dellaske(id)) : nothing}
        ${
          // Two buttons: the focus on one never ends up on the other.
          keyed(doomed === id, doomed === id ? remove() : confirm())
        }
      </div>`,
    { id: `afichePro_${id}`, class: of.highlighted ? 'part_entry marked_entry' : 'part_entry' },
  )
}

export const appointmentswaiting = listScreen({
  part: 'appointmentswaiting',
  verb: LIST_appointmentswaiting,
  empty: () => Lang_txt[txt.noWaitingAppointments],
  entry: request,
  shows: ({ id }) => id === doomed,
})

// ---- What patients say ----

const act = (verb: typeof LIST_comments_active, id: string) => async () =>
  (await changeAppointments(verb, () => ({ id, account: handedAccountId() }))).outcome

const comment = ({ id, date, approved, author, words }: RowOf<typeof LIST_comments>) =>
  card(
    html`
      ${row({ leading: avatar(author), title: author, text: date })}
      <p>${withLineBreaks(words)}</p>
      <div class="part_actions">
        ${outcomeButton(labelWithContext(Lang_txt_G[txtG.remove], author), act(LIST_comments_dell, id), { kind: 'secondary', icon: 'trash', afterOutcome: next })}
        ${approved ? nothing : outcomeButton(labelWithContext(Lang_txt[txt.accept], author), act(LIST_comments_active, id), { icon: 'check', afterOutcome: next })}
      </div>`,
    { id: `afichePro_${id}`, class: approved ? 'part_entry' : 'part_entry marked_entry' },
  )

export const comments = listScreen({
  part: 'comments',
  verb: LIST_comments,
  empty: () => Lang_txt[txt.nothingToDisplay],
  counts: ({ approved }) => !approved,
  entry: comment,
})

// ---- Which browsers are in ----

export const connecteddevices = listScreen({
  part: 'connecteddevices',
  verb: LIST_connecteddevices,
  empty: () => Lang_txt[txt.noConnectedDevices],
  entry: ({ id, date, user, ip }) =>
    card(
      row({
        leading: 'img/webp/admin-settings-male-80x80.png',
        title: user,
        text: html`${date}<br>IP : ${ip}`,
      }),
      { id: `afichePro_${id}` },
    ),
})
