// Popups over the whole screen. Whoever adds one fills its slots by their ids, always as text.
import { html, nothing, render } from 'lit-html'
import { localized } from '../langjs'
import { button } from './buttons'
import { openDialog } from './dialog'
import { uiText } from './uiTexts'

const titles = {
  fr: { warning: 'Attention', settingsChange: 'Changement de paramètres' },
  ar: { warning: 'تنبيه', settingsChange: 'تغيير في الإعدادات' },
  en: { warning: 'warning', settingsChange: 'Change in settings' },
}

const picture = (name: string, id?: string, hidden = false) =>
  html`<img src="img/webp/${name}" id=${id ?? nothing} ?hidden=${hidden} width="35" height="35" alt="">`

const message = (id: string, bar: unknown, pictures: unknown) => html`
  <dialog id=${id} class="popup" role="alertdialog" aria-labelledby="tmp_txt_1">
    <div class="popup_card">
      ${bar}
      <div class="popup_body">${pictures}<p id="tmp_txt_1"></p></div>
    </div>
  </dialog>`

const title = (of: keyof typeof titles.fr) => html`<h2 class="popup_title">${localized(titles)[of]}</h2>`
const settingsChange = (id: string) => message(id, title('settingsChange'), picture('ajax.webp'))

const popups = {
  ajaxpage: () => html`<div id="IDajaxpage" role="status"></div>`,
  ajaxpage_parent: () => html`<div id="IDajaxpage" role="status"></div>`,
  tmp1: () => message('tmp1', title('warning'), picture('off.webp')),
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
}

/** The popup of a kind, for `openDialog`; an unknown kind gives nothing. */
export const fonction_AficheMsgPopUP = (kind: string): HTMLDialogElement | undefined => {
  if (!Object.hasOwn(popups, kind)) return
  const drawn = document.createDocumentFragment()
  render(popups[kind as keyof typeof popups](), drawn)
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
export const openAlert = (text: unknown, way: unknown = nothing) => {
  const box = document.createElement('dialog')
  box.className = 'tell'
  box.setAttribute('aria-labelledby', 'tell_text')
  render(
    html`<p id="tell_text">${text}</p>${way}${button(uiText('close'), () => box.close(), { kind: 'secondary' })}`,
    box,
  )
  openDialog(box)
  return box
}
