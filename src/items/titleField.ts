// The field for titles of second-hand ads and products. Names of a shop's sections have the same minimum length.
import type { TemplateResult } from 'lit-html'
import { cleanText } from '../core/formats/filters'
import { localized } from '../core/langjs'
import { field } from '../core/ui'

const tooShort = {
  fr: 'Saisissez au moins quatre caractères.',
  ar: 'مطلوب: أربعة أحرف على الأقل.',
  en: 'Type at least four characters.',
}

const minLength = 4
const maxLength = 65

export const titleError = (title: string): string => (title.trim().length >= minLength ? '' : localized(tooShort))

/** One character less than a valid title needs, so that a tap on the save button can show what is missing. */
export const canSubmitTitle = (title: string): boolean => title.trim().length >= minLength - 1

interface TitleFieldOptions {
  label: string
  value: string
  /** False until the user has tried to save. */
  showsError: boolean
  onInput: (title: string) => void
}

/** `onInput` gets the typed title without characters that the servers don't accept. */
export const titleField = ({ label, value, showsError, onInput }: TitleFieldOptions): TemplateResult =>
  field({
    id: 'txt_i3',
    label,
    value,
    maxlength: maxLength,
    error: showsError && titleError(value),
    // The field's `maxlength` doesn't shorten a saved title that is too long.
    onInput: typed => onInput(cleanText(typed).slice(0, maxLength)),
  })
