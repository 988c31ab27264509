// Reads the fields of the form on the screen.

export type FormControl = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

export const isChoice = ({ type }: FormControl): boolean => /^(checkbox|radio|select-one)$/.test(type)

/** Hidden fields store which part of the screen is open, or several choices in one value. */
export const isHiddenField = ({ type }: FormControl): boolean => type === 'hidden'

/** Radio buttons with the same name are one field, so their key is the name. */
export const fieldKey = ({ type, name, id }: FormControl): string => (type === 'radio' ? name : id)

const isStorable = (control: FormControl) => {
  const isExcludedType = /^(password|file|search)$/.test(control.type)
  const isCodeOrReadOnly = control.matches('[autocomplete="one-time-code"], [readonly]')
  return !isExcludedType && !isCodeOrReadOnly
}

/** Returns all fields on the screen whose input may be stored. */
export const findRestorableFields = (): FormControl[] =>
  [...document.querySelectorAll<FormControl>('#AllPage :is(input, textarea, select)')].filter(isStorable)

/** Returns the current values of all fields whose input may be stored. The keys come from `fieldKey`. */
export const fieldValues = (): Record<string, string> => {
  const values: Record<string, string> = {}
  for (const control of findRestorableFields()) {
    const isChecked = control.matches(':checked')
    const isUnselectedRadioButton = control.type === 'radio' && !isChecked
    if (isUnselectedRadioButton) continue
    values[fieldKey(control)] = control.type === 'checkbox' ? `${isChecked}` : control.value
  }
  return values
}
