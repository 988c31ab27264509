// The platform's documentation defines a function that creates popups by their names, without opening them. The app's own
// screens call `popup.ts` instead, and never need some of these popups.
import { html } from 'lit-html'
import { createElement, messagePopup } from './popup'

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
  tmp3_parent: () => messagePopup('settingsChange', '', true),
  tmp4: () => messagePopup('missingInformation'),
}

const createPopup = (name: string) => documentedPopups[name]?.() ?? null

export { createPopup as fonction_AficheMsgPopUP }
