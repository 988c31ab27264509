// Creates popups by the names in the platform's documentation. The app itself calls `showMessage` instead.
import { html, nothing, render } from 'lit-html'
import { popup, popupKinds } from './popup'

const hiddenPicture = (id: string, file: string) =>
  html`<img src="img/webp/${file}" id=${id} hidden width="35" height="35" alt="">`

const spinnerPopup = () => html`<div id="IDajaxpage" role="status"></div>`

const popups = {
  ajaxpage: spinnerPopup,
  ajaxpage_parent: spinnerPopup,
  tmp1: () => popup(popupKinds.warning()),
  tmp2: () => {
    const pictures = [
      hiddenPicture('ajax_popup', 'ajax.webp'),
      hiddenPicture('off_popup', 'off.webp'),
      hiddenPicture('on_popup', 'on.webp'),
    ]
    return popup({ id: 'tmp2', header: nothing, pictures })
  },
  tmp3: () => popup(popupKinds.settingsChange()),
  tmp3_parent: () => popup(popupKinds.settingsChangeFromHeader()),
  tmp4: () => popup(popupKinds.missingInformation()),
}

/** Creates a popup with an empty message, without opening it. */
const createPopup = (name: string): Element | null => {
  if (!Object.hasOwn(popups, name)) return null
  const fragment = document.createDocumentFragment()
  render(popups[name as keyof typeof popups](), fragment)
  return fragment.firstElementChild
}

export { createPopup as fonction_AficheMsgPopUP }
