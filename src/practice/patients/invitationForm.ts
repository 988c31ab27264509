// The form with which a practice invites a patient to its patient area. The practice chooses a code, and the patient enters it
// in the app on their own phone.
import { html, nothing } from 'lit-html'
import { currentCountry } from '../../core/account/currentAccount'
import { isCompleteNumber, phoneDigitCountHint, toNationalNumber } from '../../core/formats/phoneNumbers'
import { Lang_txt_G, localized } from '../../core/langjs'
import * as txtG from '../../core/langjs/txtG'
import { openScreen } from '../../core/navigation'
import { discardUnsavedInput } from '../../core/request/unsavedInput'
import { redrawScreen } from '../../core/screen'
import { setScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { buttonWithStatus, card, codeInput, errorOutcome, field, pageFooter } from '../../core/ui'
import { outcomes } from '../../core/wire/codec'
import { reloadAfterRefusal, reloadWithList } from './invitationPanels'
import { invitePatient, isInvited, loadInvitations } from './pendingInvitations'

/** These texts are followed by the name of the card on which the patient enters the code. */
const codeInstructions = {
  fr: 'Choisissez un code et donnez-le à votre patient. Il le saisit sur son téléphone, sous\u00a0:',
  ar: 'اختر رمزا وأعطه لمريضك. سيدخله في هاتفه ضمن:',
  en: 'Choose a code and give it to your patient. They enter it on their own phone, under:',
}

const codeLength = 4

let typedPhone = ''
let typedCode = ''

/** When the form reappears, the boxes for the code are empty. */
export const forgetTypedCode = (): void => {
  typedCode = ''
}

const showExistingInvitationOrPatient = async () => {
  await loadInvitations()
  discardUnsavedInput()
  if (isInvited(typedPhone)) {
    persistent.flashMessage = 'invited'
    reloadWithList()
    return
  }
  // The patient has accepted the invitation. The search screen looks for the phone number at once.
  setScreenParams('PATIENT', typedPhone)
  openScreen('HomeAplication_p11-fichepatient_recherche', { target: 'content' })
}

const inviteButton = () =>
  buttonWithStatus(Lang_txt_G[txtG.addNew], () => invitePatient(() => ({ phone: typedPhone, code: typedCode })), {
    id: 'idbtnCLICK',
    icon: 'user-plus',
    afterOutcome: {
      [outcomes.done]: reloadWithList,
      [outcomes.refused]: reloadAfterRefusal,
      [outcomes.nothingToDo]: reloadAfterRefusal,
      // The patient was already invited.
      [errorOutcome]: showExistingInvitationOrPatient,
    },
  })

/** If the number of digits isn't known for the practice's country, the practice can invite any number. */
const isPhoneComplete = () => (Number(currentCountry().digits) ? isCompleteNumber(typedPhone) : typedPhone !== '')

const phoneControl = () => {
  const isIncomplete = typedPhone !== '' && !isPhoneComplete()
  return field({
    id: 'idtele',
    label: Lang_txt_G[txtG.phoneNumber],
    type: 'tel',
    inputmode: 'numeric',
    icon: 'phone',
    placeholder: currentCountry().example,
    value: typedPhone,
    hint: isIncomplete && phoneDigitCountHint(),
    onInput: typed => {
      typedPhone = toNationalNumber(typed)
      redrawScreen()
    },
  })
}

const codeControl = () =>
  codeInput({
    id: 'idcode',
    length: codeLength,
    label: Lang_txt_G[txtG.secretCode],
    autocomplete: 'off',
    onInput: typed => {
      typedCode = typed
      redrawScreen()
    },
  })

export const invitationForm = () => {
  const isComplete = isPhoneComplete() && typedCode.length === codeLength
  // The first line of the text is the title of the card.
  const [patientCardName] = Lang_txt_G[txtG.patientArea].split('\n')
  return html`
  ${card(
    [
      phoneControl(),
      html`<p class="code_label">${Lang_txt_G[txtG.secretCode]}</p>`,
      codeControl(),
      html`<p class="code_where">${localized(codeInstructions)} <strong>${patientCardName}</strong></p>`,
    ],
    { id: 'PAGE_home' },
  )}
  ${isComplete ? pageFooter(inviteButton()) : nothing}`
}
