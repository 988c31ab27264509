import type { CameraPermissionType } from '@capacitor/camera'
import { Capacitor } from '@capacitor/core'
import { Function_console, logSection } from '../console'

/** A browser asks by itself when the camera or a file is wanted. */
const phone = async () => Capacitor.isNativePlatform() && import('@capacitor/camera')

/** Whether the phone asks no more: only its settings can change that. */
export const isCameraRefused = async () => {
  const plugin = await phone()
  return plugin && (await plugin.Camera.checkPermissions()).camera === 'denied'
}

const permission = (name: string, type: CameraPermissionType) => async (): Promise<'y' | 'n'> => {
  Function_console(logSection.general, name)
  const plugin = await phone()
  if (!plugin || (await plugin.Camera.checkPermissions())[type] === 'granted') {
    Function_console(logSection.general, `${name}  Permission  is  : /true`)
    return 'y'
  }
  try {
    const granted = (await plugin.Camera.requestPermissions({ permissions: [type] }))[type] === 'granted'
    Function_console(logSection.general, `Click ${name} : ${granted ? 'ON' : 'OFF'}`)
    return granted ? 'y' : 'n'
  } catch {
    Function_console(logSection.general, `Click ${name} : ERROR`)
    return 'n'
  }
}

export const Click_permissions_CAMERA = permission('CAMERA', 'camera')
export const Click_permissions_IMAGES = permission('READ_MEDIA_IMAGES', 'photos')
export const Click_permissions_VIDEO = permission('READ_MEDIA_VIDEO', 'photos')
