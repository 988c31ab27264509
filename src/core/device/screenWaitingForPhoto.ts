// Returns the user to the screen that needs a photo if the phone closed the app while they were taking, selecting or
// uploading it. If the phone's camera or gallery was open, the phone delivers the photo at the next start. Otherwise
// the photo is lost, and the user has to add it again.
import { App } from '@capacitor/app'
import { openScreenIfExists } from '../navigation'
import { keyNameInStorage } from '../storage/keys'
import { session } from '../storage/stores'
import { userStorage } from '../storage/userStorage'

/** A photo that a screen is waiting for. */
interface PendingPhoto {
  /** The name of the screen, which follows "/?" in its address. */
  screen: string
  /** The stored values that the screen needs. Each key is the name under which the value is stored. */
  screenState: Record<string, string>
  photoCanArriveAfterRestart: boolean
}

/** The stored form of a `PendingPhoto`. */
type StoredPendingPhoto = [screen: string, screenState: Record<string, string>, photoCanArriveAfterRestart: boolean]

/** The keys of the stored values that a screen needs to continue after a restart, such as the card of a job ad. */
const screenStateKeys = ['contentScreen', 'screenParams', 'jobAdLook', 'jobAdCard', 'jobAdText', 'morePhotos'] as const

/**
 * Returns the stored values that the current screen needs. The keys are the names in the storage, because an update of
 * the app may rename the keys in the code.
 */
const currentScreenState = () => Object.fromEntries(screenStateKeys.map(key => [keyNameInStorage(key), session[key]]))

/** Returns which screen is still waiting for a photo, or undefined if none is. */
const readPendingPhoto = (): PendingPhoto | undefined => {
  if (!userStorage.pendingPhoto) return undefined
  const [screen, screenState, photoCanArriveAfterRestart] = JSON.parse(userStorage.pendingPhoto) as StoredPendingPhoto
  return { screen, screenState, photoCanArriveAfterRestart }
}

/**
 * Stores that the current screen is waiting for a photo, because the phone may close the app in the meantime.
 * `photoCanArriveAfterRestart` is true if the phone delivers the photo even after a restart.
 */
export const rememberScreenWaitingForPhoto = ({
  photoCanArriveAfterRestart,
}: {
  photoCanArriveAfterRestart: boolean
}): void => {
  // The screen's name follows the "?" in its address.
  const screenName = window.location.search.slice(1)
  const pendingPhoto: StoredPendingPhoto = [screenName, currentScreenState(), photoCanArriveAfterRestart]
  userStorage.pendingPhoto = JSON.stringify(pendingPhoto)
}

export const forgetScreenWaitingForPhoto = (): void => {
  userStorage.pendingPhoto = ''
}

/**
 * Whether a photo was lost because the phone closed the app before the photo was saved. The screen that needs the photo
 * then tells the user.
 */
export const isPhotoLostAfterRestart = (): boolean => readPendingPhoto()?.photoCanArriveAfterRestart === false

/** Used instead of the photo's address if the phone won't deliver the photo. */
const lostPhoto = ''

/**
 * Reopens the screen that needs a photo, and restores its stored values. `latePhoto` is the address of the photo, or
 * `lostPhoto`.
 */
const reopenScreen = ({ screen, screenState }: PendingPhoto, latePhoto: string) => {
  Object.assign(session, screenState, { latePhoto })
  openScreenIfExists(screen)
}

/**
 * What the phone delivers when the app starts again: a list of photos from the gallery, or one photo from the camera.
 */
type DeliveredPhotos = { files?: { webPath?: string }[]; webPath?: string } | undefined

/** Returns the address of a delivered photo, or undefined if the user has closed the camera without taking one. */
const findPhotoAddress = (delivered: DeliveredPhotos) => (delivered?.files?.[0] ?? delivered)?.webPath

/**
 * Waits for the photo that the user was adding when the phone closed the app, and then opens the screen that needs it.
 */
const reopenScreenWhenPhotoArrives = (pendingPhoto: PendingPhoto) => {
  // Forget the screen now, because the phone only delivers the photo once, at this start of the app.
  forgetScreenWaitingForPhoto()
  void App.addListener('appRestoredResult', ({ data }) => {
    const address = findPhotoAddress(data)
    // There is no address if the user closed the camera without taking a photo.
    if (address) reopenScreen(pendingPhoto, address)
  })
}

/**
 * Reopens the screen that was waiting for a photo when the phone closed the app: with the photo if the phone still
 * delivers it, or with a message that the photo is lost.
 */
export const reopenScreenWaitingForPhoto = (): void => {
  const pendingPhoto = readPendingPhoto()
  if (!pendingPhoto) return
  if (pendingPhoto.photoCanArriveAfterRestart) reopenScreenWhenPhotoArrives(pendingPhoto)
  else reopenScreen(pendingPhoto, lostPhoto)
}
