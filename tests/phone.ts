// What a person's phone does around the app: it gives photos, dials, and opens other apps.
import { readFileSync } from 'node:fs'
import { expect, type Locator, type Page } from '@playwright/test'
import sharp from 'sharp'

/** A photo that was taken upright, with the place where it was taken. */
export const createPhoto = (background = '#2aa5a5') =>
  sharp({
    create: { width: 800, height: 600, channels: 3, background, noise: { type: 'gaussian', mean: 128, sigma: 30 } },
  })
    .withExif({ IFD3: { GPSLatitudeRef: 'N', GPSLatitude: '33/1 34/1 23/1' } })
    .withMetadata({ orientation: 6 })
    .jpeg({ quality: 100 })
    .toBuffer()

/** Taps a control that wants a photo, and gives it one. */
export const givePhoto = async (page: Page, control: Locator, background?: string) => {
  const asked = page.waitForEvent('filechooser')
  await control.click()
  await (await asked).setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: await createPhoto(background) })
}

/** The pictures that leave a browser from now on, byte for byte. */
export const recordSentPictures = async (page: Page) => {
  const pictures: Buffer[] = []
  await page.exposeFunction('notePicture', (bytes: number[]) => pictures.push(Buffer.from(bytes)))
  await page.addInitScript(() => {
    const { send } = XMLHttpRequest.prototype
    XMLHttpRequest.prototype.send = function (body) {
      const picture = body instanceof FormData && body.get('file')
      const { notePicture } = window as unknown as { notePicture: (bytes: number[]) => void }
      if (picture instanceof Blob) void picture.arrayBuffer().then(bytes => notePicture([...new Uint8Array(bytes)]))
      send.call(this, body)
    }
  })
  return pictures
}

/**
 * The numbers that are dialled and the pages that are opened from now on, in order; none of them really opens. On a phone
 * the app's own address isn't outside: a page from there opens in place of the app.
 */
export const recordOpenedLinks = async (page: Page) => {
  const opened: string[] = []
  await page.exposeFunction('noteOpened', (address: string) => opened.push(address))
  await page.addInitScript(() => {
    window.open = to => {
      const { androidBridge, noteOpened } = window as unknown as PhoneWindow
      const address = new URL(String(to), window.location.href)
      if (androidBridge && address.hostname === window.location.hostname) window.parent.location.href = address.href
      else noteOpened(String(to))
      // Another app stands in front now.
      if (androidBridge) document.hasFocus = () => false
      return null
    }
  })
  return opened
}

// ---- An Android phone ----

type Answer = object | ((asked: never) => unknown)
type Plugins = Record<string, Record<string, Answer>>

/** Folders of the app's own that other apps can read up to Android 10. */
const folders: Record<string, string> = { EXTERNAL: '/storage/emulated/0/Android/data/com.mirvale.app/files' }

/** A photo as the phone's camera answers with it, and one of the gallery's, which stays where it is. */
export const cameraPhoto = {
  webPath: `/_capacitor_file_${folders.EXTERNAL}/Pictures/JPEG_1.jpg`,
  format: 'jpeg',
  saved: false,
}
export const chosenPhotos = {
  files: [
    {
      name: '1000000033.jpg',
      mimeType: 'image/jpeg',
      path: 'content://media/picker/0/com.android.providers.media.photopicker/media/1000000033',
      webPath: '/_capacitor_content_/media/picker/0/com.android.providers.media.photopicker/media/1000000033',
    },
  ],
}

/** It stays open until somebody takes or chooses a picture. */
const staysOpen = () => new Promise<never>(() => {})

/** Without a demand for more, the place is only roughly told. */
const getCurrentPosition = ({ enableHighAccuracy }: { enableHighAccuracy?: boolean }) => ({
  coords: enableHighAccuracy ? { latitude: 33.5731, longitude: -7.5898 } : { latitude: 33.59, longitude: -7.61 },
})

interface HttpRequest {
  url: string
  method?: string
  headers?: Record<string, string>
  data?: { key: string; value: string; contentType: string; fileName: string }[]
  dataType?: string
  responseType?: string
  readTimeout?: number
}

/** Only what says that it is a form is sent as one. */
const formOf = ({ headers, dataType, data = [] }: HttpRequest) => {
  if (headers?.['Content-Type'] !== 'multipart/form-data' || dataType !== 'formData') return
  const form = new FormData()
  for (const { key, value, contentType, fileName } of data) {
    form.append(key, new File([Buffer.from(value, 'base64')], fileName, { type: contentType }))
  }
  return form
}

const parsed = (text: string) => {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** The phone's own HTTP: it wants a whole address, waits for ever unless told otherwise, and takes any status. */
const sendRequest = async (request: HttpRequest) => {
  const { url, method, responseType, readTimeout } = request
  const signal = Number.isInteger(readTimeout) ? AbortSignal.timeout(readTimeout as number) : undefined
  const answer = await fetch(url, { method, body: formOf(request), redirect: 'manual', signal })
  const text = await answer.text()
  const isJson = responseType === 'json' || answer.headers.get('Content-Type')?.includes('application/json')
  return { url, status: answer.status, headers: Object.fromEntries(answer.headers), data: isJson ? parsed(text) : text }
}

/** What the phone answers to each plugin, with all permissions granted. It has no others. */
const usual: Plugins = {
  App: { exitApp: {} },
  Badge: { set: {} },
  BatteryOptimization: { isBatteryOptimizationEnabled: { enabled: false } },
  Camera: {
    checkPermissions: { camera: 'granted', photos: 'granted' },
    getPhoto: staysOpen,
  },
  CapacitorHttp: { request: sendRequest },
  Device: {
    getInfo: { platform: 'android', model: 'SM-A155F', osVersion: '15', isVirtual: false },
    getId: { identifier: '6f1c2b0a9d3e4f58' },
  },
  EdgeToEdge: { disable: {}, enable: {}, setBackgroundColor: {} },
  FilePicker: { pickImages: staysOpen },
  Geolocation: { getCurrentPosition },
  LocalNotifications: {
    checkPermissions: { display: 'granted' },
    checkExactNotificationSetting: { exact_alarm: 'granted' },
    createChannel: {},
    removeAllDeliveredNotifications: {},
    schedule: { notifications: [] },
  },
  Share: { canShare: { value: true }, share: {} },
  StatusBar: { setBackgroundColor: {}, setStyle: {} },
  SystemBars: { setStyle: {} },
}

interface Bridge {
  postMessage: (message: string) => void
  onmessage?: (event: { data: string }) => void
  deliver: (event: string) => Promise<void>
}

interface PhoneWindow extends Window {
  noteOpened: (address: string) => void
  androidBridge: Bridge
  Capacitor: { PluginHeaders: unknown }
  askPhone: (plugin: string, method: string, options: unknown) => Promise<object>
  takeEvent: (event: string) => Promise<unknown>
}

/** The phone's end of the bridge. It answers the main frame only, and keeps an event until somebody listens. */
const bridge = () => {
  const phone = window as unknown as PhoneWindow
  const heard: Record<string, string[]> = {}
  const reply = (message: object) => phone.androidBridge.onmessage?.({ data: JSON.stringify(message) })
  const deliver = async (event: string) => {
    const data = heard[event] && (await phone.takeEvent(event))
    if (data) for (const callbackId of heard[event] ?? []) reply({ callbackId, success: true, data })
  }
  const postMessage = (message: string) => {
    if (window !== window.top) return
    const { callbackId, pluginId, methodName, options } = JSON.parse(message)
    if (methodName === 'addListener') {
      const event = `${pluginId}.${options.eventName}`
      heard[event] = [...(heard[event] ?? []), callbackId]
      void deliver(event)
      return
    }
    void phone.askPhone(pluginId, methodName, options).then(answer => reply({ callbackId, ...answer }))
  }
  phone.androidBridge = { postMessage, deliver }
  // It offers to read codes, but the part that would do it was never installed.
  const BarcodeDetector = class {
    static getSupportedFormats = async () => ['qr_code']
    detect = async () => []
  }
  Object.assign(phone, { BarcodeDetector })
}

const describe = (plugins: Plugins) =>
  Object.entries(plugins).map(([name, methods]) => ({
    name,
    methods: [
      { name: 'addListener' },
      { name: 'removeListener' },
      ...Object.keys(methods).map(method => ({ name: method, rtype: 'promise' })),
    ],
  }))

/** How much of the screen it takes. */
const keyboard = 384

const { SystemBars } = JSON.parse(readFileSync('capacitor.config.json', 'utf8')).plugins

/** One that runs an older Android. */
export const olderAndroid = (osVersion: string): Plugins => ({
  Device: { getInfo: { platform: 'android', model: 'SM-G950F', osVersion, isVirtual: false } },
})

/**
 * Makes the browser an Android phone, as far as the app can tell. It notes what it is asked, as `asked['Share.share']`,
 * and more answers can be given, or others: an answer that throws is a refusal.
 */
export const emulatePhone = async (page: Page, more: Plugins = {}) => {
  // There may be a network, but Android has never got through to Google, which is what it calls connected.
  const online = () => page.evaluate(() => navigator.onLine)
  const getStatus = async () => ({ connected: false, connectionType: (await online()) ? 'wifi' : 'none' })
  const removed: string[] = []
  const rmdir = ({ directory, path }: Record<string, string>) => {
    removed.push(`${folders[directory ?? '']}/${path}/`)
    return {}
  }
  await page.route('**/_capacitor_file_/**', async route => {
    const isGone = removed.some(folder => route.request().url().includes(folder))
    await route.fulfill(isGone ? { status: 404 } : { contentType: 'image/jpeg', body: await createPhoto() })
  })
  // Without an ending, nothing says what it is.
  await page.route('**/_capacitor_content_/**', async route => route.fulfill({ body: await createPhoto() }))
  const plugins: Plugins = { ...usual, Network: { getStatus }, Filesystem: { rmdir } }
  for (const [name, methods] of Object.entries(more)) plugins[name] = { ...plugins[name], ...methods }
  const asked: Record<string, unknown[]> = {}
  const events = new Map<string, object>()
  await page.exposeFunction('askPhone', async (plugin: string, method: string, options: never) => {
    const name = `${plugin}.${method}`
    asked[name] = [...(asked[name] ?? []), options]
    const answer = plugins[plugin]?.[method]
    try {
      return { success: true, data: typeof answer === 'function' ? await answer(options) : answer }
    } catch (reason) {
      const { message, code } = reason as { message: string; code?: string }
      return { success: false, error: { message, code } }
    }
  })
  await page.exposeFunction('takeEvent', (event: string) => {
    const data = events.get(event)
    events.delete(event)
    return data
  })
  // The app's pages have an address of their own there, and no server allows them to read its answers.
  await page.route(/\/Apps\.php|\/upload\/.+\.php/, route => route.abort())
  await page.addInitScript(bridge)
  await page.addInitScript({ path: 'node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js' })
  await page.addInitScript(plugins => {
    ;(window as unknown as PhoneWindow).Capacitor.PluginHeaders = plugins
  }, describe(plugins))

  const fire = async (event: string, data: object) => {
    events.set(event, data)
    // A screen that is just opening asks by itself.
    await page
      .evaluate(event => (window as unknown as PhoneWindow).androidBridge?.deliver(event), event)
      .catch(() => {})
    await expect.poll(() => events.has(event)).toBe(false)
  }
  return {
    asked,
    /** The pictures that have left the phone, byte for byte. */
    sentPictures: () =>
      (asked['CapacitorHttp.request'] as HttpRequest[]).flatMap(({ data = [] }) =>
        data.map(({ value }) => Buffer.from(value, 'base64')),
      ),
    /** The photo of an app that ended while it was taken or chosen. */
    bringPhoto: (data: object = cameraPhoto) => fire('App.appRestoredResult', { success: true, data }),
    /** Whether other apps can still read the photo that was taken. */
    isLeft: () => page.evaluate(async address => (await fetch(address)).ok, cameraPhoto.webPath),
    pressBack: () => fire('App.backButton', { canGoBack: false }),
    /** The window makes room for it. Up to Android 10 what does so on newer phones takes that room away once more. */
    openKeyboard: async () => {
      const phone = plugins.Device?.getInfo as { osVersion: string }
      const isOff = SystemBars.insetsHandling === 'disable' && asked['EdgeToEdge.disable']
      const room = Number.parseFloat(phone.osVersion) <= 10 && !isOff ? 2 * keyboard : keyboard
      await page.setViewportSize({ width: 390, height: 844 - room })
    },
    /** Taps a notification, as the app had it shown. One that starts the app is tapped before its first screen opens. */
    tapNotification: (notification: unknown) =>
      fire('LocalNotifications.localNotificationActionPerformed', { actionId: 'tap', notification }),
  }
}
