// Describes the phone. A browser counts as an Android phone.
import { Capacitor } from '@capacitor/core'
import { Device } from '@capacitor/device'
import { makeid } from '../formats/ids'

/** The fields of `function_deviceinfox`. */
export const deviceField = {
  platform: 0,
  model: 1,
  systemVersion: 2,
  serialNumber: 3,
  id: 4,
  isEmulator: 5,
} as const

const platformNames: Record<string, string> = { android: 'Android', ios: 'iOS' }

/** Returns the id of this browser, and creates it the first time. */
const browserId = () => {
  const id = localStorage.getItem('_capuid') ?? makeid(32)
  localStorage.setItem('_capuid', id)
  return id
}

/** Ordered like `deviceField`. */
let fields: readonly string[] = []

const readFields = async () => {
  if (!Capacitor.isNativePlatform()) {
    fields = ['Android', '', Function_getAndroidVersion() ?? '', '', browserId(), 'false']
    return
  }
  const [info, id] = await Promise.all([Device.getInfo(), Device.getId()])
  const platform = Capacitor.getPlatform()
  fields = [platformNames[platform] ?? platform, info.model, info.osVersion, '', id.identifier, String(info.isVirtual)]
}

let whenRead: Promise<void> | undefined

/** Has to finish before `function_deviceinfox` is called. Further calls return the same promise. */
export const readDeviceInfo = () => {
  whenRead ??= readFields()
  return whenRead
}

/** Returns one of the `deviceField`s as text. */
export const function_deviceinfox = (field: number) => fields[field] ?? ''

export const Function_getAndroidVersion = (userAgent = navigator.userAgent) =>
  userAgent.toLowerCase().match(/android\s([0-9.]*)/)?.[1]
