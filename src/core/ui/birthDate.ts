// The lists for selecting a person's birth date and sex. The options may lack the value in the user's profile, for example the
// year 1939, so a list displays this value as a placeholder until the user selects an option.
import { html, nothing, type TemplateResult } from 'lit-html'
import './birthDate.css'
import { Lang_txt_G, monthNames, sexLabel } from '../langjs'
import * as txtG from '../langjs/txtG'
import { select } from './choices'

const dateParts = ['day', 'month', 'year'] as const
type DatePart = (typeof dateParts)[number]

interface BirthDateOptions {
  id?: string
  /** The prefix of the `select` elements' ids, which end with `_day`, `_month` and `_year`. */
  selectIdPrefix: string
  /** What the user has selected. Each part is '' until then. */
  selectedDate: Record<DatePart, string>
  /** The birth date in the user's profile. */
  savedDate?: Record<DatePart, string>
  onChange: (part: DatePart, value: string) => void
  hidden?: boolean
  disabled?: boolean
}

export const birthDateSelects = (options: BirthDateOptions): TemplateResult => {
  const { id, selectIdPrefix, selectedDate, savedDate, onChange, hidden = false, disabled } = options
  const labels = { day: Lang_txt_G[txtG.day], month: Lang_txt_G[txtG.month], year: Lang_txt_G[txtG.year] }
  const partSelect = (part: DatePart) =>
    select({
      id: `${selectIdPrefix}_${part}`,
      label: screenReaderLabel(labels[part]),
      placeholder: savedDate?.[part] || labels[part],
      options: dateOptions[part](),
      value: selectedDate[part],
      onChange: value => onChange(part, value),
      disabled,
    })
  return html`
    <fieldset id=${id ?? nothing} class="birth_date" ?hidden=${hidden}>
      <legend>${Lang_txt_G[txtG.birthDate]}</legend>
      ${dateParts.map(partSelect)}
    </fieldset>`
}

const numberOption = (value: number, label = String(value)) => ({ value: String(value), label })

const dateOptions = {
  day: () => Array.from({ length: 31 }, (_, index) => numberOption(index + 1)),
  month: () => monthNames.slice(1, 13).map((name, index) => numberOption(index + 1, name)),
  // From 2021 back to 1940.
  year: () => Array.from({ length: 82 }, (_, index) => numberOption(2021 - index)),
}

const screenReaderLabel = (text: string) => html`<span class="unseen">${text}</span>`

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
  return select({
    ...options,
    // For new accounts, the placeholder is the word "Sex", so only screen readers need the label.
    label: savedText === undefined ? screenReaderLabel(label) : label,
    placeholder: savedText ?? label,
    options: ['M', 'F', 'O'].map(value => ({ value, label: sexLabel(value) })),
  })
}
