// Simulates what a phone does outside the app: providing photos, dialling numbers and opening other apps.
import { readFileSync } from 'node:fs'
import { expect, type Locator, type Page } from '@playwright/test'
import sharp from 'sharp'

/** Creates a photo that the phone took upright, with the GPS position in its metadata. */
export const createPhoto = (background = '#2aa5a5') =>
  sharp({
    create: { width: 800, height: 600, channels: 3, background, noise: { type: 'gaussian', mean: 128, sigma: 30 } },
  })
    .withExif({ IFD3: { GPSLatitudeRef: 'N', GPSLatitude: '33/1 34/1 23/1' } })
    .withMetadata({ orientation: 6 })
    .jpeg({ quality: 100 })
    .toBuffer()

/** Taps a control that opens the browser's file chooser, and selects a photo there. */
export const givePhoto = async (page: Page, control: Locator, background?: string) => {
  const opened = page.waitForEvent('filechooser')
  await control.click()
  const chooser = await opened
  await chooser.setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: await createPhoto(background) })
}

/** Records the pictures that the browser uploads from now on, as files. */
export const recordSentPictures = async (page: Page) => {
  const pictures: Buffer[] = []
  await page.exposeFunction('notePicture', (bytes: number[]) => pictures.push(Buffer.from(bytes)))
  await page.addInitScript(() => {
    const { fetch, notePicture } = window as unknown as Window & { notePicture: (bytes: number[]) => void }
    window.fetch = async (address, options) => {
      const picture = options?.body instanceof FormData && options.body.get('file')
      if (picture instanceof Blob) notePicture([...new Uint8Array(await picture.arrayBuffer())])
      return fetch(address, options)
    }
  })
  return pictures
}

/**
 * Records the phone numbers and web pages that the app opens from now on, without opening them. On a phone, a page from the
 * app's own host does open, in place of the app.
 */
export const recordOpenedLinks = async (page: Page) => {
  const opened: string[] = []
  await page.exposeFunction('noteOpened', (address: string) => opened.push(address))
  await page.addInitScript(() => {
    window.open = url => {
      const { androidBridge, noteOpened } = window as unknown as PhoneWindow
      const address = new URL(String(url), window.location.href)
      if (androidBridge && address.hostname === window.location.hostname) window.parent.location.href = address.href
      else noteOpened(String(url))
      // Another app is in the foreground now.
      if (androidBridge) document.hasFocus = () => false
      return null
    }
  })
  return opened
}

// ---- An Android phone ----

/** The result of a plugin's method, or a function that computes it from the options of the call. */
type Result = object | ((options: never) => unknown)
/** Results by plugin and method. */
type Plugins = Record<string, Record<string, Result>>

/** What the camera returns. It has stored the photo in the app's folder. */
export const cameraPhoto = {
  webPath: '/_capacitor_file_/storage/emulated/0/Android/data/com.mirvale.app/files/Pictures/JPEG_1.jpg',
  format: 'jpeg',
  saved: false,
}
/** What the gallery returns when one photo is selected. */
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

/** Never resolves, like a camera or a gallery in which the user never takes or selects a photo. */
const waitForever = () => new Promise<never>(() => {})

/** Returns an approximate position, unless the app asks for high accuracy. */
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

/** Creates the request's form, if both its headers and its data type declare one. */
const createForm = ({ headers, dataType, data = [] }: HttpRequest) => {
  if (headers?.['Content-Type'] !== 'multipart/form-data' || dataType !== 'formData') return
  const form = new FormData()
  for (const { key, value, contentType, fileName } of data) {
    form.append(key, new File([Buffer.from(value, 'base64')], fileName, { type: contentType }))
  }
  return form
}

const parseIfJson = (text: string) => {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/**
 * Sends a request like the phone's native HTTP, which needs an absolute address, has no timeout by default, and returns
 * responses of any status.
 */
const sendRequest = async (request: HttpRequest) => {
  const { url, method, responseType, readTimeout } = request
  const signal = Number.isInteger(readTimeout) ? AbortSignal.timeout(readTimeout as number) : undefined
  const response = await fetch(url, { method, body: createForm(request), redirect: 'manual', signal })
  const { status, headers } = response
  const text = await response.text()
  const isJson = responseType === 'json' || headers.get('Content-Type')?.includes('application/json')
  return { url, status, headers: Object.fromEntries(headers), data: isJson ? parseIfJson(text) : text }
}

/** The phone's plugins, with all permissions granted. */
const defaultPlugins: Plugins = {
  App: { exitApp: {} },
  Badge: { set: {} },
  BatteryOptimization: { isBatteryOptimizationEnabled: { enabled: false } },
  Camera: {
    checkPermissions: { camera: 'granted', photos: 'granted' },
    getPhoto: waitForever,
  },
  CapacitorHttp: { request: sendRequest },
  Device: {
    getInfo: { platform: 'android', model: 'SM-A155F', osVersion: '15', isVirtual: false },
    getId: { identifier: '6f1c2b0a9d3e4f58' },
  },
  EdgeToEdge: { disable: {}, enable: {}, setBackgroundColor: {} },
  FilePicker: { pickImages: waitForever },
  Geolocation: { getCurrentPosition },
  LocalNotifications: {
    checkPermissions: { display: 'granted' },
    checkExactNotificationSetting: { exact_alarm: 'granted' },
    createChannel: {},
    getDeliveredNotifications: { notifications: [] },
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

/**
 * The phone's side of the bridge between the app and its plugins, run in each page. It serves only the main frame, and
 * events wait until the app listens to them.
 */
const installBridge = () => {
  const phone = window as unknown as PhoneWindow
  const listeners: Record<string, string[]> = {}
  const reply = (message: object) => phone.androidBridge.onmessage?.({ data: JSON.stringify(message) })
  const deliver = async (event: string) => {
    const data = listeners[event] && (await phone.takeEvent(event))
    if (data) for (const callbackId of listeners[event] ?? []) reply({ callbackId, success: true, data })
  }
  const postMessage = (message: string) => {
    if (window !== window.top) return
    const { callbackId, pluginId, methodName, options } = JSON.parse(message)
    if (methodName === 'addListener') {
      const event = `${pluginId}.${options.eventName}`
      listeners[event] = [...(listeners[event] ?? []), callbackId]
      void deliver(event)
      return
    }
    void phone.askPhone(pluginId, methodName, options).then(result => reply({ callbackId, ...result }))
  }
  phone.androidBridge = { postMessage, deliver }
}

/** Lists the plugins and their methods in the format that the app's native bridge expects. */
const describePlugins = (plugins: Plugins) =>
  Object.entries(plugins).map(([name, methods]) => ({
    name,
    methods: [
      { name: 'addListener' },
      { name: 'removeListener' },
      ...Object.keys(methods).map(method => ({ name: method, rtype: 'promise' })),
    ],
  }))

const keyboardHeight = 384

const { SystemBars } = JSON.parse(readFileSync('capacitor.config.json', 'utf8')).plugins

/** Returns the plugin results of a phone with an older version of Android. */
export const olderAndroid = (osVersion: string): Plugins => ({
  Device: { getInfo: { platform: 'android', model: 'SM-G950F', osVersion, isVirtual: false } },
})

/**
 * Makes the browser look like an Android phone to the app. `asked` records the options of each call to a plugin, as in
 * `asked['Share.share']`. `overrides` adds or replaces the results of plugins; a call fails when its function throws.
 */
export const emulatePhone = async (page: Page, overrides: Plugins = {}) => {
  // Android reports "connected" only once it has reached Google, so this phone has a network without being "connected".
  const isOnline = () => page.evaluate(() => navigator.onLine)
  const getStatus = async () => ({ connected: false, connectionType: (await isOnline()) ? 'wifi' : 'none' })
  await page.route('**/_capacitor_file_/**', async route =>
    route.fulfill({ contentType: 'image/jpeg', body: await createPhoto() }),
  )
  // Photos from the gallery have no file extension, so the phone doesn't know their type.
  await page.route('**/_capacitor_content_/**', async route => route.fulfill({ body: await createPhoto() }))
  const plugins: Plugins = { ...defaultPlugins, Network: { getStatus } }
  for (const [name, methods] of Object.entries(overrides)) plugins[name] = { ...plugins[name], ...methods }
  const asked: Record<string, unknown[]> = {}
  const pendingEvents = new Map<string, object>()
  await page.exposeFunction('askPhone', async (plugin: string, method: string, options: never) => {
    const name = `${plugin}.${method}`
    asked[name] = [...(asked[name] ?? []), options]
    const result = plugins[plugin]?.[method]
    try {
      return { success: true, data: typeof result === 'function' ? await result(options) : result }
    } catch (reason) {
      const { message, code } = reason as { message: string; code?: string }
      return { success: false, error: { message, code } }
    }
  })
  await page.exposeFunction('takeEvent', (event: string) => {
    const data = pendingEvents.get(event)
    pendingEvents.delete(event)
    return data
  })
  // On a phone, the servers are another origin, so the browser blocks their responses: only native HTTP works.
  await page.route(/\/Apps\.php|\/upload\/.+\.php/, route => route.abort())
  await page.addInitScript(installBridge)
  await page.addInitScript({ path: 'node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js' })
  await page.addInitScript(plugins => {
    ;(window as unknown as PhoneWindow).Capacitor.PluginHeaders = plugins
  }, describePlugins(plugins))

  /** Sends an event to the app, and waits until the app has received it. */
  const sendEvent = async (event: string, data: object) => {
    pendingEvents.set(event, data)
    // This fails while a screen is loading. The screen then fetches the event itself when it begins to listen.
    await page
      .evaluate(event => (window as unknown as PhoneWindow).androidBridge?.deliver(event), event)
      .catch(() => {})
    await expect.poll(() => pendingEvents.has(event)).toBe(false)
  }
  return {
    asked,
    /** The pictures that the phone has uploaded, as files. */
    sentPictures: () =>
      (asked['CapacitorHttp.request'] as HttpRequest[]).flatMap(({ data = [] }) =>
        data.map(({ value }) => Buffer.from(value, 'base64')),
      ),
    pressBack: () => sendEvent('App.backButton', { canGoBack: false }),
    /**
     * Shrinks the window by the keyboard's height. Up to Android 10, the plugins for newer phones would subtract it a second
     * time if they weren't disabled.
     */
    openKeyboard: async () => {
      const phone = plugins.Device?.getInfo as { osVersion: string }
      const isDisabled = SystemBars.insetsHandling === 'disable' && asked['EdgeToEdge.disable']
      const isSubtractedTwice = Number.parseFloat(phone.osVersion) <= 10 && !isDisabled
      const lostHeight = isSubtractedTwice ? 2 * keyboardHeight : keyboardHeight
      await page.setViewportSize({ width: 390, height: 844 - lostHeight })
    },
    /** Taps a notification that the app had scheduled. Call it before opening a screen if the tap starts the app. */
    tapNotification: (notification: unknown) =>
      sendEvent('LocalNotifications.localNotificationActionPerformed', { actionId: 'tap', notification }),
  }
}
