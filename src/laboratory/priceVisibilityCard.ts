// Decides which dentists see the prices of a catalogue: a setting for all dentists, and terms for individual ones.
import { html, nothing, type TemplateResult } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { badge, buttonWithStatus, card, row, select } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { changePriceVisibilityRequest, type OwnCatalogue, priceVisibility } from '../core/wire/laboratoryMenus'
import { priceVisibilityLabels, priceVisibilityOptions } from './labels'
import { practiceKind } from './ownCatalogue'

/** Never reset, because saving reloads the screen. */
let selectedVisibility: string | undefined

const selectedOrSavedVisibility = (savedVisibility: string) => {
  if (selectedVisibility !== undefined) return selectedVisibility
  // The select has no option for an unknown value, so show "hidden" instead.
  const isKnown = Object.hasOwn(priceVisibilityLabels(), savedVisibility)
  return isKnown ? savedVisibility : priceVisibility.hidden
}

const visibilitySelect = (savedVisibility: string) =>
  select({
    id: 'idlaboAfichePrixDevi',
    label: Lang_txt[txt.publicDisplay],
    value: selectedOrSavedVisibility(savedVisibility),
    options: priceVisibilityOptions(),
    onChange: value => {
      selectedVisibility = value
      redrawScreen()
    },
    disabled: isGuest(),
  })

const saveButton = (savedVisibility: string) => {
  const visibility = selectedOrSavedVisibility(savedVisibility)
  return buttonWithStatus(
    html`<span class="unseen">${Lang_txt_G[txtG.save]}</span>`,
    () => savePriceVisibility(visibility),
    {
      id: 'idSaveGo',
      stateId: 'STATE_Btn_idSaveGo',
      icon: 'check',
      kind: visibility === savedVisibility ? 'secondary' : 'primary',
      afterOutcome: { [outcomes.done]: reloadScreen },
    },
  )
}

const savePriceVisibility = async (visibility: string) => {
  const getValues = () => ({ practiceKind, priceVisibility: visibility })
  return (await sendRequest(changePriceVisibilityRequest, getValues)).outcome
}

/** The number of dentists who have such terms. For users who can change the terms, this is a button. */
const termsCount = (kind: 'Privileges' | 'SpecialOffers', label: string, dentistCount: string, canSave: boolean) => {
  const content = html`<span>${label}</span> ${badge(dentistCount)}`
  if (!canSave) return html`<div>${content}</div>`
  const openList = () => openScreen(`HomeAplication_laboratoire_dentaire_p1_Menu-${kind}-List`, { target: 'content' })
  return html`<button type="button" @click=${openList}>${content}</button>`
}

export const priceVisibilityCard = (
  { priceVisibility: savedVisibility, privileges, offers }: OwnCatalogue,
  { canSeeSettings, canSave }: { canSeeSettings: boolean; canSave: boolean },
): TemplateResult =>
  card([
    canSeeSettings
      ? html`
        <div class="price_display">
          ${visibilitySelect(savedVisibility)}
          ${canSave ? saveButton(savedVisibility) : nothing}
        </div>`
      : row({ leading: 'eye', title: priceVisibilityLabels()[savedVisibility], text: Lang_txt[txt.publicDisplay] }),
    html`
      <div class="pair terms">
        ${termsCount('Privileges', Lang_txt[txt.privileges], privileges, canSave)}
        ${termsCount('SpecialOffers', Lang_txt[txt.specialOffers], offers, canSave)}
      </div>`,
  ])

// Exported under the name that the platform's documentation uses.
export { savePriceVisibility as function_idSaveGo }
