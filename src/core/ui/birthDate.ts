// Provides the lists for selecting a person's birth date and sex.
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
  month: () => numberOptions(1, 12, month => `${txt_Months_arry[month]}`),
  year: () => numberOptions(birthYears.latest, birthYears.earliest),
}

/**
 * Returns the list from which the user selects the day, the month or the year. The saved date is displayed as a
 * placeholder, because the list may not contain it.
 */
const datePartSelect = (part: DatePart, options: BirthDateOptions) => {
  const labels = { day: Lang_txt_G[txtG.day], month: Lang_txt_G[txtG.month], year: Lang_txt_G[txtG.year] }
  return select({
    id: `${options.selectIdPrefix}_${part}`,
    label: hiddenLabel(labels[part]),
    placeholder: options.savedDate?.[part] || labels[part],
    options: datePartOptions[part](),
    value: options.selectedDate[part],
    onChange: value => options.onChange(part, value),
    disabled: options.disabled,
  })
}

/** Returns three lists, from which the user selects the day, the month and the year of a birth date. */
export const birthDateSelects = (options: BirthDateOptions): TemplateResult => html`
  <fieldset id=${options.id ?? nothing} class="birth_date" ?hidden=${options.hidden ?? false}>
    <legend>${Lang_txt_G[txtG.birthDate]}</legend>
    ${dateParts.map(part => datePartSelect(part, options))}
  </fieldset>`

interface SexOptions {
  id: string
  value: string
  /**
   * The label of the sex in the user's profile. Displayed until the user selects an option. Undefined for new accounts.
   */
  savedText?: string
  onChange: (value: string) => void
  disabled?: boolean
}

/** Returns a list for selecting a person's sex. */
export const sexSelect = ({ savedText, ...options }: SexOptions): TemplateResult => {
  const label = Lang_txt_G[txtG.sex]
  const isNewAccount = savedText === undefined
  return select({
    ...options,
    // Show the saved sex as a placeholder, because it may not be one of the options.
    placeholder: savedText ?? label,
    // For new accounts, the placeholder is the word "Sex", so only screen readers need the label.
    label: isNewAccount ? hiddenLabel(label) : label,
    options: ['M', 'F', 'O'].map((value, index) => ({ value, label: `${txt_sex_arry[index]}` })),
  })
}
