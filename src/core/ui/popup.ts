// Messages in front of a screen: popups, which cover it completely, and alerts, which are small dialogs.
import { html, nothing, render, type TemplateResult } from 'lit-html'
import { localized } from '../langjs'
import { button } from './buttons'
import { openDialog } from './dialog'
import { uiText } from './uiTexts'

const titles = {
  fr: { warning: 'Attention', settingsChange: 'Changement de paramètres' },
  ar: { warning: 'تنبيه', settingsChange: 'تغيير في الإعدادات' },
  en: { warning: 'warning', settingsChange: 'Change in settings' },
}

interface PopupParts {
  /** The id in the platform's documentation. */
  id: string
  header: unknown
  pictures: unknown
}

const titleBar = (title: keyof typeof titles.fr) => html`<h2 class="popup_title">${localized(titles)[title]}</h2>`
const picture = (file: string) => html`<img src="img/webp/${file}" width="35" height="35" alt="">`

const settingsChange = () => ({ header: titleBar('settingsChange'), pictures: picture('ajax.webp') })

/** What each kind of popup shows above its message. */
export const popupKinds = {
  warning: () => ({ id: 'tmp1', header: titleBar('warning'), pictures: picture('off.webp') }),
  settingsChange: () => ({ id: 'tmp3', ...settingsChange() }),
  /** For the shell's header, which opens the popup in front of the screen below it. */
  settingsChangeFromHeader: () => ({ id: 'tmp3_parent', ...settingsChange() }),
  missingInformation: () => ({
    id: 'tmp4',
    header: html`<div class="popup_title light"><img src="img/webp/Nothing_360-380.png" width="53" alt=""></div>`,
    pictures: nothing,
  }),
} satisfies Record<string, () => PopupParts>

export const popup = ({ id, header, pictures }: PopupParts, message = ''): TemplateResult => html`
  <dialog id=${id} class="popup" role="alertdialog" aria-labelledby="tmp_txt_1">
    <div class="popup_card">
      ${header}
      <div class="popup_body">${pictures}<p id="tmp_txt_1">${message}</p></div>
    </div>
  </dialog>`

interface MessageOptions {
  /**
   * Whether any tap or key closes the popup. Otherwise, not even the back key closes it, and it stays until the app
   * opens the next screen.
   */
  closesOnTap?: boolean
  /** The document to cover, such as the screen below the shell's header. By default, the current screen. */
  documentToCover?: Document
}

export const showMessage = (
  kind: keyof typeof popupKinds,
  message: string,
  { closesOnTap = false, documentToCover }: MessageOptions = {},
): void => {
  const fragment = document.createDocumentFragment()
  render(popup(popupKinds[kind](), message), fragment)
  const dialog = fragment.firstElementChild as HTMLDialogElement
  if (closesOnTap) {
    dialog.onclick = () => dialog.close()
    dialog.onkeydown = () => dialog.close()
  } else {
    dialog.oncancel = event => event.preventDefault()
  }
  openDialog(dialog, documentToCover)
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
