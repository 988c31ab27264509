// Displays an advertisement as a popup over the whole shell. After a countdown, the user can close the advertisement or
// open its page. If it has no page, it closes by itself.
import { render } from 'lit-html'
import { openExternalPage } from '../core/device/links'
import { playVideo } from '../core/device/video'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { findContentFrame } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { type AdvertisementKind, advertisementDialog } from '../core/ui/advertisement'
import { openDialog } from '../core/ui/dialog'
import { markNumbersAsLtr } from '../core/ui/textToHtml'
import type { Decoded } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { advertisementGoneCode, countAdvertisementTapRequest, popupRecord } from '../core/wire/shell'
import { hasUndismissedAdvertisement } from './hasUndismissedAdvertisement'
import { openNotificationOrAdScreen } from './localNotifications'
import { waitUntilUserIsIdle } from './waitUntilUserIsIdle'

type Advertisement = Decoded<typeof popupRecord>

/**
 * The next start of the app can then show the advertisement again. The app never reads the stored `action`, but the
 * platform's documentation requires it.
 */
const storeAdvertisement = (encodedAdvertisement: string, action: string) => {
  persistent.isAdvertisementOpen = 'y'
  persistent.advertisement = encodedAdvertisement
  persistent.advertisementAction = action
}

const clearStoredAdvertisement = () => {
  persistent.isAdvertisementOpen = 'n'
  persistent.advertisement = ''
  persistent.advertisementAction = ''
}

/** If the popup is already closed, a newer advertisement may be stored by now, so this does nothing. */
const closeAdvertisement = (popup: HTMLDialogElement): void => {
  if (!popup.open) return
  clearStoredAdvertisement()
  popup.close()
}

/** `link` is the screen's name, a separator, and the item to show there, which can contain the same separator. */
const openAdvertisedScreen = (link: string) => {
  const separator = '<___>'
  const [screenName = '', ...itemParts] = link.split(separator)
  openNotificationOrAdScreen(screenName, itemParts.join(separator), { isAdvertisement: true })
}

/** Closes the popup, and opens what is advertised: a web page ("url") or a screen of the app ("data"). */
const openAdvertisedPage = async (popup: HTMLDialogElement, { action, id, audience }: Advertisement): Promise<void> => {
  const separator = '<_-_>'
  const [kind, link = ''] = action.split(separator)
  closeAdvertisement(popup)
  if (kind !== 'url' && kind !== 'data') return
  const screenAtTap = findContentFrame()?.contentDocument
  // Count the tap. If the servers don't respond, this never resolves, so nothing opens.
  const { code } = await sendRequest(countAdvertisementTapRequest, () => ({ id, audience }), {
    codes: [successCode, advertisementGoneCode],
  })
  // The response can take many seconds, and the user may have opened another screen since.
  const hasLeftScreen = findContentFrame()?.contentDocument !== screenAtTap
  if (code === advertisementGoneCode || hasLeftScreen) return
  if (kind === 'data') return openAdvertisedScreen(link)
  // Ignore other addresses, which could contain scripts.
  const isWebPage = /^https?:/i.test(link)
  if (isWebPage) openExternalPage(link)
}

/** Fills in the popup's content. `findPart` returns an element of the popup. */
const fillContentByKind: Record<AdvertisementKind, (ad: Advertisement, findPart: (id: string) => HTMLElement) => void> =
  {
    txte: ({ option }, findPart) => {
      render(markNumbersAsLtr(option.content), findPart('pub_txt_1'))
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

/** All ids in the popup begin with the kind of advertisement, as in "imgpub_titel" for an image. */
const createAdvertisementPopup = (ad: Advertisement) => {
  const kind = ad.type as AdvertisementKind
  const popup = advertisementDialog(kind, {
    onAction: () => void openAdvertisedPage(popup, ad),
    onClose: () => closeAdvertisement(popup),
  })
  const findPart = (idWithoutKind: string) => popup.querySelector(`#${kind}${idWithoutKind}`) as HTMLElement
  render(markNumbersAsLtr(ad.title), findPart('pub_titel'))
  findPart('btn_action_pub').textContent = Lang_txt_G[txtG.goToAd]
  fillContentByKind[kind](ad, findPart)
  return {
    popup,
    countdown: findPart('pub_timeafichecolse'),
    buttons: findPart('pub_timeafichecolse_closeORaction'),
  }
}

type PopupParts = ReturnType<typeof createAdvertisementPopup>

const showSecondsOrButtons = ({ countdown, buttons }: PopupParts, secondsLeft: number) => {
  const hasEnded = secondsLeft <= 0
  countdown.textContent = String(secondsLeft)
  countdown.hidden = hasEnded
  buttons.hidden = !hasEnded
}

/** Calls `onTick` every second with the remaining seconds, until none remain. */
const startCountdown = (seconds: number, onTick: (secondsLeft: number) => void) => {
  let secondsLeft = seconds
  const timer = setInterval(() => {
    secondsLeft--
    if (secondsLeft <= 0) clearInterval(timer)
    onTick(secondsLeft)
  }, 1000)
}

/** Lets the phone's back key close the popup as soon as the popup's own buttons are visible. */
const closeWithBackKey = ({ popup, buttons }: PopupParts) => {
  popup.oncancel = event => {
    event.preventDefault()
    if (!buttons.hidden) closeAdvertisement(popup)
  }
}

const displayAdvertisement = (ad: Advertisement) => {
  const popupParts = createAdvertisementPopup(ad)
  const { popup } = popupParts
  const seconds = Number(ad.option.seconds)
  const hasCountdown = seconds > 0
  const hasPage = ad.action !== 'vide'
  // An advertisement with a countdown stays stored until it is closed. Otherwise, users could skip it by restarting the app.
  if (!hasCountdown) clearStoredAdvertisement()
  showSecondsOrButtons(popupParts, seconds)
  closeWithBackKey(popupParts)
  openDialog(popup)
  // Even without a countdown, the advertisement stays open for a second before it may close by itself.
  startCountdown(Math.max(seconds, 1), secondsLeft => {
    const hasEnded = secondsLeft <= 0
    if (hasEnded && !hasPage) closeAdvertisement(popup)
    else showSecondsOrButtons(popupParts, secondsLeft)
  })
}

/** If the countdown weren't a number, the user could never close the advertisement. */
const readAdvertisement = (encodedAd: string) => {
  const ad = popupRecord.read(encodedAd)
  const isKnownKind = Object.hasOwn(fillContentByKind, ad.type)
  const hasValidCountdown = /^\d+$/.test(ad.option.seconds)
  return isKnownKind && hasValidCountdown ? ad : undefined
}

export const showAdvertisement = (encodedAd: string): void => {
  const ad = readAdvertisement(encodedAd)
  if (!ad || hasUndismissedAdvertisement()) return
  storeAdvertisement(encodedAd, ad.action)
  displayAdvertisement(ad)
}

/** Shows the stored advertisement again if the app was closed while the advertisement was open. */
export const reopenUndismissedAdvertisement = async (): Promise<void> => {
  if (!hasUndismissedAdvertisement()) return
  await waitUntilUserIsIdle()
  const ad = readAdvertisement(persistent.advertisement)
  if (ad) displayAdvertisement(ad)
  else clearStoredAdvertisement()
}

// Exported under the names that the platform's documentation uses.
export { closeAdvertisement as fonction_btn_close_pub, openAdvertisedPage as fonction_btn_action_pub }
