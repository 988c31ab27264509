// Gets a photo from the camera or the photo library.
import type { CameraPermissionType } from '@capacitor/camera'
import { Capacitor } from '@capacitor/core'
import { logSection, writeLog } from '../console'

export type PhotoSource = 'camera' | 'library'

export const usesFileDialog = !Capacitor.isNativePlatform()

const getPhotoFromFileDialog = (source: PhotoSource) =>
  new Promise<Blob | undefined>(resolve => {
    const field = document.createElement('input')
    field.type = 'file'
    field.accept = 'image/*'
    // With this attribute, mobile browsers open the front camera instead of the file dialog.
    if (source === 'camera') field.setAttribute('capture', 'user')
    field.oncancel = () => resolve(undefined)
    field.onchange = () => resolve(field.files?.[0])
    field.hidden = true
    document.body.append(field)
    field.click()
  })

/** The JPEG quality in percent. Low, so that photos are small enough for mobile networks. */
export const photoQuality = 20

const openCamera = async () => {
  const { Camera, CameraDirection, CameraResultType, CameraSource } = await import('@capacitor/camera')
  const { webPath } = await Camera.getPhoto({
    source: CameraSource.Camera,
    direction: CameraDirection.Front,
    resultType: CameraResultType.Uri,
    quality: photoQuality,
    correctOrientation: true,
  })
  return webPath
}

const openLibrary = async () => {
  const { FilePicker } = await import('@capawesome/capacitor-file-picker')
  const { files } = await FilePicker.pickImages({ limit: 1 })
  return files[0]?.webPath
}

/** Returns undefined or rejects if the user takes or selects no photo. */
export const getPhoto = async (source: PhotoSource): Promise<Blob | undefined> => {
  if (usesFileDialog) return getPhotoFromFileDialog(source)
  const address = await (source === 'camera' ? openCamera() : openLibrary())
  if (!address) return undefined
  const response = await fetch(address)
  return response.blob()
}

// ---- Permissions ----

/**
 * Loads the camera plugin on phones. Returns undefined in browsers, which ask for permission themselves when the app
 * opens the camera. Returns the whole module, because `await` would mistake the plugin itself for a promise.
 */
const loadCameraModule = async () => (Capacitor.isNativePlatform() ? import('@capacitor/camera') : undefined)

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

export const requestCameraPermission = (): Promise<'y' | 'n'> => requestPermission('CAMERA', 'camera')
export const requestImagesPermission = (): Promise<'y' | 'n'> => requestPermission('READ_MEDIA_IMAGES', 'photos')
export const requestVideosPermission = (): Promise<'y' | 'n'> => requestPermission('READ_MEDIA_VIDEO', 'photos')

// Exported under the names that the platform's documentation uses.
export {
  requestCameraPermission as Click_permissions_CAMERA,
  requestImagesPermission as Click_permissions_IMAGES,
  requestVideosPermission as Click_permissions_VIDEO,
}
