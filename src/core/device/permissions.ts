// Checks and requests permissions for the camera and the photo library.
import type { CameraPermissionType } from '@capacitor/camera'
import { Capacitor } from '@capacitor/core'
import { logSection, writeLog } from '../console'

type CameraModule = typeof import('@capacitor/camera')

/**
 * Loads the camera plugin on phones. Returns undefined in browsers, which ask for permission themselves when the app
 * opens the camera. Returns the whole module, because `await` would mistake the plugin itself for a promise.
 */
const loadCameraModule = async () => (Capacitor.isNativePlatform() ? import('@capacitor/camera') : undefined)

/**
 * Whether the phone no longer shows the permission prompt. The user can then only allow the camera in the phone's
 * settings.
 */
export const isCameraPermissionDenied = async (): Promise<boolean> => {
  const module = await loadCameraModule()
  if (!module) return false
  const permissions = await module.Camera.checkPermissions()
  return permissions.camera === 'denied'
}

/**
 * Shows the phone's permission prompt. Returns the user's answer for the log: "ON", "OFF", or "ERROR" if the prompt
 * fails.
 */
const showPermissionPrompt = async ({ Camera }: CameraModule, type: CameraPermissionType) => {
  try {
    const permissions = await Camera.requestPermissions({ permissions: [type] })
    return permissions[type] === 'granted' ? 'ON' : 'OFF'
  } catch {
    return 'ERROR'
  }
}

/** Writes a message about permissions to the log. The platform's documentation defines the exact messages. */
const log = (text: string) => writeLog(logSection.general, text)

/**
 * Asks the user for a permission, unless the app already has it. Returns "y" if the app has it afterwards, otherwise
 * "n".
 */
const requestPermission = async (nameInLog: string, type: CameraPermissionType): Promise<'y' | 'n'> => {
  log(nameInLog)
  const module = await loadCameraModule()
  const isInBrowser = module === undefined
  // Browsers ask for the permission themselves when the app needs it.
  const isGranted = isInBrowser || (await module.Camera.checkPermissions())[type] === 'granted'
  if (isGranted) {
    // "/true" means that the app didn't have to ask.
    log(`${nameInLog}  Permission  is  : /true`)
    return 'y'
  }
  // "ON" if the user agrees, otherwise "OFF" or "ERROR".
  const answerForLog = await showPermissionPrompt(module, type)
  log(`Click ${nameInLog} : ${answerForLog}`)
  const hasUserAgreed = answerForLog === 'ON'
  return hasUserAgreed ? 'y' : 'n'
}

export const Click_permissions_CAMERA = (): Promise<'y' | 'n'> => requestPermission('CAMERA', 'camera')
export const Click_permissions_IMAGES = (): Promise<'y' | 'n'> => requestPermission('READ_MEDIA_IMAGES', 'photos')
export const Click_permissions_VIDEO = (): Promise<'y' | 'n'> => requestPermission('READ_MEDIA_VIDEO', 'photos')
