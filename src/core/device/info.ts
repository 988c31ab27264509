import { Capacitor } from '@capacitor/core'
import { Device } from '@capacitor/device'
import { makeid } from '../formats/ids'

export const deviceField = {
  platform: 0,
  model: 1,
  systemVersion: 2,
  serialNumber: 3,
  id: 4,
  isEmulator: 5,
} as const

const platformNames: Record<string, string> = { android: 'Android', ios: 'iOS' }

const browserId = () => {
  const id = localStorage.getItem('_capuid') ?? makeid(32)
  localStorage.setItem('_capuid', id)
  return id
}

/** The keys are the numbers in `deviceField`. Empty until `loadDeviceInfo` has finished. */
let fields: Partial<Record<number, string>> = {}

const readFields = async () => {
  if (!Capacitor.isNativePlatform()) {
    fields = {
      // Browsers count as Android phones, because the app can only be set up on Android and iOS.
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

/** Must finish before `deviceInfo` is called. */
export const loadDeviceInfo = (): Promise<void> => {
  whenRead ??= readFields()
  return whenRead
}

/** Returns '' for unknown details, such as the serial number. */
export const deviceInfo = (field: number): string => fields[field] ?? ''

export const androidVersion = (userAgent = navigator.userAgent): string | undefined =>
  userAgent.toLowerCase().match(/android\s([0-9.]*)/)?.[1]

// Exported under the names that the platform's documentation uses.
export { androidVersion as Function_getAndroidVersion, deviceInfo as function_deviceinfox }
