// Displays an advertisement as a popup over the whole shell. The user can close it or open its page when the countdown has
// ended. Without a page, it then closes by itself.
import { render } from 'lit-html'
import { openExternalPage } from '../core/device/links'
import { Function_PUBPOPUPYouTube as playVideo } from '../core/device/video'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { ask } from '../core/request/ask'
import { persistent } from '../core/storage/stores'
import { type AdvertisementKind, advertisementDialog } from '../core/ui/advertisement'
import { openDialog } from '../core/ui/dialog'
import { withLtrNumbers } from '../core/ui/feedback'
import type { Decoded } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { ADSCountClick, advertisementGoneCode, popupRecord } from '../core/wire/shell'
import { isAdvertisementShown } from './isAdvertisementShown'
import { openNewsTarget } from './localNotifications'
import { waitUntilUserIsFree } from './waitUntilUserIsFree'

type Advertisement = Decoded<typeof popupRecord>

/** Clears the stored advertisement, because the next start would show it again. */
const clearStoredAdvertisement = () => {
  persistent.isAdvertisementOpen = 'n'
  persistent.advertisement = ''
  persistent.advertisementAction = ''
}

const fonction_btn_close_pub = (popup: HTMLDialogElement) => {
  // If the popup is already closed, the stored advertisement may be the next one.
  if (!popup.open) return
  clearStoredAdvertisement()
  popup.close()
}

/** Closes the popup and opens what it advertises: a web page or a screen of the app. */
const fonction_btn_action_pub = async (popup: HTMLDialogElement, { id, audience, action }: Advertisement) => {
  const [kind, target = ''] = action.split('<_-_>')
  fonction_btn_close_pub(popup)
  if (kind !== 'url' && kind !== 'data') return
  const { code } = await ask(ADSCountClick, () => ({ id, audience }), { codes: [successCode, advertisementGoneCode] })
  if (code === advertisementGoneCode) return
  if (kind === 'url') {
    const isWebPage = /^https?:/i.test(target)
    if (isWebPage) openExternalPage(target)
    return
  }
  const [screen = '', ...screenAction] = target.split('<___>')
  openNewsTarget(screen, screenAction.join('<___>'), true)
}

/** Functions that fill in the content of each kind of advertisement. */
const fillContent: Record<AdvertisementKind, (ad: Advertisement, findPart: (id: string) => HTMLElement) => void> = {
  txte: ({ option }, findPart) => {
    render(withLtrNumbers(option.content), findPart('pub_txt_1'))
  },
  img: ({ option }, findPart) => {
    const image = findPart('pub_txt_1') as HTMLImageElement
    image.src = option.content
  },
  youtube: ({ option }, findPart) => {
    const videoId = encodeURIComponent(option.content)
    const link = findPart('pub_txt_2') as HTMLAnchorElement
    const preview = findPart('pub_txt_1') as HTMLImageElement
    link.href = `https://www.youtube.com/embed/${videoId}`
    preview.src = `https://img.youtube.com/vi/${videoId}/0.jpg`
    playVideo(option.fullScreen, option.content, link)
  },
}

const display = (ad: Advertisement) => {
  const { title, option, action } = ad
  const kind = ad.type as AdvertisementKind
  const popup = advertisementDialog(kind, {
    onAction: () => void fonction_btn_action_pub(popup, ad),
    onClose: () => fonction_btn_close_pub(popup),
  })
  const findPart = (id: string) => popup.querySelector(`#${kind}${id}`) as HTMLElement
  const countdown = findPart('pub_timeafichecolse')
  const buttons = findPart('pub_timeafichecolse_closeORaction')
  render(withLtrNumbers(title), findPart('pub_titel'))
  findPart('btn_action_pub').textContent = Lang_txt_G[txtG.goToAd]
  fillContent[kind](ad, findPart)

  let secondsLeft = Number(option.seconds)
  /** Shows the remaining seconds, or the buttons when the countdown has ended. */
  const updateCountdown = () => {
    countdown.textContent = String(secondsLeft)
    countdown.hidden = secondsLeft <= 0
    buttons.hidden = secondsLeft > 0
  }
  // Without a countdown, the user may end the app instead of closing the popup.
  if (secondsLeft === 0) clearStoredAdvertisement()
  updateCountdown()
  popup.oncancel = event => {
    event.preventDefault()
    if (!buttons.hidden) fonction_btn_close_pub(popup)
  }
  openDialog(popup)
  const timer = setInterval(() => {
    secondsLeft--
    if (secondsLeft > 0) return updateCountdown()
    clearInterval(timer)
    const hasNoPage = action === 'vide'
    if (hasNoPage) fonction_btn_close_pub(popup)
    else updateCountdown()
  }, 1000)
}

/** Returns undefined if the app can't display this kind of advertisement, or could never close it. */
const readAdvertisement = (record: string) => {
  const ad = popupRecord.read(record)
  const isKnownKind = Object.hasOwn(fillContent, ad.type)
  const hasValidCountdown = /^\d+$/.test(ad.option.seconds)
  return isKnownKind && hasValidCountdown ? ad : undefined
}

export const showAdvertisement = (record: string) => {
  const ad = readAdvertisement(record)
  if (!ad || isAdvertisementShown()) return
  persistent.isAdvertisementOpen = 'y'
  persistent.advertisement = record
  persistent.advertisementAction = ad.action
  display(ad)
}

/** Shows an advertisement again if the app has ended before the user could close it. */
export const resumeAdvertisement = async () => {
  if (!isAdvertisementShown()) return
  await waitUntilUserIsFree()
  const ad = readAdvertisement(persistent.advertisement)
  if (ad) display(ad)
  else clearStoredAdvertisement()
}
