// Popups with a message, which cover the whole screen, and alerts, which are small dialogs.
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

const titleBar = (title: keyof typeof titles.fr) => html`<h2 class="popup_title">${localized(titles)[title]}</h2>`

/** A picture with an id is hidden at first. */
const picture = (file: string, id?: string) =>
  html`<img src="img/webp/${file}" id=${id ?? nothing} ?hidden=${id !== undefined} width="35" height="35" alt="">`

const messagePopup = (id: string, { header, pictures }: { header: unknown; pictures: unknown }) => html`
  <dialog id=${id} class="popup" role="alertdialog" aria-labelledby="tmp_txt_1">
    <div class="popup_card">
      ${header}
      <div class="popup_body">${pictures}<p id="tmp_txt_1"></p></div>
    </div>
  </dialog>`

const settingsChangePopup = (id: string) =>
  messagePopup(id, { header: titleBar('settingsChange'), pictures: picture('ajax.webp') })

/** The platform's documentation defines all of these names. The app's own screens only use those in `MessagePopupId`. */
const popups = {
  ajaxpage: () => html`<div id="IDajaxpage" role="status"></div>`,
  ajaxpage_parent: () => html`<div id="IDajaxpage" role="status"></div>`,
  tmp1: () => messagePopup('tmp1', { header: titleBar('warning'), pictures: picture('off.webp') }),
  tmp2: () =>
    messagePopup('tmp2', {
      header: nothing,
      pictures: [picture('ajax.webp', 'ajax_popup'), picture('off.webp', 'off_popup'), picture('on.webp', 'on_popup')],
    }),
  tmp3: () => settingsChangePopup('tmp3'),
  tmp3_parent: () => settingsChangePopup('tmp3_parent'),
  tmp4: () =>
    messagePopup('tmp4', {
      header: html`<div class="popup_title light"><img src="img/webp/Nothing_360-380.png" width="53" alt=""></div>`,
      pictures: nothing,
    }),
}

/** Creates a popup with an empty message, without opening it. */
const createPopup = (kind: string): HTMLDialogElement | undefined => {
  if (!Object.hasOwn(popups, kind)) return
  const fragment = document.createDocumentFragment()
  render(popups[kind as keyof typeof popups](), fragment)
  return fragment.firstElementChild as HTMLDialogElement
}

interface MessageOptions {
  /**
   * Whether any tap or key closes the popup. Otherwise, not even the back key closes it, and it stays until the app
   * opens the next screen.
   */
  closesOnTap?: boolean
  /** The document to cover, such as the screen below the shell's header. By default, the current screen. */
  documentToCover?: Document
}

/**
 * The ids of the popups that show a message. The id determines what is above the text:
 * - `tmp1`: the title "Warning".
 * - `tmp3`, or `tmp3_parent` if the shell's header opens the popup: the title "Change in settings".
 * - `tmp4`: the default picture of empty screens.
 */
type MessagePopupId = 'tmp1' | 'tmp3' | 'tmp3_parent' | 'tmp4'

export const showMessage = (
  popupId: MessagePopupId,
  text: string,
  { closesOnTap = false, documentToCover }: MessageOptions = {},
): void => {
  const popup = createPopup(popupId) as HTMLDialogElement
  popup.querySelector('#tmp_txt_1')?.replaceChildren(text)
  if (closesOnTap) {
    popup.onclick = () => popup.close()
    popup.onkeydown = () => popup.close()
  } else {
    popup.oncancel = event => event.preventDefault()
  }
  openDialog(popup, documentToCover)
}

export const openAlert = (text: unknown, otherButton: unknown = nothing): HTMLDialogElement => {
  const dialog = document.createElement('dialog')
  dialog.className = 'alert'
  dialog.setAttribute('aria-labelledby', 'tell_text')
  const closeButton = button(uiText('close'), () => dialog.close(), { kind: 'secondary' })
  render(html`<p id="tell_text">${text}</p>${otherButton}${closeButton}`, dialog)
  openDialog(dialog)
  return dialog
}

// Exported under the name that the platform's documentation uses.
export { createPopup as fonction_AficheMsgPopUP }
