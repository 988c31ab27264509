// Displays an advertisement as a popup over the whole shell. After a countdown, the user can close the advertisement or
// open its page. If it has no page, it closes by itself.
import { render } from 'lit-html'
import { openExternalPage } from '../core/device/links'
import { playVideo } from '../core/device/video'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { type AdvertisementKind, advertisementDialog } from '../core/ui/advertisement'
import { openDialog } from '../core/ui/dialog'
import { markNumbersAsLtr } from '../core/ui/feedback'
import type { Decoded } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { advertisementGoneCode, countAdvertisementTapRequest, popupRecord } from '../core/wire/shell'
import { isAdvertisementShown } from './isAdvertisementShown'
import { openNotificationOrAdScreen } from './localNotifications'
import { waitUntilUserIsIdle } from './waitUntilUserIsIdle'

type Advertisement = Decoded<typeof popupRecord>

/** The `action` of an advertisement that leads to no page. */
const noAction = 'vide'

/**
 * Stores an advertisement when it opens, so that the next start of the app can show it again. The app never reads the stored
 * `action`, but the platform's documentation requires it.
 */
const storeAdvertisement = (encodedAdvertisement: string, action: string) => {
  persistent.isAdvertisementOpen = 'y'
  persistent.advertisement = encodedAdvertisement
  persistent.advertisementAction = action
}

/** Clears the stored advertisement, so that the next start of the app doesn't show it again. */
const clearStoredAdvertisement = () => {
  persistent.isAdvertisementOpen = 'n'
  persistent.advertisement = ''
  persistent.advertisementAction = ''
}

/**
 * Closes the popup of an advertisement, and clears the stored advertisement. Does nothing if the popup is already closed,
 * because a newer advertisement may be stored by now.
 */
const closeAdvertisement = (popup: HTMLDialogElement): void => {
  if (!popup.open) return
  clearStoredAdvertisement()
  popup.close()
}

/** Opens the web page that an advertisement leads to. Ignores other addresses, which could contain scripts. */
const openAdvertisedWebPage = (address: string) => {
  const isWebPage = /^https?:/i.test(address)
  if (isWebPage) openExternalPage(address)
}

/**
 * Opens the screen of the app that an advertisement leads to. `link` consists of the screen's name, a separator, and the item
 * to show there, which can contain the same separator.
 */
const openAdvertisedScreen = (link: string) => {
  const separator = '<___>'
  const [screenName = '', ...itemParts] = link.split(separator)
  openNotificationOrAdScreen(screenName, itemParts.join(separator), { isAdvertisement: true })
}

/**
 * Asks the servers to count a tap on an advertisement. If the advertisement has ended, they return
 * `advertisementGoneCode`.
 */
const countTap = ({ id, audience }: Advertisement) =>
  sendRequest(countAdvertisementTapRequest, () => ({ id, audience }), { codes: [successCode, advertisementGoneCode] })

/** Closes the popup, and opens what is advertised: a web page ("url") or a screen of the app ("data"). */
const openAdvertisedPage = async (popup: HTMLDialogElement, ad: Advertisement): Promise<void> => {
  const separator = '<_-_>'
  const [kind, link = ''] = ad.action.split(separator)
  closeAdvertisement(popup)
  if (kind !== 'url' && kind !== 'data') return
  // If the servers don't respond, `countTap` never resolves, so nothing opens.
  const { code } = await countTap(ad)
  const hasEnded = code === advertisementGoneCode
  if (hasEnded) return
  if (kind === 'url') openAdvertisedWebPage(link)
  else openAdvertisedScreen(link)
}

/**
 * For each kind of advertisement, the function that fills in the popup's content: a text, an image or a video.
 * `findPart` returns an element of the popup.
 */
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

/**
 * Creates the popup of an advertisement. All ids in the popup begin with the kind of advertisement, as in
 * "imgpub_titel" for an image.
 */
const createAdvertisementPopup = (ad: Advertisement) => {
  const kind = ad.type as AdvertisementKind
  const popup = advertisementDialog(kind, {
    onAction: () => void openAdvertisedPage(popup, ad),
    onClose: () => closeAdvertisement(popup),
  })
  const findPart = (idWithoutKind: string) => popup.querySelector(`#${kind}${idWithoutKind}`) as HTMLElement
  const title = findPart('pub_titel')
  const openPageButton = findPart('btn_action_pub')
  render(markNumbersAsLtr(ad.title), title)
  openPageButton.textContent = Lang_txt_G[txtG.goToAd]
  fillContentByKind[kind](ad, findPart)
  return {
    popup,
    countdown: findPart('pub_timeafichecolse'),
    buttons: findPart('pub_timeafichecolse_closeORaction'),
  }
}

type PopupParts = ReturnType<typeof createAdvertisementPopup>

/** Shows the remaining seconds in the popup. When none remain, shows the popup's buttons instead. */
const showSecondsOrButtons = ({ countdown, buttons }: PopupParts, secondsLeft: number) => {
  const hasEnded = secondsLeft <= 0
  countdown.textContent = String(secondsLeft)
  countdown.hidden = hasEnded
  buttons.hidden = !hasEnded
}

/** Calls `onTick` every second with the remaining seconds, until none remain. */
const startCountdown = (seconds: number, onTick: (secondsLeft: number) => void) => {
  let secondsLeft = seconds
  // Even if `seconds` is 0, the user sees the advertisement for a second before `onTick(-1)` may close it.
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

/** Shows an advertisement with its countdown, and then with buttons to close it or to open its page. */
const displayAdvertisement = (ad: Advertisement) => {
  const popupParts = createAdvertisementPopup(ad)
  const { popup } = popupParts
  const seconds = Number(ad.option.seconds)
  const hasCountdown = seconds > 0
  const hasPage = ad.action !== noAction
  // An advertisement with a countdown stays stored until it is closed. Otherwise, users could skip it by restarting the app.
  if (!hasCountdown) clearStoredAdvertisement()
  showSecondsOrButtons(popupParts, seconds)
  closeWithBackKey(popupParts)
  openDialog(popup)
  // Start this even without a countdown: after a second, it closes an advertisement that has no page.
  startCountdown(seconds, secondsLeft => {
    const hasEnded = secondsLeft <= 0
    if (hasEnded && !hasPage) closeAdvertisement(popup)
    else showSecondsOrButtons(popupParts, secondsLeft)
  })
}

/**
 * Decodes an advertisement. Returns undefined if the app can't display it, or if its countdown isn't a number: the user could
 * then never close it.
 */
const readAdvertisement = (encodedAd: string) => {
  const ad = popupRecord.read(encodedAd)
  const isKnownKind = Object.hasOwn(fillContentByKind, ad.type)
  const hasValidCountdown = /^\d+$/.test(ad.option.seconds)
  return isKnownKind && hasValidCountdown ? ad : undefined
}

/** Shows a new advertisement, unless another one is open. */
export const showAdvertisement = (encodedAd: string): void => {
  const ad = readAdvertisement(encodedAd)
  if (!ad || isAdvertisementShown()) return
  storeAdvertisement(encodedAd, ad.action)
  displayAdvertisement(ad)
}

/** Shows the stored advertisement again if the app was closed while the advertisement was open. */
export const reopenUndismissedAdvertisement = async (): Promise<void> => {
  if (!isAdvertisementShown()) return
  await waitUntilUserIsIdle()
  const ad = readAdvertisement(persistent.advertisement)
  if (ad) displayAdvertisement(ad)
  else clearStoredAdvertisement()
}

// Exported under the names that the platform's documentation uses.
export { closeAdvertisement as fonction_btn_close_pub, openAdvertisedPage as fonction_btn_action_pub }
