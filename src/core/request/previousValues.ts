// Knows the value that each field had before its latest change. A form may change other fields when the user changes one,
// so all values are read before the form's own listeners run.
import { type FormControl, fieldKey, fieldValues } from './formFields'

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
