// Continues after the phone has closed the app while the user was adding a photo:
//
//   1. Meanwhile, `photoCapture.ts` has stored which screen needs the photo.
//   2. At its next start, the app opens the shell, which calls `reopenScreenWaitingForPhoto`.
//   3. If the phone's own camera or library was open, the phone now delivers the photo. Otherwise, the photo is lost.
//   4. The same screen opens again. It goes on with the late photo, or tells the user to add the photo again.
import { App } from '@capacitor/app'
import { replaceAppWithScreen } from '../navigation'
import { findContentFrame } from '../shell'
import { keyNameInStorage } from '../storage/keys'
import { session } from '../storage/stores'
import { userStorage } from '../storage/userStorage'
import { toScreenName } from '../wire/knownScreens'

type PendingPhoto = [screen: string, screenState: Record<string, string>, canArriveAfterRestart: boolean]

/** The keys of the stored values that a screen needs to continue after a restart, such as the card of a job ad. */
const screenStateKeys = ['contentScreen', 'screenParams', 'jobAdLook', 'jobAdCard', 'jobAdText', 'morePhotos'] as const

const readPendingPhoto = () =>
  userStorage.pendingPhoto ? (JSON.parse(userStorage.pendingPhoto) as PendingPhoto) : undefined

const storePendingPhoto = (...pendingPhoto: PendingPhoto) => {
  userStorage.pendingPhoto = JSON.stringify(pendingPhoto)
}

/** `photoCanArriveAfterRestart` is true while the phone would deliver the photo even after a restart. */
export const rememberScreenWaitingForPhoto = (options: { photoCanArriveAfterRestart: boolean }): void => {
  // The screen's name follows the "?" in its address.
  const screenName = window.location.search.slice(1)
  // Use the names in the storage, because an update of the app may rename the keys in the code.
  const screenState = Object.fromEntries(screenStateKeys.map(key => [keyNameInStorage(key), session[key]]))
  storePendingPhoto(screenName, screenState, options.photoCanArriveAfterRestart)
}

export const forgetScreenWaitingForPhoto = (): void => {
  userStorage.pendingPhoto = ''
}

export const reopenScreenWaitingForPhoto = (): void => {
  const pendingPhoto = readPendingPhoto()
  if (!pendingPhoto) return
  // The phone only delivers the photo once, at this start of the app.
  forgetScreenWaitingForPhoto()
  const [screen, screenState, photoCanArrive] = pendingPhoto
  const reopenScreen = (latePhoto = '') => {
    const screenName = toScreenName(screen)
    if (!screenName) return
    replaceAppWithScreen(screenName, 0)
    // The start screen may still be loading in this frame, and would then replace `contentScreen`.
    findContentFrame()?.remove()
    Object.assign(session, screenState, { latePhoto })
    // Without `latePhoto`, this tells the screen that the photo is lost.
    storePendingPhoto(screen, screenState, false)
  }
  if (!photoCanArrive) {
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

/** Whether the screen opens again because its photo was lost. */
export const isPhotoLostAfterRestart = (): boolean => {
  const [, , photoCanArrive] = readPendingPhoto() ?? []
  return photoCanArrive === false && session.latePhoto === ''
}
