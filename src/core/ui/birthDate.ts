// The three choices of a birth date, and the one of a sex. What is known already stands there as it was given.
import { html, nothing } from 'lit-html'
import './birthDate.css'
import { Lang_txt_G, txt_Months_arry, txt_sex_arry } from '../langjs'
import * as txtG from '../langjs/txtG'
import { select } from './form'

const numbers = (first: number, last: number, label: (value: number) => string = String) =>
  Array.from({ length: Math.abs(last - first) + 1 }, (_, index) => {
    const value = first + (last < first ? -index : index)
    return { value: String(value), label: label(value) }
  })

interface Choice {
  id: string
  /** What is asked for. */
  prompt: string
  /** What was known before the choice. */
  savedText?: string
  options: ReturnType<typeof numbers>
  value: string
  onChange: (value: string) => void
  disabled?: boolean
}

const unseen = (text: string) => html`<span class="unseen">${text}</span>`

const picker = ({ prompt, savedText: known, ...of }: Choice) =>
  select({ ...of, label: unseen(prompt), placeholder: known || prompt })

const parts = ['day', 'month', 'year'] as const
type Birth = Record<(typeof parts)[number], string>

interface BirthDate {
  id?: string
  /** Each choice is called by this and its part. */
  selectIdPrefix: string
  value: Birth
  savedDate?: Birth
  onChange: (part: keyof Birth, value: string) => void
  hidden?: boolean
  disabled?: boolean
}

export const birthDateSelects = ({
  id,
  selectIdPrefix: choicesId,
  value,
  savedDate: known,
  onChange,
  hidden = false,
  disabled,
}: BirthDate) => {
  const options = {
    day: numbers(1, 31),
    month: numbers(1, 12, month => `${txt_Months_arry[month]}`),
    year: numbers(2021, 1940),
  }
  const prompts = { day: Lang_txt_G[txtG.day], month: Lang_txt_G[txtG.month], year: Lang_txt_G[txtG.year] }
  return html`
    <fieldset id=${id ?? nothing} class="birth_date" ?hidden=${hidden}>
      <legend>${Lang_txt_G[txtG.birthDate]}</legend>
      ${parts.map(part =>
        picker({
          id: `${choicesId}_${part}`,
          prompt: prompts[part],
          savedText: known?.[part],
          options: options[part],
          value: value[part],
          onChange: chosen => onChange(part, chosen),
          disabled,
        }),
      )}
    </fieldset>`
}

export const sexSelect = ({ savedText: known, ...of }: Omit<Choice, 'prompt' | 'options'>) =>
  select({
    ...of,
    // The question stands in the box until there is an answer.
    label: known === undefined ? unseen(Lang_txt_G[txtG.sex]) : Lang_txt_G[txtG.sex],
    placeholder: known ?? Lang_txt_G[txtG.sex],
    options: ['M', 'F', 'O'].map((value, index) => ({ value, label: `${txt_sex_arry[index]}` })),
  })
