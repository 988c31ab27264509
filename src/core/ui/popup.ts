// Messages in front of a screen: popups, which cover it completely, and alerts, which are small dialogs.
import { html, nothing, render, type TemplateResult } from 'lit-html'
import { localized } from '../langjs'
import { button } from './buttons'
import { openDialog } from './dialog'
import { uiText } from './texts/uiTexts'

export const createElement = (markup: TemplateResult) => {
  const fragment = document.createDocumentFragment()
  render(markup, fragment)
  return fragment.firstElementChild as HTMLElement
}

/** What the popups show above their message. Without a title, they begin with the picture of empty screens. */
const popupHeadings = {
  warning: { id: 'tmp1', title: { fr: 'Attention', ar: 'تنبيه', en: 'warning' }, picture: 'off.webp' },
  settingsChange: {
    id: 'tmp3',
    title: { fr: 'Changement de paramètres', ar: 'تغيير في الإعدادات', en: 'Change in settings' },
    picture: 'ajax.webp',
  },
  missingInformation: { id: 'tmp4', title: undefined, picture: undefined },
}
type PopupKind = keyof typeof popupHeadings

const emptyPicture = html`<div class="popup_title light"><img src="img/webp/Nothing_360-380.png" width="53" alt=""></div>`

export const messagePopup = (kind: PopupKind, message = '') => {
  const { id, title, picture } = popupHeadings[kind]
  return createElement(html`
    <dialog id=${id} class="popup" role="alertdialog" aria-labelledby="tmp_txt_1">
      <div class="popup_card">
        ${title ? html`<h2 class="popup_title">${localized(title)}</h2>` : emptyPicture}
        <div class="popup_body">
          ${picture ? html`<img src="img/webp/${picture}" width="35" height="35" alt="">` : nothing}
          <p id="tmp_txt_1">${message}</p>
        </div>
      </div>
    </dialog>`) as HTMLDialogElement
}

/** Any tap or key closes the popup. */
export const showMessage = (kind: PopupKind, message: string): void => {
  const popup = messagePopup(kind, message)
  popup.onclick = () => popup.close()
  popup.onkeydown = () => popup.close()
  openDialog(popup)
}

/** Not even the back key closes the popup. */
export const showMessageUntilNextScreen = (kind: PopupKind, message: string): void => {
  const popup = messagePopup(kind, message)
  popup.oncancel = event => event.preventDefault()
  openDialog(popup)
}

export const openAlert = (text: string): void => {
  const dialog = document.createElement('dialog')
  dialog.className = 'alert'
  dialog.setAttribute('aria-labelledby', 'tell_text')
  const closeButton = button(uiText('close'), () => dialog.close(), { kind: 'secondary' })
  render(html`<p id="tell_text">${text}</p>${closeButton}`, dialog)
  openDialog(dialog)
}
