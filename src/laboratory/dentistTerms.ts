// The terms that a laboratory gives to individual dentists, and the card on which it changes or deletes those of one dentist.
import { html, type TemplateResult } from 'lit-html'
import { joinNonEmpty } from '../core/formats/strings'
import { accountKindNames, Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { avatar, buttonWithStatus, card, defaultAvatar, labelWithScreenReaderText, row } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import type { privilegeRequests } from '../core/wire/laboratoryMenus'
import type { ScreenName } from '../core/wire/screenNames'
import type { ResponseOf } from '../core/wire/verb'

export interface TermsKind {
  screens: { list: ScreenName; add: ScreenName }
  requests: typeof privilegeRequests
  title: () => string
  saveButtonLabel: () => string
  valueControl: (options: { id: string; value: string; error: unknown }) => TemplateResult
  /** Converts the text in the control to the value to save, for example "7,5" to "7.5". */
  parseValue?: (controlValue: string) => string
  findError?: (value: string) => string | undefined
}

/** `id` identifies the terms, not the dentist. `value` is a price visibility or a percentage. */
export type DentistWithTerms = ResponseOf<TermsKind['requests']['list']>['dentists'][number]
/** `id` identifies the dentist's account. */
export type OtherDentist = ResponseOf<TermsKind['requests']['listOtherDentists']>['dentists'][number]

export const dentistCard = (
  { id, name, kind, city, icon }: OtherDentist,
  index: number,
  controls: unknown,
): TemplateResult =>
  card(
    [
      row({
        leading: avatar(name, icon || defaultAvatar),
        title: `${index + 1}. ${name}`,
        text: joinNonEmpty(' · ', accountKindNames[kind] ?? kind, city),
      }),
      controls,
    ],
    { id: `Listafiche_${id}`, class: 'dentist' },
  )

const controlIdOf = (termsId: string) => `inputhidden_EDITE_${termsId}`

/** The error in the value that the user has last tried to save, until they change this value. */
let inputError: { termsId: string; text: string } | undefined

export const errorOf = ({ id }: { id: string }) => (inputError?.termsId === id ? inputError.text : undefined)

const clearErrorOf = (termsId: string) => {
  // By now, there may be an error in the terms of another dentist.
  if (inputError?.termsId === termsId) inputError = undefined
  redrawScreen()
}

/** Returns undefined if the value is invalid. */
const saveIfValid = async (termsKind: TermsKind, id: string) => {
  const { requests, parseValue = text => text, findError = () => undefined } = termsKind
  const control = document.getElementById(controlIdOf(id)) as HTMLInputElement | HTMLSelectElement
  const value = parseValue(control.value)
  const errorText = findError(value)
  inputError = errorText ? { termsId: id, text: errorText } : undefined
  redrawScreen()
  if (errorText) {
    control.addEventListener('input', () => clearErrorOf(id), { once: true })
    return undefined
  }
  // Display the value as it is sent, for example "7.5" for "7,5".
  control.value = value
  // `savedFields` contains only this control, so that unsaved input for other dentists is kept.
  const { outcome } = await sendRequest(requests.edit, () => ({ id, value }), { savedFields: [control] })
  return outcome
}

const deleteTerms = async (termsKind: TermsKind, id: string) => {
  const { outcome } = await sendRequest(termsKind.requests.delete, () => ({ id }), {
    // A deletion saves none of the fields, so the app keeps what the user has typed for other dentists.
    savedFields: [],
    screenToCheck: termsKind.screens.list,
  })
  return outcome
}

export const cardWithTerms = (termsKind: TermsKind, dentist: DentistWithTerms, index: number) => {
  const { id, name, value } = dentist
  const deleteLabel = labelWithScreenReaderText(Lang_txt_G[txtG.remove], name)
  const deleteButton = buttonWithStatus(deleteLabel, () => deleteTerms(termsKind, id), {
    id: `Btn_DELL_${id}`,
    stateId: `STATE_Btn_DELL_${id}`,
    kind: 'secondary',
    icon: 'trash',
    afterOutcome: {
      [outcomes.done]: reloadScreen,
      [outcomes.refused]: reloadWithMessage,
      [outcomes.nothingToDo]: reloadScreen,
    },
  })
  const saveLabel = labelWithScreenReaderText(termsKind.saveButtonLabel(), name)
  const saveButton = buttonWithStatus(saveLabel, () => saveIfValid(termsKind, id), {
    id: `Btn_EDITE_${id}`,
    stateId: `STATE_Btn_EDITE_${id}`,
    // If nothing was saved, a colleague may have deleted the terms, so load the current list.
    afterOutcome: { [outcomes.refused]: reloadWithMessage, [outcomes.nothingToDo]: reloadWithMessage },
  })
  const controls = html`
    ${termsKind.valueControl({ id: controlIdOf(id), value, error: errorOf(dentist) })}
    <div class="pair">
      ${deleteButton}
      ${saveButton}
    </div>`
  return dentistCard(dentist, index, controls)
}
