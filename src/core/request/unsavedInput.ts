// Keeps what the user types until it is saved. If the screen closes before, the fields are filled in again on the next visit, but
// only for the same user, account and item:
//
//   `trackUnsavedInput`     the screen opens
//   `recordInput`           the user types or selects something
//   `restoreUnsavedInput`   the screen has loaded: earlier input returns
//   `deleteSavedInput`      a change is saved
import { currentAccountIdAndRole } from '../account/currentAccount'
import { reloadScreen } from '../navigation'
import { persistent, session } from '../storage/stores'

/** The values that the user has typed or selected on this screen. The keys come from `fieldKey`. */
let typedValues: Record<string, string> = {}
/** Those of the last visit that aren't filled in yet, because their fields may appear later. */
let valuesToRestore: Record<string, string> = {}

/** Identifies the user, the account, the screen, and the item that it is about. */
let formKey = ''

const readStoredInput = (): Record<string, typeof typedValues> => JSON.parse(session.unsavedInput || '{}')

const storeTypedValues = () => {
  const { [formKey]: _, ...otherForms } = readStoredInput()
  const hasInput = Object.keys(typedValues).length > 0
  session.unsavedInput = JSON.stringify(hasInput ? { ...otherForms, [formKey]: typedValues } : otherForms)
}

// ---- The screen opens ----

/** The item that the screen is about, such as an ad. */
let currentItem = ''

/** Called if the stored screen parameters are meant for the current screen. Other screens can find those of an earlier one. */
export const setItemFromParams = (): void => {
  // The first two parameters identify the item, unless they name a part of the screen, as in `PATIENT<@@>PAGE_list`. The others
  // may be edited on the screen.
  const item = session.screenParams.split(/<@@?>/, 2).join()
  currentItem = item.includes('PAGE_') ? '' : item
}

/** Called before the screen's data is loaded, because the user may already type. */
export const trackUnsavedInput = (): void => {
  formKey = [persistent.userId, currentAccountIdAndRole().account, window.location.search, currentItem].join()
  typedValues = readStoredInput()[formKey] ?? {}
  valuesToRestore = { ...typedValues }
  document.addEventListener('input', recordInput)
  document.addEventListener('change', recordInput)
}

// ---- The user types ----

const recordInput = ({ target }: Event) => {
  const changedField = target as FormControl
  const fields = findFields()
  // Choices on a screen without text may take effect at once, and filling them in again would repeat that.
  if (!changedField.matches(storedFields) || fields.every(isChoice)) return
  typedValues[fieldKey(changedField)] = fieldValue(changedField)
  // The user may type before the app has restored their earlier input in this field.
  delete valuesToRestore[fieldKey(changedField)]
  // The form may have changed other fields. A new price resets the discount, for example.
  for (const field of fields) {
    const key = fieldKey(field)
    const isSelected = field.type !== 'radio' || field.matches(':checked')
    if (key in typedValues && !(key in valuesToRestore) && isSelected) typedValues[key] = fieldValue(field)
  }
  storeTypedValues()
}

// ---- The screen has loaded ----

/** Fills in the fields that are displayed now, and others when they appear. */
export const restoreUnsavedInput = (): void => {
  if (Object.keys(valuesToRestore).length === 0) return
  new MutationObserver(restoreDisplayedFields).observe(document.body, { childList: true, subtree: true })
  restoreDisplayedFields()
}

const restoreDisplayedFields = () => {
  // The form may react to each value, for example by showing other fields, so look for the next field only then.
  for (let field = findFieldToRestore(); field; field = findFieldToRestore()) {
    const value = valuesToRestore[fieldKey(field)] ?? ''
    delete valuesToRestore[fieldKey(field)]
    const isFilledIn = field.type === 'radio' ? field.matches(':checked') : fieldValue(field) === value
    if (!isFilledIn) fillIn(field, value)
  }
}

const findFieldToRestore = () => findFields().find(canRestore)

const canRestore = (field: FormControl) => {
  const value = valuesToRestore[fieldKey(field)]
  // The form may no longer have the selected option.
  if (field instanceof HTMLSelectElement) return [...field.options].some(option => option.value === value)
  return field.type === 'radio' ? field.value === value : value !== undefined
}

const fillIn = (field: FormControl, value: string) => {
  if (field instanceof HTMLInputElement && isChoice(field)) field.checked = field.type === 'radio' || value === 'true'
  else field.value = value
  // Forms react to `change` for choices, and to `input` for all other fields.
  field.dispatchEvent(new Event(isChoice(field) ? 'change' : 'input', { bubbles: true }))
}

// ---- The input is saved ----

export const deleteUnsavedInput = (): void => {
  typedValues = {}
  valuesToRestore = {}
  storeTypedValues()
}

/** Called when a change is saved. `sentInput` is the unsaved input at the time when it was sent. */
export const deleteSavedInput = (sentInput: string): void => {
  // Keep what the user has typed since.
  if (session.unsavedInput === sentInput) deleteUnsavedInput()
}

export const discardInputAndReload = (delayMs?: number): void => {
  deleteUnsavedInput()
  reloadScreen(delayMs)
}

// ---- The fields on the screen ----

type FormControl = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

const excludedFields = '[type="password"], [type="file"], [type="search"], [autocomplete="one-time-code"], [readonly]'
const storedFields = `#AllPage :is(input, textarea, select):not(${excludedFields})`

const findFields = () => [...document.querySelectorAll<FormControl>(storedFields)]

/** Radio buttons with the same name are one field, so their key is the name. */
const fieldKey = ({ type, name, id }: FormControl) => (type === 'radio' ? name : id)

const isChoice = ({ type }: FormControl) => /^(checkbox|radio|select-one)$/.test(type)

const fieldValue = (control: FormControl) =>
  control.type === 'checkbox' ? `${control.matches(':checked')}` : control.value
