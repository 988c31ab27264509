// The functions that screens call through `mainWindow()`. Calls are queued until the shell is ready.
import { html } from 'lit-html'
import { appName, appStorePage } from '../core/constants'
import { saveContact } from '../core/device/contacts'
import { dialNumber, openExternalPage } from '../core/device/links'
import { shareLink } from '../core/device/share'
import { toInternationalNumber } from '../core/formats/phoneNumbers'
import { findContentFrame } from '../core/frames'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import type { Shell } from '../core/shell'
import { openAlert } from '../core/ui/popup'
import { announce } from '../core/ui/screenReaders'
import { uiText } from '../core/ui/texts/uiTexts'
import { showAdvertisement } from './advertisement'
import { showNotifications } from './showNotifications'

const openWhatsApp = (number: string, encodedText: string) =>
  openExternalPage(`https://wa.me/${toInternationalNumber(number)}?text=${encodedText}`)

/** Saves a contact on the phone, for example "Plumber : Ali". The icon on the button then shows whether this has worked. */
const addContact = async (kind: string, name: string, number: string, iconId: string) => {
  const icon = findContentFrame()?.contentDocument?.getElementById(iconId) as HTMLImageElement | null | undefined
  const isSavedOrSaving = icon?.dataset.saved === 'y'
  if (isSavedOrSaving) return
  // Mark the icon before the contact is saved, so that a second tap has no effect.
  if (icon) icon.dataset.saved = 'y'
  const isSaved = await saveContact(`${kind} : ${name}`, number).then(
    () => true,
    () => false,
  )
  announce(uiText(isSaved ? 'done' : 'error'))
  if (!icon) return
  icon.src = isSaved ? 'img/svg/check3.svg' : 'img/svg/Close1.svg'
  // After a failure, the user can try again.
  if (!isSaved) delete icon.dataset.saved
}

const sendLinkText = {
  fr: 'Envoyez ce lien à vos amis\u00a0:',
  ar: 'أرسل هذا الرابط إلى أصدقائك:',
  en: 'Send this link to your friends:',
}

/** Shares the link to the app. If the browser can't share links, shows the link instead. */
const shareApp = async () => {
  const isShared = await shareLink(`${Lang_txt_G[txtG.appDownloadLink]} ${appName}`, appStorePage)
  if (isShared) return
  const address = new URL(appStorePage, window.location.href).href
  openAlert(html`${localized(sendLinkText)} <bdi dir="ltr">${address}</bdi>`)
}

let resolveReady = () => {}
const shellReady = new Promise<void>(resolve => {
  resolveReady = resolve
})
export const markShellAsReady = (): void => resolveReady()

const whenReady =
  <Values extends unknown[]>(run: (...values: Values) => unknown) =>
  (...values: Values) => {
    // Only log errors: usually the user has cancelled the action, or the phone doesn't support it.
    void shellReady.then(() => run(...values)).catch(error => console.warn(error))
  }

Object.assign(window, {
  phonecall_globalfonction: whenReady(dialNumber),
  whatsapp_globalfonction: whenReady(openWhatsApp),
  addcontacts_globalfonction: whenReady(addContact),
  socialsharing_globalfonction: whenReady(shareApp),
  NOTIFICATION_globalfonction: whenReady(showNotifications),
  PUBPOPUP_globalfonction: whenReady(showAdvertisement),
} satisfies Shell)
