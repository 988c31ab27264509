// Today's slots. Somebody at the reception looks here fifty times a day, with a phone at their ear: the present hour
// stands in sight, and colours tell free slots from taken ones.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { currentAccess } from '../../core/account'
import { Lang_txt, localized, txt_Days_arry } from '../../core/langjs'
import { Function_Lang_CODEERROR } from '../../core/langjs/codes'
import * as txt from '../../core/langjs/txt'
import { longList } from '../../core/lists/longList'
import { openScreen } from '../../core/navigation'
import { ask } from '../../core/request/ask'
import { refreshRegularly } from '../../core/request/refresh'
import { draw } from '../../core/screen'
import { readScreenParams, setScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { button, emptyState, withLtrNumbers } from '../../core/ui'
import { type DayAgenda, LIST_appointmentlist, noAppointmentsCodes, type Slot } from '../../core/wire/appointments'
import { successCode } from '../../core/wire/responseCodes'
import { appointmentsScreen } from './part'
import { handedAccountId } from './screenParams'
import { clock, nextSlot, serverDay } from './time'

/** What the service has told last, and of which day. */
let told: (DayAgenda & { date: string }) | undefined

/** The home asks for today by a word; any other day stands there ready. */
const [, wanted = 'dateday'] = readScreenParams()
const wantedDay = () => (wanted === 'dateday' ? serverDay() : wanted)

/** Once a day is over, nobody sees its patients any more, even while the next one can't be fetched. */
const day = () => (told?.date === wantedDay() ? told : undefined)

const fetchDay = async (fallback?: () => void) => {
  let date = ''
  const values = () => {
    date = wantedDay()
    return { account: handedAccountId(), day: date, language: persistent.language }
  }
  const answer = await ask(LIST_appointmentlist, values, {
    codes: [
      successCode,
      noAppointmentsCodes.dayOff,
      noAppointmentsCodes.noOpeningHours,
      noAppointmentsCodes.unavailable,
    ],
    fallback,
  })
  const isNew = date !== told?.date
  told = { ...answer, date }
  draw()
  if (isNew) document.querySelector('.day_now')?.scrollIntoView({ block: 'center' })
}

const renew = (fallback = () => {}) => {
  draw()
  void fetchDay(fallback)
}

const function_AutoLoding = async () => {
  await fetchDay()
  // A new day that can't be fetched yet is asked for again soon, but not while the app lies in the background.
  setInterval(() => (day() || document.hidden ? draw() : renew()), 15_000)
  // Nobody is offered a time that somebody has booked meanwhile.
  refreshRegularly(renew)
}

const free = { fr: 'Libre', ar: 'متاح', en: 'Free' }

const slotRow = ({ Ly_list, Lw_list }: DayAgenda, { time, booking }: Slot) => {
  if (!booking) return html`<li class="day_slot free"><b>${time}</b> <bdi>${localized(free)}</bdi></li>`
  const { at, confirmed } = booking
  const { name, phone, reason = '' } = (confirmed ? Ly_list : Lw_list)[at] ?? {}
  return html`
    <li class="day_slot ${confirmed ? 'confirmed' : 'waiting'}">
      <div class="slot_time"><strong>${time}</strong> <small>${withLtrNumbers(reason)}</small></div>
      <div class="slot_patient"><strong>${name}</strong> <em>${phone}</em> <span>${Lang_txt[confirmed ? txt.appointmentConfirmed : txt.awaitingConfirmation]}</span></div>
    </li>`
}

const now = () => html`<li class="day_now" aria-current="time">${clock()}</li>`

/** What has passed stands there when the person scrolls up to it. */
const lastPassed = 5

const period = (of: DayAgenda, heading: string | undefined, slots: Slot[], next?: Slot, passed = 0) =>
  heading === undefined
    ? nothing
    : html`
      <section class="day_period">
        <h2>${heading}</h2>
        <ul>
          ${longList(slots, slot => [slot === next ? now() : nothing, slotRow(of, slot)], {
            flat: true,
            startIndex: Math.max(0, Math.min(passed, slots.length) - lastPassed),
            dependsOn: slot => slot === next && clock(),
          })}
        </ul>
      </section>`

/** Where the administrator changes that there are no appointments. */
const wayOn = (code: string) => {
  if (currentAccess().role !== 'admin') return nothing
  const [part, name, section] =
    code === noAppointmentsCodes.noOpeningHours
      ? (['information', Lang_txt[txt.openingHours], 'Heuresouverture'] as const)
      : (['settings', Lang_txt[txt.appointmentSettings], ''] as const)
  return button(name, () => {
    setScreenParams('RENDEZVOUS', handedAccountId(), section)
    openScreen(`HomeAplication_p5-${part}`, { target: 'content' })
  })
}

const content = (of: DayAgenda) => {
  if (of.code === noAppointmentsCodes.dayOff) return emptyState(Lang_txt[txt.dayOff], 'img/webp/HOLIDAY.png')
  if (of.code !== successCode) return emptyState(Function_Lang_CODEERROR(of.code), undefined, wayOn(of.code))
  const slots = [...of.s_list, ...of.m_list]
  const next = nextSlot(slots)
  const passed = next ? slots.indexOf(next) : slots.length
  return [
    period(of, of.s_period, of.s_list, next, passed),
    period(of, of.m_period, of.m_list, next, passed - of.s_list.length),
    // The last patient is still there.
    next || !slots.length ? nothing : html`<section class="day_period"><ul>${now()}</ul></section>`,
  ]
}

const dateBox = ({ date }: { date: string }) => {
  const [day, weekday] = date.split('@')
  return html`<p class="day_date"><strong>${txt_Days_arry[Number(weekday) + 1]}</strong> <span>${day}</span></p>`
}

export default appointmentsScreen({
  part: 'appointmentlist',
  load: function_AutoLoding,
  count: () => (day()?.code === successCode ? day()?.counttotal : undefined),
  view: () => {
    const shown = day()
    // Another day begins at its own present hour.
    return shown && keyed(shown.date, [dateBox(shown), content(shown)])
  },
})
