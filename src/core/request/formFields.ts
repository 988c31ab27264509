// Reads the fields of the form on the screen, and remembers the value that each one had before its latest change.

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

// ---- Previous values ----
// A form may change other fields when the user changes one, so all values are read before the form's own listeners run.

const previousValues: Record<string, string> = {}

/** Returns undefined for a field that has just appeared. */
export const previousValue = (key: string): string | undefined => previousValues[key]

/** Called when the user enters a field, and when the form was saved, so that later changes are compared with these values. */
export const acceptCurrentValues = (): void => {
  Object.assign(previousValues, fieldValues())
}

const acceptValuesOfOtherFields = ({ target }: Event) => {
  // The changed field already has its new value.
  const { [fieldKey(target as FormControl)]: _, ...otherValues } = fieldValues()
  Object.assign(previousValues, otherValues)
}

/** Calls `onChange` after the form has handled a change by the user. */
export const watchFields = (onChange: (event: Event) => void): void => {
  document.addEventListener('focusin', acceptCurrentValues)
  for (const event of ['input', 'change']) {
    document.addEventListener(event, acceptValuesOfOtherFields, { capture: true })
    document.addEventListener(event, onChange)
  }
}
