// What the shell does for the screens inside it. It can be asked from the first moment on; whatever comes before the
// shell is ready waits for it.
import { html } from 'lit-html'
import { Apk_PlayStors, name_aplication } from '../core/constants'
import { saveContact } from '../core/device/contacts'
import { dialNumber, openExternalPage } from '../core/device/links'
import { shareLink } from '../core/device/share'
import { toInternationalNumber } from '../core/formats/phoneNumbers'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { contentFrame } from '../core/navigation'
import type { Shell } from '../core/shell'
import { announce } from '../core/ui/liveRegion'
import { openAlert } from '../core/ui/popup'
import { uiText } from '../core/ui/uiTexts'
import { showAdvertisement } from './advertisement'
import { showNotifications } from './localNotifications'

const clickToChat = 'https://wa.me/'

const addContact = async (kind: string, name: string, number: string, markerId: string) => {
  const marker = contentFrame()?.contentDocument?.getElementById(markerId) as HTMLImageElement | null | undefined
  // A second tap would save them twice.
  if (marker?.dataset.saved) return
  if (marker) marker.dataset.saved = 'y'
  const saved = await saveContact(`${kind} : ${name}`, number).then(
    () => true,
    () => false,
  )
  announce(uiText(saved ? 'done' : 'error'))
  if (!marker) return
  marker.src = saved ? 'img/svg/check3.svg' : 'img/svg/Close1.svg'
  if (!saved) delete marker.dataset.saved
}

const sendLink = {
  fr: 'Envoyez ce lien à vos amis\u00a0:',
  ar: 'أرسل هذا الرابط إلى أصدقائك:',
  en: 'Send this link to your friends:',
}

const shareApp = async () => {
  if (await shareLink(`${Lang_txt_G[txtG.appDownloadLink]} ${name_aplication}`, Apk_PlayStors)) return
  openAlert(html`${localized(sendLink)} <bdi dir="ltr">${new URL(Apk_PlayStors, window.location.href).href}</bdi>`)
}

let open = () => {}
const ready = new Promise<void>(resolve => {
  open = resolve
})
export const markShellReady = () => open()

const whenReady =
  <Values extends unknown[]>(run: (...values: Values) => unknown) =>
  (...values: Values) => {
    // The person turned back, or the phone can't: neither is told.
    void ready.then(() => run(...values)).catch(reason => console.warn(reason))
  }

Object.assign(window, {
  phonecall_globalfonction: whenReady(dialNumber),
  whatsapp_globalfonction: whenReady((number, text) =>
    openExternalPage(`${clickToChat}${toInternationalNumber(number)}?text=${text}`),
  ),
  addcontacts_globalfonction: whenReady(addContact),
  socialsharing_globalfonction: whenReady(shareApp),
  NOTIFICATION_globalfonction: whenReady(showNotifications),
  PUBPOPUP_globalfonction: whenReady(showAdvertisement),
} satisfies Shell)
