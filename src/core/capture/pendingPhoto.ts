// What happens if the phone closes the app before a photo is saved:
//
//   1. Until the photo is safe, `userStorage.pendingPhoto` says which screen adds it. Other users and accounts can't read this.
//   2. After the restart, the app signs the user in, and opens their default account. As soon as the user is in the account
//      that needs the photo, the shell calls `continueAddingPhoto`.
//   3. If the phone's own camera or library was open, the phone now delivers the photo. Otherwise, the photo is lost.
//   4. The same screen opens again, and calls `takePhotoAfterRestart`. It saves the photo, or asks the user to add it again.
import { App } from '@capacitor/app'
import { replaceAppWithScreen } from '../navigation'
import { findContentFrame } from '../shell'
import { keyNameInStorage } from '../storage/keys'
import { session } from '../storage/stores'
import { userStorage } from '../storage/userStorage'
import { toScreenName } from '../wire/knownScreens'

type PendingPhoto = [screen: string, sessionValues: Record<string, string>, canArriveAfterRestart: boolean]

const writePendingPhoto = (...pendingPhoto: PendingPhoto) => {
  userStorage.pendingPhoto = JSON.stringify(pendingPhoto)
}

/** The values that a screen needs to continue after a restart, such as the item that the photo belongs to. */
const sessionKeys = ['contentScreen', 'screenParams', 'jobAdLook', 'jobAdCard', 'jobAdText', 'morePhotos'] as const

/** `canArriveAfterRestart` is true while the phone's own camera or library is open. */
export const storePendingPhoto = ({ canArriveAfterRestart }: { canArriveAfterRestart: boolean }): void => {
  // The screen's name follows the "?" in its address.
  const screen = window.location.search.slice(1)
  // Use the names in the storage, because an update of the app may rename the keys in the code.
  const sessionValues = Object.fromEntries(sessionKeys.map(key => [keyNameInStorage(key), session[key]]))
  writePendingPhoto(screen, sessionValues, canArriveAfterRestart)
}

export const clearPendingPhoto = (): void => {
  userStorage.pendingPhoto = ''
}

/** Called when the shell opens. */
export const continueAddingPhoto = (): void => {
  const { pendingPhoto } = userStorage
  if (!pendingPhoto) return
  const [screen, sessionValues, canArriveAfterRestart] = JSON.parse(pendingPhoto) as PendingPhoto

  const reopenScreen = (latePhoto = '') => {
    const screenName = toScreenName(screen)
    if (!screenName) return
    // The start screen may still be loading in this frame, and would then replace `contentScreen`.
    findContentFrame()?.remove()
    for (const key of sessionKeys) session[key] = sessionValues[keyNameInStorage(key)] ?? ''
    session.latePhoto = latePhoto
    // Even a delivered photo is lost if the app closes again, for example because the photo is too large for its memory.
    writePendingPhoto(screen, sessionValues, false)
    replaceAppWithScreen(screenName, 0)
  }

  // The phone only delivers the photo once, at this start of the app.
  clearPendingPhoto()
  if (!canArriveAfterRestart) {
    reopenScreen()
    return
  }
  void App.addListener('appRestoredResult', ({ data, error }) => {
    // The gallery delivers a list of photos, and the camera a single one.
    const address: string | undefined = (data?.files?.[0] ?? data)?.webPath
    const hasFailed = error !== undefined && !/cancel/i.test(error.message)
    // Without an address or a failure, the user has closed the camera or library without a photo.
    if (address || hasFailed) reopenScreen(address)
  })
}

/**
 * Returns the address of the photo that the phone has delivered, or 'lost' if there is none. Returns undefined if no
 * photo was pending.
 */
export const takePhotoAfterRestart = (): string | undefined => {
  const { latePhoto } = session
  const isLost = !latePhoto && userStorage.pendingPhoto !== ''
  session.latePhoto = ''
  clearPendingPhoto()
  return isLost ? 'lost' : latePhoto || undefined
}
