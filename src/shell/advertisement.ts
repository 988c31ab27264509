// Displays an advertisement as a popup over the whole shell. After a countdown, the user can close the advertisement or
// open its page. If it has no page, it closes by itself.
import { openExternalPage } from '../core/device/links'
import { playVideo } from '../core/device/video'
import { findContentFrame } from '../core/frames'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { type AdvertisementKind, createAdvertisement, isAdvertisementKind } from '../core/ui/advertisement'
import { openDialog } from '../core/ui/dialog'
import type { Decoded } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { advertisementGoneCode, countAdvertisementTapRequest, popupRecord } from '../core/wire/shell'
import { hasUndismissedAdvertisement } from './hasUndismissedAdvertisement'
import { openNotificationOrAdScreen } from './openNotification'
import { waitUntilUserIsIdle } from './waitUntilUserIsIdle'

type Advertisement = Decoded<typeof popupRecord> & { type: AdvertisementKind }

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

const displayAdvertisement = (ad: Advertisement) => {
  let secondsLeft = Number(ad.option.seconds)
  const { popup, showSecondsLeft } = createAdvertisement(
    {
      kind: ad.type,
      title: ad.title,
      content: ad.option.content,
      actionLabel: Lang_txt_G[txtG.goToAd],
      onAction: () => void openAdvertisedPage(popup, ad),
      onClose: () => closeAdvertisement(popup),
    },
    secondsLeft,
  )
  if (ad.type === 'youtube') playVideo(ad.option.fullScreen, ad.option.content, popup.querySelector('a') as HTMLElement)
  // An advertisement with a countdown stays stored until it is closed. Otherwise, users could skip it by restarting the app.
  if (secondsLeft === 0) clearStoredAdvertisement()
  // The phone's back key closes the popup as soon as the popup's own buttons are visible.
  popup.oncancel = event => {
    event.preventDefault()
    if (secondsLeft === 0) closeAdvertisement(popup)
  }
  openDialog(popup)
  // Even without a countdown, the advertisement stays open for a second before it may close by itself.
  const timer = setInterval(() => {
    secondsLeft = Math.max(0, secondsLeft - 1)
    showSecondsLeft(secondsLeft)
    if (secondsLeft > 0) return
    clearInterval(timer)
    const hasPage = ad.action !== 'vide'
    if (!hasPage) closeAdvertisement(popup)
  }, 1000)
}

/** If the countdown weren't a number, the user could never close the advertisement. */
const readAdvertisement = (encodedAd: string): Advertisement | undefined => {
  const { type, ...ad } = popupRecord.read(encodedAd)
  const hasValidCountdown = /^\d+$/.test(ad.option.seconds)
  return isAdvertisementKind(type) && hasValidCountdown ? { ...ad, type } : undefined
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
