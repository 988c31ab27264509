// The lists for selecting a person's birth date and sex.
import { html, nothing, type TemplateResult } from 'lit-html'
import './birthDate.css'
import { Lang_txt_G, monthNames, sexLabel } from '../langjs'
import * as txtG from '../langjs/txtG'
import { select } from './choices'

/** Counts down if `last` is smaller than `first`. */
const numberOptions = (first: number, last: number, label: (value: number) => string = String) => {
  const step = first <= last ? 1 : -1
  return Array.from({ length: Math.abs(last - first) + 1 }, (_, index) => {
    const value = first + index * step
    return { value: String(value), label: label(value) }
  })
}

const screenReaderLabel = (text: string) => html`<span class="unseen">${text}</span>`

const dateParts = ['day', 'month', 'year'] as const
type DatePart = (typeof dateParts)[number]

interface BirthDateOptions {
  id?: string
  /** The prefix of the `select` elements' ids, which end with `_day`, `_month` and `_year`. */
  selectIdPrefix: string
  /** The day, month and year that the user has selected. Each is '' until then. */
  selectedDate: Record<DatePart, string>
  /**
   * The birth date in the user's profile. Each list displays its part as a placeholder until the user selects an
   * option, because the options may not contain it, for example the year 1939.
   */
  savedDate?: Record<DatePart, string>
  onChange: (part: DatePart, value: string) => void
  hidden?: boolean
  disabled?: boolean
}

const datePartOptions = {
  day: () => numberOptions(1, 31),
  month: () => numberOptions(1, 12, month => `${monthNames[month]}`),
  year: () => numberOptions(2021, 1940),
}

const datePartSelect = (part: DatePart, options: BirthDateOptions) => {
  const labels = { day: Lang_txt_G[txtG.day], month: Lang_txt_G[txtG.month], year: Lang_txt_G[txtG.year] }
  return select({
    id: `${options.selectIdPrefix}_${part}`,
    label: screenReaderLabel(labels[part]),
    placeholder: options.savedDate?.[part] || labels[part],
    options: datePartOptions[part](),
    value: options.selectedDate[part],
    onChange: value => options.onChange(part, value),
    disabled: options.disabled,
  })
}

export const birthDateSelects = (options: BirthDateOptions): TemplateResult => html`
  <fieldset id=${options.id ?? nothing} class="birth_date" ?hidden=${options.hidden ?? false}>
    <legend>${Lang_txt_G[txtG.birthDate]}</legend>
    ${dateParts.map(part => datePartSelect(part, options))}
  </fieldset>`

interface SexOptions {
  id: string
  value: string
  /** The label of the sex in the user's profile. Undefined for new accounts. */
  savedText?: string
  onChange: (value: string) => void
  disabled?: boolean
}

export const sexSelect = ({ savedText, ...options }: SexOptions): TemplateResult => {
  const label = Lang_txt_G[txtG.sex]
  const isNewAccount = savedText === undefined
  return select({
    ...options,
    // Show the saved sex as a placeholder, because it may not be one of the options.
    placeholder: savedText ?? label,
    // For new accounts, the placeholder is the word "Sex", so only screen readers need the label.
    label: isNewAccount ? screenReaderLabel(label) : label,
    options: ['M', 'F', 'O'].map(value => ({ value, label: sexLabel(value) })),
  })
}
