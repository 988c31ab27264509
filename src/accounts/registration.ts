// How a new user registers: they enter their personal data, and then choose a PIN. Once registered, the user is signed in, or reads
// that the servers have to activate them first.
import { html, nothing, type TemplateResult } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { pinLength } from '../core/constants'
import { deviceField, deviceInfo } from '../core/device/info'
import { joinNonEmpty } from '../core/formats/strings'
import { Lang_txt_G, localized, sexLabel } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { reloadScreen, runWhenPressEffectEnds } from '../core/navigation'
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
import { inactiveReasons } from './refusals'
import { detailsOfThisPhone, focusCodeField, signIn } from './userSignIn'

const values = { firstName: '', name: '', day: '', month: '', year: '', sex: '', pin: '' }

const isFilled = {
  firstName: () => values.firstName.length >= 3,
  name: () => values.name.length >= 3,
  birthDate: () => Boolean(values.day && values.month && values.year),
  sex: () => values.sex !== '',
}
type PersonalField = keyof typeof isFilled
const personalFields = Object.keys(isFilled) as PersonalField[]

const setValue = (name: keyof typeof values, value: string) => {
  values[name] = value
  redrawScreen()
}

// ---- The personal data ----

const personalData = (requiredFields: PersonalField[]) => {
  const isHidden = (name: PersonalField) => !requiredFields.includes(name)
  return html`
    ${field({
      id: 'input_infoperinom',
      label: Lang_txt_G[txtG.firstName],
      autocomplete: 'given-name',
      value: values.firstName,
      onInput: typed => setValue('firstName', typed),
      hidden: isHidden('firstName'),
    })}
    ${field({
      id: 'input_infoname',
      label: Lang_txt_G[txtG.lastName],
      autocomplete: 'family-name',
      value: values.name,
      onInput: typed => setValue('name', typed),
      hidden: isHidden('name'),
    })}
    ${birthDateSelects({
      id: 'id_afiche_datenaissance',
      selectIdPrefix: 'input_infodatenaissance',
      selectedDate: values,
      onChange: setValue,
      hidden: isHidden('birthDate'),
    })}
    <div id="id_afiche_sex" ?hidden=${isHidden('sex')}>
      ${sexSelect({ id: 'input_sex', value: values.sex, onChange: selected => setValue('sex', selected) })}
    </div>`
}

// ---- The PIN, which the user has to enter twice ----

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
  focusCodeField()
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
        id: 'input_pin',
        length: pinLength,
        secret: true,
        label: Lang_txt_G[firstPin ? txtG.repeatPin : txtG.pin],
        error: isMismatched && localized(mismatchText),
        onComplete: onPinEntered,
      }),
    )}`
}

// ---- The whole form ----

const summary = () => {
  const rows = [
    [Lang_txt_G[txtG.phoneNumber], persistent.phoneNumber],
    [Lang_txt_G[txtG.emailAddress], persistent.email],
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

/** `requirements` says which personal data the servers require. The form doesn't ask for anything else. */
export const registrationForm = (requirements: Decoded<typeof profileRequirements>): TemplateResult => {
  if (inactiveUserMessage) return inactiveUserMessage
  const requiredFields = personalFields.filter(name => requirements[name] === requirement.required)
  const isPersonalDataComplete = requiredFields.every(name => isFilled[name]())
  // The summary replaces the completed fields, to make room.
  const hasChosenPin = pinEntry.firstPin !== '' || values.pin !== ''
  return html`
    <section id="Page_inscrption">
      <h2 id="txt_2">${Lang_txt_G[txtG.completeAllFields]}</h2>
      ${summary()}
      <div id="infoplus" ?hidden=${hasChosenPin}>${personalData(requiredFields)}</div>
      <div id="id_afiche_pin" class="new_pin" ?hidden=${!isPersonalDataComplete || values.pin !== ''}>${newPinInput()}</div>
      ${consentCheckboxes(redrawScreen)}
    </section>
    ${hasAcceptedTerms() && values.pin ? pageFooter(submitButton(), { id: 'idInscrption_checkbox' }) : nothing}`
}

// ---- Registering the user ----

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
  if (user.state === activation.active) return signIn({ id: user.id, name, avatar: '' })
  inactiveUserMessage = html`
    <section id="Page_inscrption_MSG" class="pin_box">
      <div class="portrait">${avatar()}<strong>${name}</strong></div>
      <p>${Lang_txt_G[txtG.accountCreatedToday]}</p>
      <p>${Lang_txt_G[txtG.pleaseWait]}<br><strong>${inactiveReasons[user.state]?.text()}</strong></p>
    </section>`
  redrawScreen()
  setPageVisible(true)
  const readingTimeMs = 10_000
  reloadScreen(readingTimeMs)
}

// Exported under the name that the platform's documentation uses.
export { registerUser as function_new_inscription }
