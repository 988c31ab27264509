// Provides information about the phone, such as its model. Browsers count as Android phones.
import { Capacitor } from '@capacitor/core'
import { Device } from '@capacitor/device'
import { makeid } from '../formats/ids'

/** The details that `deviceInfo` can return: `deviceInfo(deviceField.model)` returns the phone's model. */
export const deviceField = {
  platform: 0,
  model: 1,
  systemVersion: 2,
  serialNumber: 3,
  id: 4,
  isEmulator: 5,
} as const

const platformNames: Record<string, string> = { android: 'Android', ios: 'iOS' }

/** Returns the id of this browser. Creates and stores it the first time. */
const browserId = () => {
  const id = localStorage.getItem('_capuid') ?? makeid(32)
  localStorage.setItem('_capuid', id)
  return id
}

/** The phone's details. The keys are the numbers in `deviceField`. Empty until `loadDeviceInfo` has finished. */
let fields: Partial<Record<number, string>> = {}

/**
 * Reads the phone's details into `fields`. Leaves out unknown ones, such as the serial number. Browsers count as
 * Android phones, because the app can only be set up on Android and iOS.
 */
const readFields = async () => {
  if (!Capacitor.isNativePlatform()) {
    fields = {
      [deviceField.platform]: 'Android',
      [deviceField.systemVersion]: androidVersion(),
      [deviceField.id]: browserId(),
      [deviceField.isEmulator]: 'false',
    }
    return
  }
  const [info, id] = await Promise.all([Device.getInfo(), Device.getId()])
  const platform = Capacitor.getPlatform()
  fields = {
    [deviceField.platform]: platformNames[platform] ?? platform,
    [deviceField.model]: info.model,
    [deviceField.systemVersion]: info.osVersion,
    [deviceField.id]: id.identifier,
    [deviceField.isEmulator]: String(info.isVirtual),
  }
}

let whenRead: Promise<void> | undefined

/** Reads the phone's details, so that `deviceInfo` can return them. Later calls return the same promise. */
export const loadDeviceInfo = (): Promise<void> => {
  whenRead ??= readFields()
  return whenRead
}

/** Returns information about the phone: for example, its model for `deviceField.model`. Returns '' if it is unknown. */
export const deviceInfo = (field: number): string => fields[field] ?? ''

/** Returns the version of Android that the browser reports, or undefined on other systems. */
export const androidVersion = (userAgent = navigator.userAgent): string | undefined =>
  userAgent.toLowerCase().match(/android\s([0-9.]*)/)?.[1]

// Exported under the names that the platform's documentation uses.
export { androidVersion as Function_getAndroidVersion, deviceInfo as function_deviceinfox }
