// Reads the fields of the form on the screen.

export type FormControl = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

/** True for fields into which the user types, such as texts, numbers and dates. */
export const isText = ({ type }: FormControl) => !/^(checkbox|radio|select-one)$/.test(type)

/** True for checkboxes and radio buttons. */
export const isCheckable = ({ type }: FormControl) => type === 'checkbox' || type === 'radio'

/** Hidden fields store which part of the screen is open, or combine several choices. */
export const isHidden = ({ type }: FormControl) => type === 'hidden'

/** Radio buttons with the same name have one value, so they count as one field. */
export const controlKey = ({ type, name, id }: FormControl) => (type === 'radio' ? name : id)

/** Whether input may be stored: not for secret, file and search fields, nor for those that only the form fills in. */
const isStorable = (control: FormControl) =>
  !/^(password|file|search)$/.test(control.type) && !control.matches('[autocomplete="one-time-code"], [readonly]')

/** All fields whose input may be stored. */
export const formControls = () =>
  [...document.querySelectorAll<FormControl>('#AllPage :is(input, textarea, select)')].filter(isStorable)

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
