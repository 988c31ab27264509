// The platform's documentation defines a function that creates popups by their names. The app's own screens call
// `showMessage` instead, and never need some of these popups.
import { html, render } from 'lit-html'
import { messagePopup } from './popup'

const spinner = () => html`<div id="IDajaxpage" role="status"></div>`

/** The caller shows the picture that suits its message. */
const popupWithHiddenPictures = () => html`
  <dialog id="tmp2" class="popup" role="alertdialog" aria-labelledby="tmp_txt_1">
    <div class="popup_card">
      <div class="popup_body">
        ${['ajax', 'off', 'on'].map(
          name => html`<img src="img/webp/${name}.webp" id="${name}_popup" hidden width="35" height="35" alt="">`,
        )}
        <p id="tmp_txt_1"></p>
      </div>
    </div>
  </dialog>`

const popups = {
  ajaxpage: spinner,
  ajaxpage_parent: spinner,
  tmp1: () => messagePopup('warning'),
  tmp2: popupWithHiddenPictures,
  tmp3: () => messagePopup('settingsChange'),
  tmp3_parent: () => messagePopup('settingsChange', '', true),
  tmp4: () => messagePopup('missingInformation'),
}

/** Creates a popup with an empty message, without opening it. */
const createPopup = (name: string): Element | null => {
  if (!Object.hasOwn(popups, name)) return null
  const fragment = document.createDocumentFragment()
  render(popups[name as keyof typeof popups](), fragment)
  return fragment.firstElementChild
}

export { createPopup as fonction_AficheMsgPopUP }
