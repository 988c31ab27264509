// Reads the form on the screen.

export type FormControl = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

/** Whether the user types text into the field, or a date, for example. */
export const isText = ({ type }: FormControl) => !/^(checkbox|radio|select-one)$/.test(type)

/** Hidden fields store which part of the screen is open, or combine several choices. */
export const isHidden = ({ type }: FormControl) => type === 'hidden'

/** Radio buttons with the same name have one value, so they count as one field. */
export const controlKey = ({ type, name, id }: FormControl) => (type === 'radio' ? name : id)

/** Whether to keep what is typed: not in secret, file or search fields, nor in those that only the form fills in. */
const isKept = (control: FormControl) =>
  !/^(password|file|search)$/.test(control.type) && !control.matches('[autocomplete="one-time-code"], [readonly]')

export const formControls = () =>
  [...document.querySelectorAll<FormControl>('#AllPage :is(input, textarea, select)')].filter(isKept)

/** The values of all fields, by `controlKey`. */
export const fieldValues = (): Record<string, string> => {
  const values: Record<string, string> = {}
  for (const control of formControls()) {
    const isChecked = control.matches(':checked')
    if (control.type === 'radio' && !isChecked) continue
    values[controlKey(control)] = control.type === 'checkbox' ? `${isChecked}` : control.value
  }
  return values
}
