// Displays an advertisement as a popup over the whole shell. After a countdown, the user can close the advertisement or
// open its page. If it has no page, it closes by itself.
import { openExternalPage } from '../core/device/links'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { type AdvertisementKind, createAdvertisement, isAdvertisementKind } from '../core/ui/advertisement'
import { openDialog } from '../core/ui/dialog'
import { moveFocusTo } from '../core/ui/focus'
import type { Decoded } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { advertisementGoneCode, countAdvertisementTapRequest, noAction, popupRecord } from '../core/wire/shell'
import { openNotificationOrAdScreen } from './notifications'

type Advertisement = Decoded<typeof popupRecord> & { type: AdvertisementKind }

export const showAdvertisement = (encodedAd: string): void => {
  const ad = readAdvertisement(encodedAd)
  if (!ad || persistent.isAdvertisementOpen) return
  // Stored until the user closes it, so that the next start of the app can show it again. Otherwise, they could skip it by
  // restarting the app.
  persistent.isAdvertisementOpen = true
  persistent.advertisement = encodedAd
  // The app never reads this value, but the platform's documentation requires it.
  persistent.advertisementAction = ad.action
  displayAdvertisement(ad)
}

const clearStoredAdvertisement = () => {
  persistent.isAdvertisementOpen = false
  persistent.advertisement = ''
  persistent.advertisementAction = ''
}

/** Shows the stored advertisement again if the app was closed while the advertisement was open. */
export const reopenUndismissedAdvertisement = (): void => {
  const ad = persistent.isAdvertisementOpen && readAdvertisement(persistent.advertisement)
  if (ad) displayAdvertisement(ad)
}

/** Returns undefined if the app can't display this kind of advertisement. */
const readAdvertisement = (encodedAd: string): Advertisement | undefined => {
  const { type, ...ad } = popupRecord.read(encodedAd)
  return isAdvertisementKind(type) ? { ...ad, type } : undefined
}

const displayAdvertisement = (ad: Advertisement) => {
  const { content, fullScreen } = ad.option
  let secondsLeft = Number(ad.option.seconds) || 0
  const { popup, showSecondsLeft } = createAdvertisement(
    {
      kind: ad.type,
      title: ad.title,
      content,
      actionLabel: Lang_txt_G[txtG.goToAd],
      onAction: () => {
        closeAdvertisement(popup)
        void openAdvertisedPage(ad)
      },
      onClose: () => closeAdvertisement(popup),
    },
    secondsLeft,
  )
  if (ad.type === 'youtube') playVideo(fullScreen, content, popup.querySelector('a') as HTMLElement)
  // Without a countdown, it needn't open again after a restart.
  if (secondsLeft === 0) clearStoredAdvertisement()
  // The phone's back key closes the popup as soon as the popup's own buttons are visible.
  popup.oncancel = event => {
    event.preventDefault()
    if (secondsLeft === 0) closeAdvertisement(popup)
  }
  openDialog(popup)
  // A video would take the focus, and with it the back key.
  moveFocusTo(popup)
  // Even without a countdown, the advertisement stays open for a second before it may close by itself.
  const timer = setInterval(() => {
    if (secondsLeft > 0) secondsLeft--
    showSecondsLeft(secondsLeft)
    if (secondsLeft > 0) return
    clearInterval(timer)
    const hasPage = ad.action !== noAction
    if (!hasPage) closeAdvertisement(popup)
  }, 1000)
}

/**
 * Plays a YouTube video in place of its preview picture. If `fullScreen` is "true", as the servers write it, the video
 * fills the screen below the popup's buttons.
 */
const playVideo = (fullScreen: string, videoId: string, picture: HTMLElement) => {
  const player = document.createElement('iframe')
  player.src = `https://www.youtube.com/embed/${encodeURIComponent(videoId)}?autoplay=1`
  player.classList.toggle('full_screen', fullScreen === 'true')
  player.allow = 'autoplay; fullscreen'
  picture.hidden = true
  picture.after(player)
}

const closeAdvertisement = (popup: HTMLDialogElement) => {
  clearStoredAdvertisement()
  popup.close()
}

/** Opens what a popup advertises: a web page ("url<_-_>https://…") or a screen of the app ("data<_-_>…"). */
const openAdvertisedPage = async ({ action, id, audience }: Advertisement) => {
  const [kind, link = ''] = action.split('<_-_>')
  if (kind !== 'url' && kind !== 'data') return
  // Count the tap. If the servers don't respond, this never resolves, so nothing opens.
  const { code } = await sendRequest(countAdvertisementTapRequest, () => ({ id, audience }), {
    codes: [successCode, advertisementGoneCode],
  })
  if (code === advertisementGoneCode) return
  if (kind === 'data') return openAdvertisedScreen(link)
  // Other addresses could contain scripts.
  if (/^https?:/i.test(link)) openExternalPage(link)
}

/** `link` is the screen's name, a separator, and the item to show there, which can contain the same separator. */
const openAdvertisedScreen = (link: string) => {
  const separator = '<___>'
  const [screenName = '', ...itemParts] = link.split(separator)
  openNotificationOrAdScreen(screenName, itemParts.join(separator))
}

// Exported under the names that the platform's documentation uses.
export {
  closeAdvertisement as fonction_btn_close_pub,
  openAdvertisedPage as fonction_btn_action_pub,
  playVideo as Function_PUBPOPUPYouTube,
}
