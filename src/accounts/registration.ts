// How a new user registers: they enter their personal data, then choose a PIN. A summary replaces the completed fields, to make room
// for the next ones. Once registered, the user is signed in, or reads that the servers have to activate them first.
import { html, nothing, type TemplateResult } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { pinLength } from '../core/constants'
import { deviceField, deviceInfo } from '../core/device/info'
import { joinNonEmpty } from '../core/formats/strings'
import { Lang_txt_G, localized, sexLabel } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { openScreen, reloadScreen, runWhenPressEffectEnds } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { avatar, button, codeInput, field, pageFooter, tapHandlerWithPressEffect } from '../core/ui'
import { birthDateSelects, sexSelect } from '../core/ui/birthDate'
import { consentCheckboxes, hasAcceptedTerms, textDirectionClass } from '../core/ui/legal'
import { hiddenValuePlaceholder } from '../core/ui/texts/hiddenValue'
import type { Decoded } from '../core/wire/codec'
import { type profileRequirements, requirement } from '../core/wire/configuration'
import { registerUserRequest, userRegisteredCode } from '../core/wire/deviceUsers'
import { activation } from '../core/wire/enteredAccount'
import { detailsOfThisPhone, focusField, signIn, storeUserProfile } from './userSignIn'

const personalFields = ['firstName', 'name', 'birthDate', 'sex'] as const
type PersonalField = (typeof personalFields)[number]

let requirements: Decoded<typeof profileRequirements>

/** Must be called before the form is displayed. */
export const setRequirements = (newRequirements: typeof requirements): void => {
  requirements = newRequirements
}

const values = { firstName: '', name: '', day: '', month: '', year: '', sex: '', pin: '' }
let isPersonalDataFolded = false

const isRequired = (name: PersonalField) => requirements[name] === requirement.required

const isFilled: Record<PersonalField, () => boolean> = {
  firstName: () => values.firstName.length >= 3,
  name: () => values.name.length >= 3,
  birthDate: () => Boolean(values.day && values.month && values.year),
  sex: () => values.sex !== '',
}

const isPersonalDataComplete = () => personalFields.every(name => !isRequired(name) || isFilled[name]())

const nameField = (name: 'firstName' | 'name', id: string, label: string, autocomplete: string) =>
  field({
    id,
    label,
    autocomplete,
    value: values[name],
    // Doesn't fold the fields, because the app can't know when the name is finished.
    onInput: typed => {
      values[name] = typed
      redrawScreen()
    },
    hidden: !isRequired(name),
  })

const onSelect = (name: 'day' | 'month' | 'year' | 'sex', selected: string) => {
  values[name] = selected
  // A form with fewer fields stays open.
  isPersonalDataFolded = personalFields.every(isRequired) && isPersonalDataComplete()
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

// ---- The PIN, which the user has to enter twice ----

const newPinFieldId = 'input_pin'

const emptyPinEntry = () => ({ firstPin: '', isMismatched: false })

/** lit-html replaces the field with an empty one whenever this is another object. */
let pinEntry = emptyPinEntry()

const onPinEntered = (pin: string) => {
  const { firstPin } = pinEntry
  pinEntry = emptyPinEntry()
  if (firstPin === '') pinEntry.firstPin = pin
  else if (firstPin === pin) values.pin = pin
  else pinEntry.isMismatched = true
  redrawScreen()
  focusField(newPinFieldId)
}

const mismatchText = {
  fr: 'Les deux nouveaux codes ne sont pas identiques.',
  ar: 'الرمزان الجديدان غير متطابقين.',
  en: 'The two new passwords are not the same.',
}

const newPinInput = () => {
  const { firstPin, isMismatched } = pinEntry
  return html`
    <p>${Lang_txt_G[firstPin ? txtG.repeatPin : txtG.choosePin]}</p>
    ${keyed(
      pinEntry,
      codeInput({
        id: newPinFieldId,
        length: pinLength,
        secret: true,
        label: Lang_txt_G[firstPin ? txtG.repeatPin : txtG.pin],
        error: isMismatched && localized(mismatchText),
        onComplete: onPinEntered,
      }),
    )}`
}

/** Makes room when the user begins to type the PIN. */
const foldPersonalData = () => {
  isPersonalDataFolded = true
  redrawScreen()
}

const pinSection = () => html`
  <div id="id_afiche_pin" class="new_pin" ?hidden=${!isPersonalDataComplete() || values.pin !== ''} @input=${foldPersonalData}>
    ${newPinInput()}
  </div>`

// ---- The whole form ----

const summary = (showsPhoneAndEmail: boolean) => {
  const rows = [
    [Lang_txt_G[txtG.phoneNumber], showsPhoneAndEmail && persistent.phoneNumber],
    [Lang_txt_G[txtG.emailAddress], showsPhoneAndEmail && persistent.email],
    [Lang_txt_G[txtG.name], joinNonEmpty(', ', values.name, values.firstName)],
    [Lang_txt_G[txtG.birthDate], isFilled.birthDate() && [values.day, values.month, values.year].join('/')],
    [Lang_txt_G[txtG.sex], values.sex && sexLabel(values.sex)],
    [Lang_txt_G[txtG.pin], values.pin && hiddenValuePlaceholder('•'.repeat(pinLength))],
  ] as const
  const filledRows = rows.filter(([, value]) => value)
  if (!filledRows.length) return nothing
  return html`
    <dl id="divtxt_infoplus" class="card ${textDirectionClass()}">
      ${filledRows.map(([label, value]) => html`<div><dt>${label}</dt><dd><bdi>${value}</bdi></dd></div>`)}
    </dl>`
}

const submitButton = () =>
  button(
    Lang_txt_G[txtG.register],
    tapHandlerWithPressEffect(() => runWhenPressEffectEnds(registerUser)),
    { id: 'idInscrption' },
  )

/** Replaces the form when a user has registered who can't sign in yet. */
let inactiveUserMessage: TemplateResult | undefined

/** With `showsPhoneAndEmail`, the summary contains what the user has entered during the installation. */
export const registrationForm = ({ showsPhoneAndEmail }: { showsPhoneAndEmail: boolean }): TemplateResult =>
  inactiveUserMessage ??
  html`
    <section id="Page_inscrption">
      <h2 id="txt_2">${Lang_txt_G[txtG.completeAllFields]}</h2>
      ${summary(showsPhoneAndEmail)} ${personalData()} ${pinSection()} ${consentCheckboxes(redrawScreen)}
    </section>
    ${hasAcceptedTerms() && values.pin ? pageFooter(submitButton(), { id: 'idInscrption_checkbox' }) : nothing}`

// ---- Registering the user ----

const readingTimeMs = 10_000

const showInactiveUser = (name: string, reason: unknown) => {
  inactiveUserMessage = html`
    <section id="Page_inscrption_MSG" class="pin_box">
      <div class="portrait">${avatar()}<strong>${name}</strong></div>
      <p>${Lang_txt_G[txtG.accountCreatedToday]}</p>
      <p>${reason}</p>
    </section>`
  redrawScreen()
  setPageVisible(true)
}

/** Signs the user in. If they can't sign in yet, shows a message that says why, and then opens the list of users. */
const registerUser = async () => {
  setPageVisible(false)
  const { day, month, year, ...otherValues } = values
  const { user } = await sendRequest(
    registerUserRequest,
    () => ({
      ...detailsOfThisPhone(),
      ...otherValues,
      birthDate: { day, month, year },
      platform: deviceInfo(deviceField.platform),
      city: persistent.city,
      district: persistent.district,
    }),
    { codes: [userRegisteredCode] },
  )
  const name = `${values.firstName} ${values.name}`
  if (user.state === activation.active) {
    storeUserProfile({ avatar: '', name })
    return signIn(user.id)
  }
  if (user.state === activation.pending) {
    showInactiveUser(
      name,
      html`${Lang_txt_G[txtG.pleaseWait]}<br><strong>${Lang_txt_G[txtG.awaitingActivation]}</strong>`,
    )
    reloadScreen(readingTimeMs)
  } else {
    showInactiveUser(name, Lang_txt_G[txtG.accountClosed])
    persistent.startScreen = ''
    openScreen('index', { delayMs: readingTimeMs })
  }
}

// Exported under the name that the platform's documentation uses.
export { registerUser as function_new_inscription }
