// The form for a practice's opening hours.
import { html, nothing } from 'lit-html'
import { daysFromMonday, hoursWarning } from '../../core/formats/openingHours'
import { Lang_txt, localized, weekdayName } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { redrawScreen } from '../../core/screen'
import { card, checkbox, liveText, select } from '../../core/ui'
import type { HoursOrClosed, OpeningHours } from '../../core/wire/practiceProfile'
import { optionsWithStored } from './appointmentsSection'

const labels = {
  fr: { morning: 'Matin', afternoon: 'Après-midi', from: 'De', to: 'À' },
  ar: { morning: 'الصباح', afternoon: 'بعد الزوال', from: 'من', to: 'إلى' },
  en: { morning: 'Morning', afternoon: 'Afternoon', from: 'From', to: 'To' },
}

const selectableTimes = {
  morning: { from: ['8:00', '9:00', '10:00', '11:00'], to: ['12:00', '13:00', '14:00'] },
  afternoon: { from: ['14:00', '15:00', '16:00'], to: ['17:00', '18:00', '19:00', '20:00'] },
}

const defaultHours = { morning: { from: '9:00', to: '12:00' }, afternoon: { from: '14:00', to: '18:00' } }

/** Days without stored hours get the default hours. */
export const fullWeek = (hours: OpeningHours) => Array.from({ length: 7 }, (_, day) => hours[day] ?? defaultHours)

/** The hours that half-days had before the user marked them as closed, by the id of the half-day. */
const previousHours = new Map<string, HoursOrClosed>()

const halfDayView = (week: OpeningHours, day: number, period: 'morning' | 'afternoon') => {
  const id = `val_imput_Heuresouverture_${day}_${period === 'morning' ? 's' : 'm'}`
  const hours = week[day]?.[period]

  const setHours = (newHours: HoursOrClosed) => {
    week[day] = { ...week[day], [period]: newHours }
    redrawScreen()
  }

  const closedCheckbox = checkbox({
    id: `${id}_off`,
    label: Lang_txt[txt.closed],
    checked: !hours,
    onChange: isClosed => {
      if (isClosed) previousHours.set(id, hours)
      setHours(isClosed ? undefined : (previousHours.get(id) ?? defaultHours[period]))
    },
  })

  const openingTimes = (openHours: NonNullable<HoursOrClosed>) => {
    const timeSelect = (edge: 'from' | 'to', idSuffix: string) =>
      select({
        id: `${id}_${idSuffix}`,
        label: localized(labels)[edge],
        value: openHours[edge],
        options: optionsWithStored(openHours[edge], selectableTimes[period][edge]),
        onChange: time => setHours({ ...openHours, [edge]: time }),
      })
    const warning = hoursWarning(openHours)
    // The ids end with the Arabic words for "from" and "to".
    return html`<div class="half_day_times unnamed_fields" id=${id}>${timeSelect('from', 'min')} ${timeSelect('to', 'ila')}</div>
          ${warning && html`<p class="field_error">${liveText(warning)}</p>`}`
  }

  return html`
    <div class="half_day" role="group" aria-label=${localized(labels)[period]}>
      <strong>${localized(labels)[period]}</strong>
      ${closedCheckbox}
      ${hours ? openingTimes(hours) : nothing}
    </div>`
}

/** Writes what the user selects into `week`. */
export const openingHoursForm = (week: OpeningHours) =>
  daysFromMonday.map(day =>
    card([html`<h2>${weekdayName(day)}</h2>`, halfDayView(week, day, 'morning'), halfDayView(week, day, 'afternoon')]),
  )
