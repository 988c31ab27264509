// Permissions for the camera and the photo library.
import type { CameraPermissionType } from '@capacitor/camera'
import { Capacitor } from '@capacitor/core'
import { logSection, Function_console as writeLog } from '../console'

/**
 * Loads the camera plugin on phones. Returns undefined in browsers, which ask for permission by themselves when the app
 * opens the camera. Returns the whole module, because `await` would call a function `then` of the plugin itself.
 */
const loadCameraModule = async () => (Capacitor.isNativePlatform() ? import('@capacitor/camera') : undefined)

/** True when the phone no longer shows the permission prompt. From then on, only its settings can allow the camera. */
export const isCameraPermissionDenied = async (): Promise<boolean> => {
  const module = await loadCameraModule()
  if (!module) return false
  const permissions = await module.Camera.checkPermissions()
  return permissions.camera === 'denied'
}

/**
 * Returns a function that asks the user for a permission, unless the app already has it. That function returns "y" if
 * the app has the permission afterwards, or else "n". In browsers, it always returns "y".
 */
const requestPermission = (nameInLog: string, type: CameraPermissionType) => async (): Promise<'y' | 'n'> => {
  // These texts in the log are given by the platform's documents.
  const log = (text: string) => writeLog(logSection.general, text)
  log(nameInLog)
  const module = await loadCameraModule()
  // Browsers have no such module. They ask the user by themselves when the app opens the camera.
  const needsRequest = module !== undefined && (await module.Camera.checkPermissions())[type] !== 'granted'
  if (!needsRequest) {
    log(`${nameInLog}  Permission  is  : /true`)
    return 'y'
  }
  try {
    const permissions = await module.Camera.requestPermissions({ permissions: [type] })
    const isGranted = permissions[type] === 'granted'
    log(`Click ${nameInLog} : ${isGranted ? 'ON' : 'OFF'}`)
    return isGranted ? 'y' : 'n'
  } catch {
    log(`Click ${nameInLog} : ERROR`)
    return 'n'
  }
}

export const Click_permissions_CAMERA = requestPermission('CAMERA', 'camera')
export const Click_permissions_IMAGES = requestPermission('READ_MEDIA_IMAGES', 'photos')
export const Click_permissions_VIDEO = requestPermission('READ_MEDIA_VIDEO', 'photos')
