// Opens the phone's own camera or photo library.
import { registerPlugin } from '@capacitor/core'
import { waitUntilScreenCloses } from '../navigation'
import { session } from '../storage/stores'
import type { PhotoSource } from './camera'
import { deviceField, deviceInfo } from './info'
import { forgetScreenWaitingForPhoto, rememberScreenWaitingForPhoto } from './screenWaitingForPhoto'

/** The JPEG quality in percent. Low, so that photos are small enough for mobile networks. */
export const photoQuality = 20

/** Stays true if the phone never answers, for example because the photo is too large for the app's memory. */
export let isWaitingForPhone = false

/** Returns the address of the photo. Rejects if the user cancels. */
const openCamera = async () => {
  const { Camera, CameraDirection, CameraResultType, CameraSource } = await import('@capacitor/camera')
  // The plugin's newer function would lose the photo if the phone closes the app while the camera is open.
  const { webPath = '' } = await Camera.getPhoto({
    source: CameraSource.Camera,
    direction: CameraDirection.Front,
    resultType: CameraResultType.Uri,
    quality: photoQuality,
    // Rotating the photo here could use up the memory of Android 7 and older, so `uploadPhoto` does it later.
    correctOrientation: Number.parseFloat(deviceInfo(deviceField.systemVersion)) >= 8,
  })
  return webPath
}

/** Returns the address of the photo. Rejects if the user cancels. */
const openLibrary = async () => {
  const { FilePicker } = await import('@capawesome/capacitor-file-picker')
  try {
    const { files } = await FilePicker.pickImages({ limit: 1 })
    return files[0]?.webPath ?? ''
  } catch (error) {
    const hasUserCanceled = (error as Error).message === 'pickFiles canceled.'
    if (hasUserCanceled) throw error
    // The app can't read the library. Without an answer, the screen stays open, and its button opens the file dialog.
    return waitUntilScreenCloses()
  }
}

const requestFromPhone = (source: PhotoSource) => {
  // If the phone closes the app in the meantime, this screen gets the photo at the next start.
  rememberScreenWaitingForPhoto({ photoCanArriveAfterRestart: true })
  isWaitingForPhone = true
  const photo = source === 'camera' ? openCamera() : openLibrary()
  return photo.finally(() => {
    isWaitingForPhone = false
    forgetScreenWaitingForPhoto()
  })
}

/** Accesses the phone's files. Registered here, because importing its package would add code to every screen. */
const Filesystem = registerPlugin<{ rmdir(folder: object): Promise<void> }>('Filesystem')

export const getPhotoFromPhone = async (source: PhotoSource): Promise<Blob> => {
  // If the phone closed the app while the user was adding a photo, use that photo instead of asking for a new one.
  const address = session.latePhoto || (await requestFromPhone(source))
  session.latePhoto = ''
  const response = await fetch(address)
  const photo = await response.blob()
  if (source === 'camera') {
    // On Android 10 and older, other apps could read the photos that the camera has stored in the app's folder.
    void Filesystem.rmdir({ directory: 'EXTERNAL', path: 'Pictures', recursive: true }).catch(console.warn)
  }
  return photo
}
