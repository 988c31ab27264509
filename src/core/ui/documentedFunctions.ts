// The platform's documentation defines these functions. The app's own screens call `popup.ts` and `feedback.ts` instead.
import { html } from 'lit-html'
import { outcomes } from '../wire/codec'
import { noStateIcon, type StateIconKind, showRequestStateIcon } from './feedback'
import { createElement, messagePopup } from './popup'

// ---- Creating a popup by its name, without opening it ----

const documentedSpinner = () => createElement(html`<div id="IDajaxpage" role="status"></div>`)

/** The caller shows the picture that suits its message. */
const popupWithHiddenPictures = () =>
  createElement(html`
  <dialog id="tmp2" class="popup" role="alertdialog" aria-labelledby="tmp_txt_1">
    <div class="popup_card">
      <div class="popup_body">
        ${['ajax', 'off', 'on'].map(
          name => html`<img src="img/webp/${name}.webp" id="${name}_popup" hidden width="35" height="35" alt="">`,
        )}
        <p id="tmp_txt_1"></p>
      </div>
    </div>
  </dialog>`)

const documentedPopups: Record<string, () => HTMLElement> = {
  ajaxpage: documentedSpinner,
  ajaxpage_parent: documentedSpinner,
  tmp1: () => messagePopup('warning'),
  tmp2: popupWithHiddenPictures,
  tmp3: () => messagePopup('settingsChange'),
  // For a popup that a frame opens in another frame.
  tmp3_parent: () => Object.assign(messagePopup('settingsChange'), { id: 'tmp3_parent' }),
  tmp4: () => messagePopup('missingInformation'),
}

const createPopup = (name: string) => documentedPopups[name]?.() ?? null

// ---- Showing the state of a request in an element ----

const iconsByName: Record<string, StateIconKind> = {
  ajax: 'busy',
  on: outcomes.done,
  off: outcomes.refused,
  erorr: 'error',
  vide: noStateIcon,
}

/** Names that end with "2" stand for the same icon in another colour, but each icon has the colour of the text around it. */
const showStateIconById = (elementId: string, name: string) => {
  const slot = document.getElementById(elementId)
  const kind = iconsByName[name.replace(/2$/, '')]
  if (slot && kind) showRequestStateIcon(slot, kind)
}

export { createPopup as fonction_AficheMsgPopUP, showStateIconById as function_StateForm }
