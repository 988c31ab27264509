// Messages in front of a screen: popups, which cover it completely, and alerts, which are small dialogs.
import { html, nothing, render } from 'lit-html'
import { localized } from '../langjs'
import { button } from './buttons'
import { openDialog } from './dialog'
import { uiText } from './texts/uiTexts'

type PopupKind = 'warning' | 'settingsChange' | 'missingInformation'

interface PopupHeading {
  /** The id in the platform's documentation. */
  id: string
  /** Without a title, the popup begins with the picture of empty screens. */
  title?: Record<'fr' | 'ar' | 'en', string>
  picture?: string
}

/** What the popups show above their message. */
const popupHeadings: Record<PopupKind, PopupHeading> = {
  warning: { id: 'tmp1', title: { fr: 'Attention', ar: 'تنبيه', en: 'warning' }, picture: 'off.webp' },
  settingsChange: {
    id: 'tmp3',
    title: { fr: 'Changement de paramètres', ar: 'تغيير في الإعدادات', en: 'Change in settings' },
    picture: 'ajax.webp',
  },
  missingInformation: { id: 'tmp4' },
}

const emptyPicture = html`<div class="popup_title light"><img src="img/webp/Nothing_360-380.png" width="53" alt=""></div>`

/** The id ends with "_parent" if a frame opens the popup in another frame. */
const messagePopup = (kind: PopupKind, message = '', isInOtherFrame = false) => {
  const { id, title, picture } = popupHeadings[kind]
  return html`
    <dialog id="${id}${isInOtherFrame ? '_parent' : ''}" class="popup" role="alertdialog" aria-labelledby="tmp_txt_1">
      <div class="popup_card">
        ${title ? html`<h2 class="popup_title">${localized(title)}</h2>` : emptyPicture}
        <div class="popup_body">
          ${picture ? html`<img src="img/webp/${picture}" width="35" height="35" alt="">` : nothing}
          <p id="tmp_txt_1">${message}</p>
        </div>
      </div>
    </dialog>`
}

interface MessageOptions {
  /**
   * Whether any tap or key closes the popup. Otherwise, not even the back key closes it, and it stays until the app
   * opens the next screen.
   */
  closesOnTap?: boolean
  /** For the shell's header, which covers the screen below it. By default, the popup covers the current screen. */
  documentToCover?: Document
}

export const showMessage = (
  kind: PopupKind,
  message: string,
  { closesOnTap = false, documentToCover }: MessageOptions = {},
): void => {
  const fragment = document.createDocumentFragment()
  render(messagePopup(kind, message, documentToCover !== undefined), fragment)
  const popup = fragment.firstElementChild as HTMLDialogElement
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

// ---- Popups by their names ----

// The platform's documentation defines a function that creates popups by their names. The app's own screens call
// `showMessage` instead, and never need some of these popups.

const documentedSpinner = () => html`<div id="IDajaxpage" role="status"></div>`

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

const documentedPopups = {
  ajaxpage: documentedSpinner,
  ajaxpage_parent: documentedSpinner,
  tmp1: () => messagePopup('warning'),
  tmp2: popupWithHiddenPictures,
  tmp3: () => messagePopup('settingsChange'),
  tmp3_parent: () => messagePopup('settingsChange', '', true),
  tmp4: () => messagePopup('missingInformation'),
}

/** Creates a popup with an empty message, without opening it. */
const createPopup = (name: string) => {
  if (!Object.hasOwn(documentedPopups, name)) return null
  const fragment = document.createDocumentFragment()
  render(documentedPopups[name as keyof typeof documentedPopups](), fragment)
  return fragment.firstElementChild
}

export { createPopup as fonction_AficheMsgPopUP }
