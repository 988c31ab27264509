// Gets a photo from the camera or the photo library.
import { Capacitor, registerPlugin } from '@capacitor/core'
import { waitUntilScreenCloses } from '../navigation'
import { session } from '../storage/stores'
import { deviceField, deviceInfo } from './info'
import { forgetScreenWaitingForPhoto, rememberScreenWaitingForPhoto } from './screenWaitingForPhoto'

/** The JPEG quality in percent. Low, so that photos are small enough for mobile networks. */
export const photoQuality = 20

export type PhotoSource = 'camera' | 'library'

// ---- On phones ----

/**
 * Whether the next tap opens the browser's file dialog instead of the phone's camera or photo library. True while the
 * app waits for a photo from the phone, which may never answer, for example because the photo is too large for the
 * app's memory.
 */
let usesFileDialogNext = false

/**
 * Whether a screen can open the camera or photo library as soon as it starts. Browsers require a tap first. Phones do,
 * too, if they never returned the previous photo, because the app then uses the browser's file dialog.
 */
export const canOpenCameraWithoutTap = (): boolean => Capacitor.isNativePlatform() && !usesFileDialogNext

/** Whether the phone has enough memory to rotate large photos. Phones with Android 7 or older may not. */
const hasMemoryToRotatePhoto = () => Number.parseFloat(deviceInfo(deviceField.systemVersion)) >= 8

/** Takes a photo with the phone's front camera, and returns its address. Rejects if the user cancels. */
const openCamera = async () => {
  const { Camera, CameraDirection, CameraResultType, CameraSource } = await import('@capacitor/camera')
  // The plugin's newer function would lose the photo if the phone closes the app while the camera is open.
  const { webPath = '' } = await Camera.getPhoto({
    source: CameraSource.Camera,
    direction: CameraDirection.Front,
    resultType: CameraResultType.Uri,
    quality: photoQuality,
    // Rotating the photo here could use up the memory of Android 7 and older, so `uploadPhoto` does it later.
    correctOrientation: hasMemoryToRotatePhoto(),
  })
  return webPath
}

const hasUserCanceled = (error: unknown) => (error as Error).message === 'pickFiles canceled.'

/**
 * Called if the app can't read the phone's photo library. Returns a promise that never resolves, because an error would
 * close the screen. So `usesFileDialogNext` stays true, and the screen's button opens the browser's file dialog instead.
 */
const stayOnScreenWithoutLibrary = () => waitUntilScreenCloses()

/** Lets the user select a photo from the phone's library, and returns its address. Rejects if the user cancels. */
const openLibrary = async () => {
  const { FilePicker } = await import('@capawesome/capacitor-file-picker')
  try {
    const { files } = await FilePicker.pickImages({ limit: 1 })
    return files[0]?.webPath ?? ''
  } catch (error) {
    if (hasUserCanceled(error)) throw error
    // The app can't read the library. This promise never resolves, so the screen stays open for another attempt.
    return stayOnScreenWithoutLibrary()
  }
}

/** Opens the phone's camera or photo library, and returns the address of the photo. Rejects if the user cancels. */
const requestFromPhone = (source: PhotoSource) => {
  // If the phone closes the app in the meantime, this screen gets the photo at the next start.
  rememberScreenWaitingForPhoto({ photoCanArriveAfterRestart: true })
  // If the phone never answers, the user can still add a photo with the browser's file dialog.
  usesFileDialogNext = true
  const photo = source === 'camera' ? openCamera() : openLibrary()
  return photo.finally(() => {
    usesFileDialogNext = false
    forgetScreenWaitingForPhoto()
  })
}

/**
 * The plugin that accesses the phone's files. Registered here, because importing its package would add code to every
 * screen.
 */
const Filesystem = registerPlugin<{ rmdir(folder: object): Promise<void> }>('Filesystem')

/**
 * Deletes the photos that the camera has stored in the app's own folder. On Android 10 and older, other apps could read
 * them there.
 */
const deleteCameraFiles = () => Filesystem.rmdir({ directory: 'EXTERNAL', path: 'Pictures', recursive: true })

/** Returns a photo from the phone's camera or library. Rejects if the user cancels. */
const getPhotoFromPhone = async (source: PhotoSource) => {
  // If the phone closed the app while the user was adding a photo, use that photo instead of asking for a new one.
  const address = session.latePhoto || (await requestFromPhone(source))
  session.latePhoto = ''
  const response = await fetch(address)
  const photo = await response.blob()
  // Delete the camera's files, because other apps could read them on Android 10 and older.
  if (source === 'camera') void deleteCameraFiles().catch(console.warn)
  return photo
}

// ---- In browsers ----

const frontCamera = 'user'

/**
 * Adds a hidden file field to the page. When the app clicks this field, the browser opens its file dialog. With the
 * source `camera`, mobile browsers open the camera instead.
 */
const addPhotoField = (source: PhotoSource) => {
  const field = document.createElement('input')
  field.type = 'file'
  field.accept = 'image/*'
  if (source === 'camera') field.setAttribute('capture', frontCamera)
  field.hidden = true
  document.body.append(field)
  return field
}

/** Lets the user select a photo in the browser's file dialog. Rejects if the user cancels. */
const getPhotoFromFileField = (source: PhotoSource) => {
  // With the source `camera`, mobile browsers open the camera instead of the file dialog.
  const field = addPhotoField(source)
  // If the phone closes the app in the meantime, the photo is lost, and the app says so at its next start.
  rememberScreenWaitingForPhoto({ photoCanArriveAfterRestart: false })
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
