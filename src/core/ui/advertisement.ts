// The popups that display advertisements. The caller finds their elements by id, fills in the texts and pictures, and
// shows the buttons when the countdown is over.
import { html, render } from 'lit-html'
import { uiText } from './uiTexts'

interface AdvertisementOptions {
  /** Called when the user taps the button that opens the advertised page. */
  onAction?: () => void
  onClose?: () => void
}

const contents = {
  txte: html`<p id="txtepub_txt_1" class="popup_body"></p>`,
  img: html`<img id="imgpub_txt_1" width="352" alt="">`,
  youtube: html`<a id="youtubepub_txt_2" target="_blank" rel="noopener"><img id="youtubepub_txt_1" width="352" alt=""></a>`,
}

export type AdvertisementKind = keyof typeof contents

const buttons = (kind: AdvertisementKind, { onAction, onClose }: AdvertisementOptions) => html`
  <div id="${kind}pub_timeafichecolse_closeORaction" class="popup_ad_actions" hidden>
    <button type="button" id="${kind}btn_action_pub" class="button primary" @click=${onAction}></button>
    <button type="button" id="${kind}btn_close_pub" class="popup_close" @click=${onClose}>
      <img src="img/webp/off-80x80.webp" width="29" height="29" alt=${uiText('close')}>
    </button>
  </div>`

/** The platform's documentation defines the hidden "y" (yes): this kind of popup exists. The app never reads it. */
const advertisementPopup = (kind: AdvertisementKind, options: AdvertisementOptions) => html`
  <dialog id="${kind}pub_parent_txte" class="popup popup_ad popup_${kind}" aria-labelledby="${kind}pub_titel"
    aria-describedby="${kind}pub_txt_1">
    <span id="${kind}pub_parent_txte_exist" hidden>y</span>
    <div class="popup_ad_controls" aria-live="polite">${buttons(kind, options)}</div>
    <div id="${kind}pub_timeafichecolse" class="popup_countdown" hidden></div>
    <div class="popup_card">
      <h2 id="${kind}pub_titel" class="popup_title"></h2>
      ${contents[kind]}
    </div>
  </dialog>`

/** Creates the popup without opening it. */
export const advertisementDialog = (kind: AdvertisementKind, options: AdvertisementOptions = {}): HTMLDialogElement => {
  const fragment = document.createDocumentFragment()
  render(advertisementPopup(kind, options), fragment)
  return fragment.firstElementChild as HTMLDialogElement
}
