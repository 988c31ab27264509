// Popups over the whole screen. Whoever adds one fills its slots by their ids, always as text.
import { html, nothing, render } from 'lit-html'
import { button } from './buttons'
import { openDialog } from './dialog'
import { word } from './words'

const picture = (name: string, id?: string, hidden = false) =>
  html`<img src="img/webp/${name}" id=${id ?? nothing} ?hidden=${hidden} width="35" height="35" alt="">`

const message = (id: string, bar: unknown, pictures: unknown) => html`
  <dialog id=${id} class="popup" role="alertdialog" aria-labelledby="tmp_txt_1">
    <div class="popup_card">
      ${bar}
      <div class="popup_body">${pictures}<p id="tmp_txt_1"></p></div>
    </div>
  </dialog>`

const title = (text: string) => html`<h2 class="popup_title">${text}</h2>`
const settingsChange = (id: string) => message(id, title(word('settingsChange')), picture('ajax.webp'))

interface AdTaps {
  action?: () => void
  close?: () => void
}

const ad = (kind: 'txte' | 'img' | 'youtube', content: unknown, { action, close }: AdTaps) => html`
  <dialog id="${kind}pub_parent_txte" class="popup popup_ad popup_${kind}" aria-labelledby="${kind}pub_titel">
    <span id="${kind}pub_parent_txte_exist" hidden>y</span>
    <div id="${kind}pub_timeafichecolse_closeORaction" class="popup_ad_actions" hidden>
      <button type="button" id="${kind}btn_action_pub" class="button primary" @click=${action}></button>
      <button type="button" id="${kind}btn_close_pub" class="popup_close" @click=${close}>
        <img src="img/webp/off-80x80.webp" width="29" height="29" alt=${word('close')}>
      </button>
    </div>
    <div id="${kind}pub_timeafichecolse" class="popup_countdown" hidden></div>
    <div class="popup_card">
      <h2 id="${kind}pub_titel" class="popup_title"></h2>
      ${content}
    </div>
  </dialog>`

const popups = {
  ajaxpage: () => html`<div id="IDajaxpage" role="status"></div>`,
  ajaxpage_parent: () => html`<div id="IDajaxpage" role="status"></div>`,
  tmp1: () => message('tmp1', title(word('warning')), picture('off.webp')),
  tmp2: () =>
    message('tmp2', nothing, [
      picture('ajax.webp', 'ajax_popup', true),
      picture('off.webp', 'off_popup', true),
      picture('on.webp', 'on_popup', true),
    ]),
  tmp3: () => settingsChange('tmp3'),
  tmp3_parent: () => settingsChange('tmp3_parent'),
  tmp4: () =>
    message(
      'tmp4',
      html`<div class="popup_title light"><img src="img/webp/Nothing_360-380.png" width="53" alt=""></div>`,
      nothing,
    ),
  txtepub_parent_txte: (taps: AdTaps) => ad('txte', html`<p id="txtepub_txt_1" class="popup_body"></p>`, taps),
  imgpub_parent_txte: (taps: AdTaps) => ad('img', html`<img id="imgpub_txt_1" width="352" alt="">`, taps),
  youtubepub_parent_txte: (taps: AdTaps) =>
    ad(
      'youtube',
      html`<a id="youtubepub_txt_2" target="_blank" rel="noopener"><img id="youtubepub_txt_1" width="352" alt=""></a>`,
      taps,
    ),
}

export type PopupKind = keyof typeof popups

/** The popup of a kind, for `openDialog`; an unknown kind gives nothing. */
export const fonction_AficheMsgPopUP = (kind: string, taps: AdTaps = {}): HTMLDialogElement | undefined => {
  if (!Object.hasOwn(popups, kind)) return
  const drawn = document.createDocumentFragment()
  render(popups[kind as PopupKind](taps), drawn)
  return drawn.firstElementChild as HTMLDialogElement
}

interface Message {
  /** What only informs goes away by a tap anywhere or by any key; the others lead on by themselves. */
  closes?: boolean
  page?: Document
}

/** Says something over the whole screen. */
export const showMessage = (
  kind: 'tmp1' | 'tmp3' | 'tmp3_parent' | 'tmp4',
  text: string,
  { closes = false, page }: Message = {},
) => {
  const popup = fonction_AficheMsgPopUP(kind) as HTMLDialogElement
  popup.querySelector('#tmp_txt_1')?.replaceChildren(text)
  if (closes) popup.onclick = popup.onkeydown = () => popup.close()
  else popup.oncancel = event => event.preventDefault()
  openDialog(popup, page)
}

/** Says something that the person puts away by themselves. */
export const tell = (text: unknown) => {
  const box = document.createElement('dialog')
  box.className = 'tell'
  box.setAttribute('aria-labelledby', 'tell_text')
  render(html`<p id="tell_text">${text}</p>${button(word('close'), () => box.close(), { kind: 'secondary' })}`, box)
  openDialog(box)
  return box
}
