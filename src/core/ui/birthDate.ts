// Lists from which the user selects a birth date and a sex.
import { html, nothing, type TemplateResult } from 'lit-html'
import './birthDate.css'
import { Lang_txt_G, txt_Months_arry, txt_sex_arry } from '../langjs'
import * as txtG from '../langjs/txtG'
import { select } from './form'

interface Option {
  value: string
  label: string
}

/** Returns an option for each number from `first` to `last`. Counts down if `last` is smaller. */
const numberOptions = (first: number, last: number, label: (value: number) => string = String): Option[] => {
  const step = first <= last ? 1 : -1
  return Array.from({ length: Math.abs(last - first) + 1 }, (_, index) => {
    const value = first + index * step
    return { value: String(value), label: label(value) }
  })
}

/** A label that only screen readers read. */
const hiddenLabel = (text: string) => html`<span class="unseen">${text}</span>`

/** The years of birth that users can select. The latest comes first. */
const birthYears = { latest: 2021, earliest: 1940 }

const dateParts = ['day', 'month', 'year'] as const
type DatePart = (typeof dateParts)[number]

interface BirthDateOptions {
  id?: string
  /** The ids of the lists are this prefix with `_day`, `_month` and `_year`. */
  selectIdPrefix: string
  /** The parts that the user has selected. A part is '' until then. */
  selectedDate: Record<DatePart, string>
  /** The birth date in the user's profile. Each part is displayed until the user selects another one. */
  savedDate?: Record<DatePart, string>
  onChange: (part: DatePart, value: string) => void
  hidden?: boolean
  disabled?: boolean
}

/**
 * Returns three lists, from which the user selects the day, the month and the year of a birth date. A list displays the
 * saved day, month or year until the user selects another one.
 */
export const birthDateSelects = ({
  id,
  selectIdPrefix,
  selectedDate,
  savedDate,
  onChange,
  hidden = false,
  disabled,
}: BirthDateOptions): TemplateResult => {
  const labels = { day: Lang_txt_G[txtG.day], month: Lang_txt_G[txtG.month], year: Lang_txt_G[txtG.year] }
  const options = {
    day: numberOptions(1, 31),
    month: numberOptions(1, 12, month => `${txt_Months_arry[month]}`),
    year: numberOptions(birthYears.latest, birthYears.earliest),
  }
  // A saved part is displayed as the placeholder, because the list may have no such option, for example for the year
  // 1939.
  const placeholder = (part: DatePart) => savedDate?.[part] || labels[part]
  return html`
    <fieldset id=${id ?? nothing} class="birth_date" ?hidden=${hidden}>
      <legend>${Lang_txt_G[txtG.birthDate]}</legend>
      ${dateParts.map(part =>
        select({
          id: `${selectIdPrefix}_${part}`,
          label: hiddenLabel(labels[part]),
          placeholder: placeholder(part),
          options: options[part],
          value: selectedDate[part],
          onChange: selected => onChange(part, selected),
          disabled,
        }),
      )}
    </fieldset>`
}

interface SexOptions {
  id: string
  value: string
  /** The sex in the profile, as a text. Displayed until the user selects another one. */
  savedText?: string
  onChange: (value: string) => void
  disabled?: boolean
}

/**
 * Returns a list from which the user selects a sex. Until then, it displays the sex in the user's profile, or the word
 * "Sex" for a new user without a profile.
 */
export const sexSelect = ({ savedText, ...options }: SexOptions): TemplateResult => {
  const label = Lang_txt_G[txtG.sex]
  const hasProfile = savedText !== undefined
  return select({
    ...options,
    placeholder: hasProfile ? savedText : label,
    // If the list itself displays the word "Sex", only screen readers need the label.
    label: hasProfile ? label : hiddenLabel(label),
    options: ['M', 'F', 'O'].map((value, index) => ({ value, label: `${txt_sex_arry[index]}` })),
  })
}
