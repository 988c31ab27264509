// The form field for titles of second-hand ads and products. The minimum length of a title also applies to the names of
// a shop's sections. Leading and trailing spaces don't count.
import type { TemplateResult } from 'lit-html'
import { readCleanText } from '../core/formats/filters'
import { localized } from '../core/langjs'
import { field } from '../core/ui'

const tooShort = {
  fr: 'Saisissez au moins quatre caractères.',
  ar: 'مطلوب: أربعة أحرف على الأقل.',
  en: 'Type at least four characters.',
}

const minLength = 4
const maxLength = 65

/** Returns the error message for a title, or '' if the title is valid. */
export const titleError = (title: string): string => (title.trim().length >= minLength ? '' : localized(tooShort))

/**
 * Whether the title is long enough to enable the save button: it needs three characters. A valid title has at least
 * four, so with three, a tap on the button shows an error.
 */
export const canSubmitTitle = (title: string): boolean => title.trim().length >= minLength - 1

interface TitleFieldOptions {
  label: string
  value: string
  /** False until the user has tried to save. */
  showsError: boolean
  onInput: (title: string) => void
}

const fieldId = 'txt_i3'

/** Reads the title from the field, and removes characters that the servers don't accept. */
const readCleanTitle = () => {
  // The field's `maxlength` doesn't shorten a saved title that is too long.
  return readCleanText(fieldId).slice(0, maxLength)
}

/**
 * Returns a text field for a title. `onInput` gets the typed title without characters that the servers don't accept.
 */
export const titleField = ({ label, value, showsError, onInput }: TitleFieldOptions): TemplateResult =>
  field({
    id: fieldId,
    label,
    value,
    maxlength: maxLength,
    error: showsError && titleError(value),
    onInput: () => onInput(readCleanTitle()),
  })
