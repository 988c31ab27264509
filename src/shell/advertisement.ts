// Displays an advertisement as a popup over the whole shell. After a countdown, the user can close the advertisement or
// open its page. If it has no page, it closes by itself.
import { playVideo } from '../core/device/video'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { persistent } from '../core/storage/stores'
import { type AdvertisementKind, createAdvertisement, isAdvertisementKind } from '../core/ui/advertisement'
import { openDialog } from '../core/ui/dialog'
import type { Decoded } from '../core/wire/codec'
import { popupRecord } from '../core/wire/shell'
import { openAdvertisedPage } from './openAdvertisedPage'
import { clearStoredAdvertisement, hasUndismissedAdvertisement, storeAdvertisement } from './storedAdvertisement'
import { waitUntilUserIsIdle } from './waitUntilUserIsIdle'

type Advertisement = Decoded<typeof popupRecord> & { type: AdvertisementKind }

/** If the popup is already closed, a newer advertisement may be stored by now, so this does nothing. */
const closeAdvertisement = (popup: HTMLDialogElement): void => {
  if (!popup.open) return
  clearStoredAdvertisement()
  popup.close()
}

const displayAdvertisement = (ad: Advertisement) => {
  const { content, fullScreen } = ad.option
  let secondsLeft = Number(ad.option.seconds)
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
  // Even without a countdown, the advertisement stays open for a second before it may close by itself.
  const timer = setInterval(() => {
    if (secondsLeft > 0) secondsLeft--
    showSecondsLeft(secondsLeft)
    if (secondsLeft > 0) return
    clearInterval(timer)
    const hasPage = ad.action !== 'vide'
    if (!hasPage) closeAdvertisement(popup)
  }, 1000)
}

/** Returns undefined if the app can't display the advertisement, or if the user could never close it. */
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

// Exported under the name that the platform's documentation uses.
export { closeAdvertisement as fonction_btn_close_pub }
