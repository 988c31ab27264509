// The phone that the app runs on. In a browser it is an Android phone of the browser's own version.
import { Capacitor } from '@capacitor/core'
import { Device } from '@capacitor/device'
import { makeid } from '../formats/ids'

const platformNames: Record<string, string> = { android: 'Android', ios: 'iOS' }

let fields: readonly string[] = []

/** A browser has no number of its own. It gets one, and keeps it. */
const browserId = () => {
  const id = localStorage.getItem('_capuid') ?? makeid(32)
  localStorage.setItem('_capuid', id)
  return id
}

const read = async () => {
  if (!Capacitor.isNativePlatform()) {
    fields = ['Android', '', Function_getAndroidVersion() ?? '', '', browserId(), 'false']
    return
  }
  const [info, id] = await Promise.all([Device.getInfo(), Device.getId()])
  const name = Capacitor.getPlatform()
  fields = [platformNames[name] ?? name, info.model, info.osVersion, '', id.identifier, String(info.isVirtual)]
}

let reading: Promise<void> | undefined

/** Reads what requests carry, once; after it `function_deviceinfox` answers at once. */
export const readDeviceInfo = () => {
  reading ??= read()
  return reading
}

/** 0 platform, 1 model, 2 system version, 3 serial number, 4 device id, 5 whether it is an emulator. */
export const function_deviceinfox = (index: number) => fields[index] ?? ''

export const Function_getAndroidVersion = (userAgent = navigator.userAgent) =>
  userAgent.toLowerCase().match(/android\s([0-9.]*)/)?.[1]
