// Gets a photo from the camera or the photo library.
import type { CameraPermissionType } from '@capacitor/camera'
import { Capacitor, registerPlugin } from '@capacitor/core'
import { isPhotoWaitingForOtherAccount } from '../capture/pendingPhoto'
import { logSection, writeLog } from '../console'
import { waitUntilScreenCloses } from '../navigation'
import { deviceField, deviceInfo } from './info'

export type PhotoSource = 'camera' | 'library'

/** Stays true if the phone never answers, for example because the photo is too large for the app's memory. */
let isWaitingForPhone = false

/** Without an answer from the phone, the user can still add a photo with the browser's file dialog. */
export const usesFileDialog = (): boolean => !Capacitor.isNativePlatform() || isWaitingForPhone

/** Returns undefined if the user cancels. */
const getPhotoFromFileField = async (source: PhotoSource) => {
  // After a double tap, use the same field again: a second one would cancel the selection in the first.
  const field = document.querySelector<HTMLInputElement>('input[type="file"]') ?? document.createElement('input')
  field.type = 'file'
  field.accept = 'image/*'
  // With this attribute, mobile browsers open the front camera instead of the file dialog.
  if (source === 'camera') field.setAttribute('capture', 'user')
  field.hidden = true
  document.body.append(field)
  const photo = await new Promise<Blob | undefined>(resolve => {
    field.oncancel = () => resolve(undefined)
    field.onchange = () => resolve(field.files?.[0])
    field.click()
  })
  field.remove()
  return photo
}

/** The JPEG quality in percent. Low, so that photos are small enough for mobile networks. */
export const photoQuality = 20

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

/** Returns the address of the photo, or '' if the user cancels. */
const openLibrary = async () => {
  const { FilePicker } = await import('@capawesome/capacitor-file-picker')
  try {
    const { files } = await FilePicker.pickImages({ limit: 1 })
    return files[0]?.webPath ?? ''
  } catch (error) {
    const hasUserCanceled = (error as Error).message === 'pickFiles canceled.'
    // If the library can't be read, don't answer: the screen stays open, and its button then opens the file dialog.
    return hasUserCanceled ? '' : waitUntilScreenCloses()
  }
}

/** Accesses the phone's files. Registered here, because importing its package would add code to every screen. */
const Filesystem = registerPlugin<Record<'rmdir' | 'deleteFile', (path: object) => Promise<void>>>('Filesystem')

/**
 * Returns undefined if the user takes or selects no photo. Rejects if the photo can't be read. `deliveredAddress` is the
 * address of a photo that the phone has already delivered.
 */
export const getPhoto = async (source: PhotoSource, deliveredAddress?: string): Promise<Blob | undefined> => {
  if (usesFileDialog()) return getPhotoFromFileField(source)
  const requestAddress = source === 'camera' ? openCamera : openLibrary
  isWaitingForPhone = true
  const address = deliveredAddress || (await requestAddress().catch(() => ''))
  isWaitingForPhone = false
  if (!address) return undefined
  const response = await fetch(address)
  const photo = await response.blob()
  if (source === 'camera') {
    // On Android 10 and older, other apps could read the photos that the camera has stored in the app's folder. Lost photos may
    // be left there, too, so delete the whole folder, unless another account still needs one of them.
    const deletion = isPhotoWaitingForOtherAccount()
      ? Filesystem.deleteFile({ directory: 'EXTERNAL', path: `Pictures/${address.split('/').pop()}` })
      : Filesystem.rmdir({ directory: 'EXTERNAL', path: 'Pictures', recursive: true })
    void deletion.catch(console.warn)
  }
  return photo
}

// ---- Permissions ----

/**
 * Loads the camera plugin on phones. Returns undefined in browsers, which ask for permission themselves when the app
 * opens the camera. Returns the whole module, because `await` would mistake the plugin itself for a promise.
 */
const loadCameraModule = async () => (Capacitor.isNativePlatform() ? import('@capacitor/camera') : undefined)

/** Whether the phone no longer asks the user, so that they can only allow the camera in the phone's settings. */
export const isCameraPermissionDenied = async (): Promise<boolean> => {
  const module = await loadCameraModule()
  const permissions = await module?.Camera.checkPermissions()
  return permissions?.camera === 'denied'
}

/** The platform's documentation defines the exact messages. */
const log = (text: string) => writeLog(logSection.general, text)

/** Returns "y" if the app has the permission afterwards, otherwise "n". */
const requestPermission = async (nameInLog: string, type: CameraPermissionType): Promise<'y' | 'n'> => {
  log(nameInLog)
  const module = await loadCameraModule()
  const isGranted = !module || (await module.Camera.checkPermissions())[type] === 'granted'
  if (isGranted) {
    // "/true" means that the app didn't have to ask.
    log(`${nameInLog}  Permission  is  : /true`)
    return 'y'
  }
  const answer = await module.Camera.requestPermissions({ permissions: [type] }).then(
    permissions => (permissions[type] === 'granted' ? 'ON' : 'OFF'),
    () => 'ERROR',
  )
  log(`Click ${nameInLog} : ${answer}`)
  return answer === 'ON' ? 'y' : 'n'
}

export const Click_permissions_CAMERA = (): Promise<'y' | 'n'> => requestPermission('CAMERA', 'camera')
export const Click_permissions_IMAGES = (): Promise<'y' | 'n'> => requestPermission('READ_MEDIA_IMAGES', 'photos')
export const Click_permissions_VIDEO = (): Promise<'y' | 'n'> => requestPermission('READ_MEDIA_VIDEO', 'photos')
