// The phone may end the app while the user takes, selects or uploads a photo. At the next start, the app returns to the
// screen that needs the photo. If the phone's camera or gallery was open, the phone delivers the photo then.
// Otherwise the photo is lost, and the user has to add it again.
import { App } from '@capacitor/app'
import { openScreenIfExists } from '../navigation'
import { keyNameInStorage } from '../storage/keys'
import { session } from '../storage/stores'
import { userStorage } from '../storage/userStorage'

/** A photo that a screen needs. */
interface PendingPhoto {
  /** The name of the screen. The address of a screen is "/?" and its name. */
  screen: string
  /** The stored values that the screen needs, by their stored names. */
  screenState: Record<string, string>
  canArriveAfterRestart: boolean
}

/** A photo that a screen needs, as it is stored. */
type StoredPendingPhoto = [screen: string, screenState: Record<string, string>, canArriveAfterRestart: boolean]

/** The stored values that the screen needs after a restart, such as the card of a job ad. */
const screenStateKeys = ['contentScreen', 'screenParams', 'jobAdLook', 'jobAdCard', 'jobAdText', 'morePhotos'] as const

/**
 * Returns the stored values that the current screen needs, by their names in the storage. Unlike the keys in the code,
 * these names stay the same when the app is updated.
 */
const currentScreenState = () => Object.fromEntries(screenStateKeys.map(key => [keyNameInStorage(key), session[key]]))

/** Returns the photo that a screen still needs, or undefined if there is none. */
const readPendingPhoto = (): PendingPhoto | undefined => {
  if (!userStorage.pendingPhoto) return undefined
  const [screen, screenState, canArriveAfterRestart] = JSON.parse(userStorage.pendingPhoto) as StoredPendingPhoto
  return { screen, screenState, canArriveAfterRestart }
}

/**
 * Stores that the current screen is waiting for a photo, because the phone may end the app in the meantime. The
 * screen's name follows the "?" in the address. `canArriveAfterRestart` is true if the phone delivers the photo even
 * after a restart.
 */
export const rememberScreenWaitingForPhoto = ({ canArriveAfterRestart }: { canArriveAfterRestart: boolean }): void => {
  const screenName = window.location.search.slice(1)
  const pendingPhoto: StoredPendingPhoto = [screenName, currentScreenState(), canArriveAfterRestart]
  userStorage.pendingPhoto = JSON.stringify(pendingPhoto)
}

export const forgetScreenWaitingForPhoto = (): void => {
  userStorage.pendingPhoto = ''
}

/**
 * Whether the app has ended before a photo was saved, and the phone won't deliver the photo again. The screen that
 * needs the photo then says so.
 */
export const isPhotoLostAfterRestart = (): boolean => readPendingPhoto()?.canArriveAfterRestart === false

/** Takes the place of the address if the phone won't deliver the photo. */
const lostPhoto = ''

/**
 * Opens the screen that needs a photo, in the state in which the user left it. `latePhoto` is the address of the photo,
 * or `lostPhoto`.
 */
const reopenScreen = ({ screen, screenState }: PendingPhoto, latePhoto: string) => {
  Object.assign(session, screenState, { latePhoto })
  openScreenIfExists(screen)
}

/** The phone's result after a restart. The gallery delivers a list of photos, the camera a single photo. */
type DeliveredPhotos = { files?: { webPath?: string }[]; webPath?: string } | undefined

/** Returns the address of a delivered photo, or undefined if the user has closed the camera without taking one. */
const findPhotoAddress = (delivered: DeliveredPhotos) => (delivered?.files?.[0] ?? delivered)?.webPath

/**
 * Called if the phone has ended the app while its camera or library was open. Waits for the photo, and then opens the
 * screen that needs it. The phone delivers the photo at this start or never, so the stored note about it is deleted at
 * once.
 */
const reopenScreenWhenPhotoArrives = (pendingPhoto: PendingPhoto) => {
  forgetScreenWaitingForPhoto()
  void App.addListener('appRestoredResult', ({ data }) => {
    const address = findPhotoAddress(data)
    if (address) reopenScreen(pendingPhoto, address)
  })
}

/**
 * Called when the shell opens. If the phone had ended the app while a screen was waiting for a photo, opens this screen
 * again: with the photo if the phone still delivers it, or with a message that the photo is lost.
 */
export const reopenScreenWaitingForPhoto = (): void => {
  const pendingPhoto = readPendingPhoto()
  if (!pendingPhoto) return
  if (pendingPhoto.canArriveAfterRestart) reopenScreenWhenPhotoArrives(pendingPhoto)
  else reopenScreen(pendingPhoto, lostPhoto)
}
