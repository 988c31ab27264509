// The part of a practice's profile in which it edits its opening hours.
import { html, nothing } from 'lit-html'
import { daysFromMonday, Lang_txt, localized, weekdayName } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { redrawScreen } from '../../core/screen'
import { card, checkbox, select } from '../../core/ui'
import type { HoursOrClosed, OpeningHours } from '../../core/wire/practiceProfile'

type Period = 'morning' | 'afternoon'

/** For days without stored hours, and for half-days that the user opens. */
export const usualHours = { morning: { from: '9:00', to: '12:00' }, afternoon: { from: '14:00', to: '18:00' } }

const selectableTimes = {
  morning: { from: ['8:00', '9:00', '10:00', '11:00'], to: ['12:00', '13:00', '14:00'] },
  afternoon: { from: ['14:00', '15:00', '16:00'], to: ['17:00', '18:00', '19:00', '20:00'] },
}

const hoursLabels = {
  fr: { morning: 'Matin', afternoon: 'Après-midi', from: 'De', to: 'À' },
  ar: { morning: 'الصباح', afternoon: 'بعد الزوال', from: 'من', to: 'إلى' },
  en: { morning: 'Morning', afternoon: 'Afternoon', from: 'From', to: 'To' },
}

/** A select can only display its options, so the stored value is added if it isn't one of them. */
export const optionsWithStored = (storedValue: string, values: readonly string[]) =>
  (values.includes(storedValue) ? values : [storedValue, ...values]).map(value => ({ value, label: value || '—' }))

/** The hours of half-days that the user has closed, by the id of their fields. They return if the user opens the half-day again. */
const hoursBeforeClosing: Record<string, HoursOrClosed> = {}

const halfDayFields = (week: OpeningHours, day: number, period: Period) => {
  const id = `val_imput_Heuresouverture_${day}_${period === 'morning' ? 's' : 'm'}`
  const labels = localized(hoursLabels)
  const hours = week[day]![period]

  const change = (newHours: HoursOrClosed) => {
    week[day]![period] = newHours
    redrawScreen()
  }

  const closeOrOpen = (isClosed: boolean) => {
    if (isClosed) hoursBeforeClosing[id] = hours
    change(isClosed ? undefined : (hoursBeforeClosing[id] ?? usualHours[period]))
  }

  const timeSelect = (hours: NonNullable<HoursOrClosed>, edge: 'from' | 'to', idSuffix: string) =>
    select({
      id: `${id}_${idSuffix}`,
      label: labels[edge],
      value: hours[edge],
      options: optionsWithStored(hours[edge], selectableTimes[period][edge]),
      onChange: time => change({ ...hours, [edge]: time }),
    })

  // The ids of the selects end with the Arabic words for "from" and "to".
  return html`
    <div class="half_day" role="group" aria-label=${labels[period]}>
      <strong>${labels[period]}</strong>
      ${checkbox({ id: `${id}_off`, label: Lang_txt[txt.closed], checked: !hours, onChange: closeOrOpen })}
      ${
        hours
          ? html`
            <div class="half_day_times unnamed_fields" id=${id}>
              ${timeSelect(hours, 'from', 'min')} ${timeSelect(hours, 'to', 'ila')}
            </div>`
          : nothing
      }
    </div>`
}

/** Changes `week` when the user selects other hours. */
export const openingHoursFields = (week: OpeningHours) =>
  daysFromMonday.map(day =>
    card([
      html`<h2>${weekdayName(day)}</h2>`,
      halfDayFields(week, day, 'morning'),
      halfDayFields(week, day, 'afternoon'),
    ]),
  )
