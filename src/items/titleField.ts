// The field for titles of second-hand ads and products. Names of a shop's sections follow the same rule.
import type { TemplateResult } from 'lit-html'
import { cleanText } from '../core/formats/filters'
import { field } from '../core/ui'

const maxLength = 65

/** The save button is enabled from three characters on, but a title needs four. A tap with three disables it again. */
export const titleRule = {
  enablesSave: (title: string): boolean => title.trim().length >= 3,
  canSave: (title: string): boolean => title.trim().length >= 4,
}

interface TitleFieldOptions {
  label: string
  value: string
  onInput: (title: string) => void
}

/** `onInput` gets the typed title without characters that the servers don't accept. */
export const titleField = ({ label, value, onInput }: TitleFieldOptions): TemplateResult =>
  field({
    id: 'txt_i3',
    label,
    value,
    maxlength: maxLength,
    // The field's `maxlength` doesn't shorten a saved title that is too long.
    onInput: typed => onInput(cleanText(typed).slice(0, maxLength)),
  })
