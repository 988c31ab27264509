// What happens if the phone closes the app before a photo is saved:
//
//   1. Until the photo is safe, `pendingPhoto` says which screen adds it, and whether the phone can still deliver it. This
//      stays on the phone after the restart and the sign-in.
//   2. After the restart, the app signs the user in, and opens their default account. As soon as the user is in the account
//      that needs the photo, the shell calls `continueAddingPhoto`.
//   3. If the phone's own camera or library was open, the phone now delivers the photo. Otherwise, the photo is lost.
//   4. The same screen opens again, and calls `takePhotoAfterRestart`. It saves the photo, or asks the user to add it again.
import { App } from '@capacitor/app'
import { replaceAppWithScreen } from '../navigation'
import { findContentFrame } from '../shell'
import { keyNameInStorage } from '../storage/keys'
import { persistent, session } from '../storage/stores'
import { currentOwner } from '../storage/userStorage'
import { toScreenName } from '../wire/knownScreens'

/** Older releases stored true for `phoneMayDeliver`, false for `lost`, and no `appStarts`. */
type PhotoState = 'phoneMayDeliver' | 'lost' | { deliveredAddress: string } | boolean

type PendingPhoto = [screen: string, sessionValues: Record<string, string>, afterRestart: PhotoState, appStarts: number]

/** One for each user and account, because after the restart, the user may first add a photo in another account. */
const readPendingPhotos = (): Record<string, PendingPhoto> => {
  const stored: PendingPhoto | Record<string, PendingPhoto> = JSON.parse(persistent.pendingPhotos || '{}')
  // Older releases stored a single photo, and its owner under another key.
  return Array.isArray(stored) ? { [persistent.photoFor_of || currentOwner()]: stored } : stored
}

/** The photo of the current user and account. */
export const pendingPhoto = (): PendingPhoto | undefined => readPendingPhotos()[currentOwner()]

/** JSON leaves out the photo if it's undefined. */
const writePendingPhoto = (photo: PendingPhoto | undefined) => {
  persistent.pendingPhotos = JSON.stringify({ ...readPendingPhotos(), [currentOwner()]: photo })
}

/** The values that a screen needs to continue after a restart, such as the item that the photo belongs to. */
const sessionKeys = ['contentScreen', 'screenParams', 'jobAdLook', 'jobAdCard', 'jobAdText', 'morePhotos'] as const

/** `afterRestart` says what becomes of the photo if the phone closes the app from now on. */
export const storePendingPhoto = ({ afterRestart }: { afterRestart: 'phoneMayDeliver' | 'lost' }): void => {
  // The screen's name follows the "?" in its address.
  const screen = window.location.search.slice(1)
  // Use the names in the storage, because an update of the app may rename the keys in the code.
  const sessionValues = Object.fromEntries(sessionKeys.map(key => [keyNameInStorage(key), session[key]]))
  writePendingPhoto([screen, sessionValues, afterRestart, persistent.appStarts])
}

export const clearPendingPhoto = (): void => writePendingPhoto(undefined)

/** Whether the phone still has a photo from before the restart, because the user hasn't returned to its account yet. */
export const isPhotoWaitingForOtherAccount = (): boolean =>
  Object.values(readPendingPhotos()).some(
    ([, , afterRestart, appStarts]) => afterRestart === 'phoneMayDeliver' && persistent.appStarts === appStarts + 1,
  )

/** Called when the shell opens. */
export const continueAddingPhoto = (): void => {
  const photo = pendingPhoto()
  if (!photo) return
  const [screen, sessionValues, afterRestart, appStarts] = photo

  const reopenScreen = (newState: 'lost' | { deliveredAddress: string }) => {
    const screenName = toScreenName(screen)
    if (!screenName) return
    // The start screen may still be loading in this frame, and would then replace `contentScreen`.
    findContentFrame()?.remove()
    for (const key of sessionKeys) session[key] = sessionValues[keyNameInStorage(key)] ?? ''
    writePendingPhoto([screen, sessionValues, newState, appStarts])
    replaceAppWithScreen(screenName, 0)
  }

  clearPendingPhoto()
  const couldPhoneDeliver = afterRestart === 'phoneMayDeliver' || afterRestart === true
  // If the app closed twice, the phone no longer has the photo. Don't retry a delivered one: it may be too large for the memory.
  if (!couldPhoneDeliver || persistent.appStarts > appStarts + 1) {
    reopenScreen('lost')
    return
  }
  // The phone keeps the photo until the app listens for the first time after the restart, and delivers it only once.
  void App.addListener('appRestoredResult', ({ data, error }) => {
    // The gallery delivers a list of photos, and the camera a single one.
    const deliveredAddress: string | undefined = (data?.files?.[0] ?? data)?.webPath
    const hasFailed = error !== undefined && !/cancel/i.test(error.message)
    // Without an address or a failure, the user has closed the camera or library without a photo.
    if (deliveredAddress) reopenScreen({ deliveredAddress })
    else if (hasFailed) reopenScreen('lost')
  })
}

/** Returns the address of the photo that the phone has delivered, 'lost', or undefined if no photo was pending. */
export const takePhotoAfterRestart = (): string | undefined => {
  const photo = pendingPhoto()
  if (!photo) return undefined
  clearPendingPhoto()
  const [, , afterRestart] = photo
  return typeof afterRestart === 'object' ? afterRestart.deliveredAddress : 'lost'
}
