// Returns the user to the screen that needs a photo if the phone closed the app while they were taking, selecting or
// uploading it. If the phone's camera or gallery was open, the phone delivers the photo at the next start. Otherwise
// the photo is lost, and the user has to add it again.
import { App } from '@capacitor/app'
import { openScreenIfExists } from '../navigation'
import { keyNameInStorage } from '../storage/keys'
import { session } from '../storage/stores'
import { userStorage } from '../storage/userStorage'

type StoredPendingPhoto = [screen: string, screenState: Record<string, string>, photoCanArriveAfterRestart: boolean]

/** The keys of the stored values that a screen needs to continue after a restart, such as the card of a job ad. */
const screenStateKeys = ['contentScreen', 'screenParams', 'jobAdLook', 'jobAdCard', 'jobAdText', 'morePhotos'] as const

const readPendingPhoto = () => {
  if (!userStorage.pendingPhoto) return undefined
  const [screen, screenState, photoCanArriveAfterRestart] = JSON.parse(userStorage.pendingPhoto) as StoredPendingPhoto
  return { screen, screenState, photoCanArriveAfterRestart }
}

/**
 * Called before the camera or photo library opens, because the phone may then close the app.
 * `photoCanArriveAfterRestart` is true if the phone delivers the photo even after a restart.
 */
export const rememberScreenWaitingForPhoto = (options: { photoCanArriveAfterRestart: boolean }): void => {
  // The screen's name follows the "?" in its address.
  const screenName = window.location.search.slice(1)
  // Use the names in the storage, because an update of the app may rename the keys in the code.
  const screenState = Object.fromEntries(screenStateKeys.map(key => [keyNameInStorage(key), session[key]]))
  const pendingPhoto: StoredPendingPhoto = [screenName, screenState, options.photoCanArriveAfterRestart]
  userStorage.pendingPhoto = JSON.stringify(pendingPhoto)
}

export const forgetScreenWaitingForPhoto = (): void => {
  userStorage.pendingPhoto = ''
}

/** The screen that needs the photo then tells the user. */
export const isPhotoLostAfterRestart = (): boolean => readPendingPhoto()?.photoCanArriveAfterRestart === false

export const reopenScreenWaitingForPhoto = (): void => {
  const pendingPhoto = readPendingPhoto()
  if (!pendingPhoto) return
  const reopenScreen = (latePhoto: string) => {
    Object.assign(session, pendingPhoto.screenState, { latePhoto })
    openScreenIfExists(pendingPhoto.screen)
  }
  if (!pendingPhoto.photoCanArriveAfterRestart) {
    // The photo is lost, so there is no address.
    reopenScreen('')
    return
  }
  // Forget the screen now, because the phone only delivers the photo once, at this start of the app.
  forgetScreenWaitingForPhoto()
  void App.addListener('appRestoredResult', ({ data }) => {
    // The gallery delivers a list of photos, and the camera a single one.
    const address: string | undefined = (data?.files?.[0] ?? data)?.webPath
    // There is no address if the user closed the camera without taking a photo.
    if (address) reopenScreen(address)
  })
}
