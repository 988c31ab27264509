// The registration form for new users: first the personal data, then the PIN. A summary replaces the completed fields, to make
// room for the next ones.
import { html, nothing, type TemplateResult } from 'lit-html'
import { pinLength } from '../core/constants'
import { joinNonEmpty } from '../core/formats/strings'
import { Lang_txt_G, localized, sexLabel } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { pressEffectMs } from '../core/navigation'
import { restoredState } from '../core/request/restoredState'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, field, pageFooter, tapHandlerWithPressEffect } from '../core/ui'
import { birthDateSelects, sexSelect } from '../core/ui/birthDate'
import { consentCheckboxes, hasAcceptedTerms, textDirectionClass } from '../core/ui/legal'
import { hiddenValuePlaceholder } from '../core/ui/texts/hiddenValue'
import { textOrVide } from '../core/wire/codec'
import { isValidName, nameError } from './names'
import { clearNewPin, newPinFieldId, newPinInput } from './newPin'
import { focusField } from './pinInput'
import { emptyUser, registerUser } from './registerUser'

const personalFields = ['firstName', 'name', 'birthDate', 'sex'] as const
type PersonalField = (typeof personalFields)[number]

const comma = { fr: ', ', ar: '، ', en: ', ' }

interface RegistrationOptions {
  /** "2" marks a required field. The form leaves out the others. */
  requirements: Record<PersonalField, string>
  /** Whether the summary contains the phone number and e-mail address that were entered during the installation. */
  showsPhoneAndEmail: () => boolean
  replaceFormWithMessage: (message: TemplateResult) => void
}
let options: RegistrationOptions

const values = { ...emptyUser }
let isPersonalDataFolded = false
let isSubmitted = false

const isRequired = (name: PersonalField) => options.requirements[name] === '2'

const isFilled: Record<PersonalField, () => boolean> = {
  firstName: () => isValidName(values.firstName),
  name: () => isValidName(values.name),
  birthDate: () => Boolean(values.day && values.month && values.year),
  sex: () => values.sex !== '',
}

const isPersonalDataComplete = () => personalFields.every(name => !isRequired(name) || isFilled[name]())

const typedNames = () => (['firstName', 'name'] as const).filter(isRequired).map(name => values[name])

const nameField = (name: 'firstName' | 'name', id: string, label: string, autocomplete: string) =>
  field({
    id,
    label,
    autocomplete,
    value: values[name],
    error: nameError(values[name], typedNames()),
    // Doesn't move on to the PIN, because the app can't know when the name is finished.
    onInput: typed => {
      values[name] = typed
      redrawScreen()
    },
    hidden: !isRequired(name),
  })

const onSelect = (name: 'day' | 'month' | 'year' | 'sex', selected: string) => {
  const wasComplete = isPersonalDataComplete()
  values[name] = selected
  // While the user corrects the fields, they stay open.
  const isJustCompleted = !wasComplete && isPersonalDataComplete()
  // After a reload, the app fills in what the user had typed.
  const isRestoring = restoredState.fillNextField !== undefined
  // A form with fewer fields stays open, too.
  isPersonalDataFolded = isJustCompleted && !isRestoring && personalFields.every(isRequired)
  redrawScreen()
  if (isPersonalDataFolded) focusField(newPinFieldId)
}

const personalData = () => html`
  <div id="infoplus" ?hidden=${isPersonalDataFolded || !personalFields.some(isRequired)}>
    ${nameField('firstName', 'input_infoperinom', Lang_txt_G[txtG.firstName], 'given-name')}
    ${nameField('name', 'input_infoname', Lang_txt_G[txtG.lastName], 'family-name')}
    ${birthDateSelects({
      id: 'id_afiche_datenaissance',
      selectIdPrefix: 'input_infodatenaissance',
      selectedDate: values,
      onChange: onSelect,
      hidden: !isRequired('birthDate'),
    })}
    <div id="id_afiche_sex" ?hidden=${!isRequired('sex')}>
      ${sexSelect({ id: 'input_sex', value: values.sex, onChange: selected => onSelect('sex', selected) })}
    </div>
  </div>`

/** Makes room when the user begins to type the PIN. */
const foldPersonalData = () => {
  if (isPersonalDataFolded) return
  isPersonalDataFolded = true
  redrawScreen()
}

const pinSection = () => html`
  <div id="id_afiche_pin" class="new_pin" ?hidden=${!isPersonalDataComplete() || values.pin !== ''} @input=${foldPersonalData}>
    ${newPinInput(pin => {
      values.pin = pin
    })}
  </div>`

const summary = () => {
  const contact = (value: string) => options.showsPhoneAndEmail() && textOrVide.read(value)
  const fullName = joinNonEmpty(localized(comma), values.name.trim(), values.firstName)
  const birthDateText = isFilled.birthDate() && [values.day, values.month, values.year].join('/')
  const rows = [
    [Lang_txt_G[txtG.phoneNumber], contact(persistent.phoneNumber)],
    [Lang_txt_G[txtG.emailAddress], contact(persistent.email)],
    [Lang_txt_G[txtG.name], isPersonalDataFolded && fullName],
    [Lang_txt_G[txtG.birthDate], isPersonalDataFolded && birthDateText],
    [Lang_txt_G[txtG.sex], isPersonalDataFolded && values.sex && sexLabel(values.sex)],
    [Lang_txt_G[txtG.pin], values.pin && hiddenValuePlaceholder('•'.repeat(pinLength))],
  ] as const
  const filledRows = rows.filter(([, value]) => value)
  if (!filledRows.length) return nothing
  return html`
    <dl id="divtxt_infoplus" class="card ${textDirectionClass()}">
      ${filledRows.map(([label, value]) => html`<div><dt>${label}</dt><dd><bdi>${value}</bdi></dd></div>`)}
    </dl>`
}

const submit = () => {
  // A second tap would register the user twice.
  if (isSubmitted) return
  isSubmitted = true
  setTimeout(registerUser, pressEffectMs, { ...values }, options.replaceFormWithMessage)
}

const submitButton = () => button(Lang_txt_G[txtG.register], tapHandlerWithPressEffect(submit), { id: 'idInscrption' })

export const registrationForm = (): TemplateResult => html`
  <section id="Page_inscrption">
    <h2 id="txt_2">${Lang_txt_G[txtG.completeAllFields]}</h2>
    ${summary()} ${personalData()} ${pinSection()} ${consentCheckboxes(redrawScreen)}
  </section>
  ${hasAcceptedTerms() && values.pin ? pageFooter(submitButton(), { id: 'idInscrption_checkbox' }) : nothing}`

/** Returns to the personal data. Keeps the typed values except the PIN, because somebody else may be using the phone now. */
export const returnToFirstStep = (): void => {
  isPersonalDataFolded = false
  values.pin = ''
  clearNewPin()
}

/** Must be called before the form is displayed. */
export const initRegistrationForm = (registrationOptions: RegistrationOptions): void => {
  options = registrationOptions
}
