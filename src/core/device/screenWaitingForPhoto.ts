// The phone may end the app while the user takes, selects or uploads a photo. At the next start, the app returns to the
// screen that needs the photo. If the phone's camera or gallery was open, the phone delivers the photo then ("late").
// Otherwise the photo is lost, and the user has to add it again.
import { App } from '@capacitor/app'
import { openScreenIfExists } from '../navigation'
import { keyNameInStorage } from '../storage/keys'
import { session } from '../storage/stores'
import { userStorage } from '../storage/userStorage'

/** A photo that a screen needs, as it is stored. */
type StoredPendingPhoto = [screen: string, screenState: Record<string, string>, canArriveLate: boolean]

/** The stored values that the screen needs after a restart, such as the card of a job ad or the photos of a product. */
const screenStateKeys = ['contentScreen', 'screenParams', 'jobAdLook', 'jobAdCard', 'jobAdText', 'morePhotos'] as const

/** Returns the photo that a screen still needs, or undefined if there is none. */
const readPendingPhoto = () => {
  if (!userStorage.pendingPhoto) return undefined
  const [screen, screenState, canArriveLate] = JSON.parse(userStorage.pendingPhoto) as StoredPendingPhoto
  return { screen, screenState, canArriveLate }
}

/**
 * Stores that the current screen is waiting for a photo, because the phone may end the app in the meantime.
 * `canArriveLate` is true if the phone delivers the photo even after that.
 */
export const rememberScreenWaitingForPhoto = ({ canArriveLate }: { canArriveLate: boolean }): void => {
  const screen = window.location.search.slice(1)
  // Use the stored names of the keys, because the app may be updated before it reads them again.
  const screenState = Object.fromEntries(screenStateKeys.map(key => [keyNameInStorage(key), session[key]]))
  const pendingPhoto: StoredPendingPhoto = [screen, screenState, canArriveLate]
  userStorage.pendingPhoto = JSON.stringify(pendingPhoto)
}

export const forgetScreenWaitingForPhoto = (): void => {
  userStorage.pendingPhoto = ''
}

/** Whether the app has ended before a photo was saved, and the phone won't deliver the photo again. */
export const isPhotoLostAfterRestart = (): boolean => readPendingPhoto()?.canArriveLate === false

/**
 * Called when the app starts. If the phone had ended the app while a screen was waiting for a photo, opens this screen
 * again: with the photo if the phone still delivers it, or with a message that the photo is lost.
 */
export const reopenScreenWaitingForPhoto = () => {
  const pendingPhoto = readPendingPhoto()
  if (!pendingPhoto) return
  /** Opens the screen that needs the photo, as it was. `latePhoto` is the address of the photo, or '' if it's lost. */
  const reopenScreen = (latePhoto = '') => {
    Object.assign(session, pendingPhoto.screenState, { latePhoto })
    openScreenIfExists(pendingPhoto.screen)
  }
  // The screen then tells the user that the photo is lost, and clears the pending photo.
  if (!pendingPhoto.canArriveLate) return reopenScreen()

  // The phone delivers the photo at this start or never.
  forgetScreenWaitingForPhoto()
  void App.addListener('appRestoredResult', ({ data }) => {
    // The gallery delivers a list, the camera a single photo.
    const { webPath } = data?.files?.[0] ?? data ?? {}
    // There is no photo if the user has closed the camera without taking one. Then the app starts as usual.
    if (webPath) reopenScreen(webPath)
  })
}
