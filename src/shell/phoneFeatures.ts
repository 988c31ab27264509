// Saves contacts, opens WhatsApp and shares the app. Screens call these functions through `mainWindow()`, because on phones,
// Capacitor's plugins work only in the shell's window.
import { html } from 'lit-html'
import { appName, appStorePage } from '../core/constants'
import { saveContact } from '../core/device/contacts'
import { openExternalPage, shareLink } from '../core/device/links'
import { toInternationalNumber } from '../core/formats/phoneNumbers'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { findContentFrame } from '../core/shell'
import { openAlert } from '../core/ui/popup'
import { announce } from '../core/ui/screenReaders'
import { uiText } from '../core/ui/texts/uiTexts'

export const openWhatsApp = (number: string, encodedText: string): void => {
  openExternalPage(`https://wa.me/${toInternationalNumber(number)}?text=${encodedText}`)
}

/** Saves a contact on the phone, for example "Plumber : Ali". The icon on the button then shows whether this has worked. */
export const addContact = async (kind: string, name: string, number: string, iconId: string): Promise<void> => {
  const icon = findContentFrame()?.contentDocument?.getElementById(iconId) as HTMLImageElement | null | undefined
  const isSavedOrSaving = icon?.hasAttribute('data-saved')
  if (isSavedOrSaving) return
  // Mark the icon before the contact is saved, so that a second tap has no effect.
  icon?.toggleAttribute('data-saved', true)
  const isSaved = await saveContact(`${kind} : ${name}`, number).then(
    () => true,
    () => false,
  )
  announce(uiText(isSaved ? 'done' : 'error'))
  if (!icon) return
  icon.src = isSaved ? 'img/svg/check3.svg' : 'img/svg/Close1.svg'
  // After a failure, the user can try again.
  icon.toggleAttribute('data-saved', isSaved)
}

const sendLinkText = {
  fr: 'Envoyez ce lien à vos amis\u00a0:',
  ar: 'أرسل هذا الرابط إلى أصدقائك:',
  en: 'Send this link to your friends:',
}

/** Shares the link to the app. If the browser can't share links, shows the link instead. */
export const shareApp = async (): Promise<void> => {
  const isShared = await shareLink(`${Lang_txt_G[txtG.appDownloadLink]} ${appName}`, appStorePage)
  if (isShared) return
  const address = new URL(appStorePage, window.location.href).href
  openAlert(html`${localized(sendLinkText)} <bdi dir="ltr">${address}</bdi>`)
}
