// Gets a photo from the camera or the photo library.
import { Capacitor, registerPlugin } from '@capacitor/core'
import { waitUntilScreenCloses } from '../navigation'
import { session } from '../storage/stores'
import { deviceField, function_deviceinfox as deviceInfo } from './info'
import { forgetScreenWaitingForPhoto, rememberScreenWaitingForPhoto } from './screenWaitingForPhoto'

/** The JPEG quality in percent. Low, so that photos are small enough for mobile networks. */
export const photoQuality = 20

export type PhotoSource = 'camera' | 'library'

// ---- On phones ----

/**
 * True while the phone's camera or library is open. It stays true if the phone never answers, for example because the
 * photo is too large for the app's memory.
 */
let isWaitingForPhone = false

/**
 * Whether a screen can open the camera or the photo library as soon as it starts. Browsers only allow this after a tap.
 * If the phone hasn't returned the previous photo, the app uses the browser's file dialog, which also needs a tap.
 */
export const canOpenCameraWithoutTap = (): boolean => Capacitor.isNativePlatform() && !isWaitingForPhone

/** Whether the phone has enough memory to rotate a large photo. Up to Android 7, `uploadPhoto` rotates it later. */
const canRotatePhoto = () => Number.parseFloat(deviceInfo(deviceField.systemVersion)) >= 8

/**
 * Opens the phone's front camera, and returns the address of the photo. Rejects if the user cancels. Up to Android 7,
 * phones may have too little memory to rotate the photo here, so `uploadPhoto` does it. The plugin's newer function
 * isn't used, because it loses the photo if the phone ends the app while the camera is open.
 */
const openCamera = async () => {
  const { Camera, CameraDirection, CameraResultType, CameraSource } = await import('@capacitor/camera')
  const { webPath = '' } = await Camera.getPhoto({
    source: CameraSource.Camera,
    direction: CameraDirection.Front,
    resultType: CameraResultType.Uri,
    quality: photoQuality,
    correctOrientation: canRotatePhoto(),
  })
  return webPath
}

const hasUserCanceled = (error: unknown) => (error as Error).message === 'pickFiles canceled.'

/**
 * Some old phones have no photo library that the app can read. An error would close the screen, so this promise never
 * resolves, and the user can still tap the screen's button. Because `isWaitingForPhone` stays true, the button then
 * opens the browser's file dialog.
 */
const stayOnScreenWithoutLibrary = () => waitUntilScreenCloses()

/**
 * Opens the phone's photo library, and returns the address of the selected photo. Rejects if the user cancels, which
 * closes the screen. If the app can't read the library, the promise never resolves: the screen then stays open, and the
 * user can try again with its button.
 */
const openLibrary = async () => {
  const { FilePicker } = await import('@capawesome/capacitor-file-picker')
  try {
    const { files } = await FilePicker.pickImages({ limit: 1 })
    return files[0]?.webPath ?? ''
  } catch (error) {
    if (hasUserCanceled(error)) throw error
    return stayOnScreenWithoutLibrary()
  }
}

/**
 * Opens the phone's camera or photo library, and returns the address of the photo on the phone. Rejects if the user
 * cancels. If the phone ends the app in the meantime, it delivers the photo at the next start.
 */
const requestFromPhone = (source: PhotoSource) => {
  rememberScreenWaitingForPhoto({ canArriveAfterRestart: true })
  isWaitingForPhone = true
  const photo = source === 'camera' ? openCamera() : openLibrary()
  return photo.finally(() => {
    isWaitingForPhone = false
    forgetScreenWaitingForPhoto()
  })
}

/** The plugin for the phone's files. Registered here, because importing its package would add code to every screen. */
const Filesystem = registerPlugin<{ rmdir(folder: object): Promise<void> }>('Filesystem')

/** Deletes the photos that the camera has stored on the phone, because up to Android 10, other apps can read them. */
const deleteCameraFiles = () => Filesystem.rmdir({ directory: 'EXTERNAL', path: 'Pictures', recursive: true })

/**
 * Returns a photo from the phone's camera or library. Rejects if the user cancels. If the phone has ended the app while
 * the user was taking or selecting a photo, returns that photo (`session.latePhoto`) without asking for another one.
 */
const getPhotoFromPhone = async (source: PhotoSource) => {
  const address = session.latePhoto || (await requestFromPhone(source))
  session.latePhoto = ''
  const response = await fetch(address)
  const photo = await response.blob()
  if (source === 'camera') void deleteCameraFiles().catch(console.warn)
  return photo
}

// ---- In browsers ----

const frontCamera = 'user'

/**
 * Lets the user select a photo in the browser's file dialog. With the source `camera`, browsers on phones open the
 * camera instead. Rejects if the user cancels. If the phone ends the app, the next start says that the photo is lost.
 */
const getPhotoFromFileField = (source: PhotoSource) => {
  const field = document.createElement('input')
  field.type = 'file'
  field.accept = 'image/*'
  if (source === 'camera') field.setAttribute('capture', frontCamera)
  field.hidden = true
  document.body.append(field)
  rememberScreenWaitingForPhoto({ canArriveAfterRestart: false })
  const photo = new Promise<Blob>((resolve, reject) => {
    field.oncancel = reject
    field.onchange = () => {
      const file = field.files?.[0]
      if (file) resolve(file)
      else reject()
    }
  })
  field.click()
  return photo.finally(() => {
    forgetScreenWaitingForPhoto()
    field.remove()
  })
}

/** Lets the user take or select a photo. Rejects if they cancel. */
export const getPhoto = (source: PhotoSource): Promise<Blob> =>
  canOpenCameraWithoutTap() ? getPhotoFromPhone(source) : getPhotoFromFileField(source)
