import type { CameraPermissionType } from '@capacitor/camera'
import { Capacitor } from '@capacitor/core'
import { logSection, writeLog } from '../console'

type CameraModule = typeof import('@capacitor/camera')

/**
 * Loads the camera plugin on phones. Returns undefined in browsers, which ask for permission themselves when the app
 * opens the camera. Returns the whole module, because `await` would mistake the plugin itself for a promise.
 */
const loadCameraModule = async () => (Capacitor.isNativePlatform() ? import('@capacitor/camera') : undefined)

/** Whether the phone no longer asks the user, so that they can only allow the camera in the phone's settings. */
export const isCameraPermissionDenied = async (): Promise<boolean> => {
  const module = await loadCameraModule()
  if (!module) return false
  const permissions = await module.Camera.checkPermissions()
  return permissions.camera === 'denied'
}

/** Returns the user's answer for the log. */
const showPermissionPrompt = async ({ Camera }: CameraModule, type: CameraPermissionType) => {
  try {
    const permissions = await Camera.requestPermissions({ permissions: [type] })
    return permissions[type] === 'granted' ? 'ON' : 'OFF'
  } catch {
    return 'ERROR'
  }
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
  const answer = await showPermissionPrompt(module, type)
  log(`Click ${nameInLog} : ${answer}`)
  return answer === 'ON' ? 'y' : 'n'
}

export const Click_permissions_CAMERA = (): Promise<'y' | 'n'> => requestPermission('CAMERA', 'camera')
export const Click_permissions_IMAGES = (): Promise<'y' | 'n'> => requestPermission('READ_MEDIA_IMAGES', 'photos')
export const Click_permissions_VIDEO = (): Promise<'y' | 'n'> => requestPermission('READ_MEDIA_VIDEO', 'photos')
