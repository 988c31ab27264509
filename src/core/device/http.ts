// HTTP requests. On phones, they are sent by the phone instead of the page: the app's address there differs from that
// of every server, and a browser only lets a page read responses from other addresses if the server allows it.
import { Capacitor } from '@capacitor/core'

/** If no data arrives for this long, a connection counts as dead. Slow responses may take longer in total. */
export const defaultIdleTimeoutMs = 60_000

/** How long the phone tries to connect to each address of a server. */
const maxConnectTimeoutMs = 10_000

/**
 * Calls `onTimeout` when the time is over. Returns a function that starts the time again. If the caller uses it
 * whenever data arrives, only a silent connection times out.
 */
export const startIdleTimer = (timeoutMs: number, onTimeout: () => void): (() => void) => {
  let timer: ReturnType<typeof setTimeout>
  const restart = () => {
    clearTimeout(timer)
    timer = setTimeout(onTimeout, timeoutMs)
  }
  restart()
  return restart
}

interface PhoneWindow {
  Capacitor: {
    nativePromise(plugin: string, method: string, options: object): Promise<{ status: number; data: unknown }>
  }
}

/**
 * Lets the phone send a request, and returns the data of the response. The request continues when the user leaves the
 * screen. `options` are passed to the Capacitor plugin.
 */
export const sendNativeHttpRequest = async (
  address: string,
  idleTimeoutMs: number,
  options: object,
): Promise<unknown> => {
  // Plugins only work in the shell's window, not in its frames.
  const { Capacitor } = window.parent as unknown as PhoneWindow
  const url = new URL(address, window.location.href)
  // The phone ignores a timeout that isn't a whole number, and would wait forever.
  const timeoutMs = Math.ceil(idleTimeoutMs)
  const { status, data } = await Capacitor.nativePromise('CapacitorHttp', 'request', {
    url: url.href,
    connectTimeout: Math.min(timeoutMs, maxConnectTimeoutMs),
    readTimeout: timeoutMs,
    ...options,
  })
  if (status < 300) return data
  const isRedirect = status < 400
  if (!isRedirect || url.protocol === 'https:') throw new Error(`${status}`)
  // Unlike browsers, phones don't follow redirects from HTTP to HTTPS.
  url.protocol = 'https:'
  return sendNativeHttpRequest(url.href, idleTimeoutMs, options)
}

export interface SendOptions {
  /** Lets the browser finish the request if the user leaves the screen. Phones always do. */
  keepalive?: boolean
  /** The request fails if no data arrives for this many milliseconds. */
  idleTimeoutMs?: number
}

/** Sends a request from the browser, and returns the JSON of the response. Fails if no data arrives for too long. */
const fetchFromPage = async (address: string, idleTimeoutMs: number, keepalive?: boolean) => {
  const controller = new AbortController()
  // The timer isn't stopped, because aborting has no effect once the whole response has arrived.
  const restartTimer = startIdleTimer(idleTimeoutMs, () => controller.abort())
  const response = await fetch(address, { keepalive, signal: controller.signal })
  if (!response.ok) throw new Error(`${response.status}`)
  // The body may arrive slowly, in many parts. Each part is passed on unchanged, and restarts the timer.
  const timedBody = response.body?.pipeThrough(
    new TransformStream({
      transform: (chunk, output) => {
        restartTimer()
        output.enqueue(chunk)
      },
    }),
  )
  return new Response(timedBody).json()
}

/** Sends a request, and returns the JSON of the response. Fails if no data arrives for too long. */
export const fetchJson = async (
  address: string,
  { keepalive, idleTimeoutMs = defaultIdleTimeoutMs }: SendOptions,
): Promise<unknown> =>
  Capacitor.isNativePlatform()
    ? sendNativeHttpRequest(address, idleTimeoutMs, { responseType: 'json' })
    : fetchFromPage(address, idleTimeoutMs, keepalive)
