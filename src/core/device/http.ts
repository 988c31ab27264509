// HTTP requests. On phones, they are sent by the phone instead of the page: the app's address there differs from that
// of every server, and a browser only lets a page read responses from other addresses if the server allows it.
import { Capacitor } from '@capacitor/core'

/** If no data arrives for this long, a connection counts as dead. Slow responses may take longer in total. */
export const defaultIdleTimeoutMs = 60_000

/** How long the phone tries to connect to each address of a server. */
const maxConnectTimeoutMs = 10_000

/**
 * Aborts a request if no data arrives for `timeoutMs`. Callers use `restart` whenever data arrives. The timer needn't
 * be stopped, because aborting has no effect once the request has finished.
 */
export const startIdleTimer = (timeoutMs: number, abortRequest: () => void): { restart: () => void } => {
  let timer: ReturnType<typeof setTimeout>
  const restart = () => {
    clearTimeout(timer)
    timer = setTimeout(abortRequest, timeoutMs)
  }
  restart()
  return { restart }
}

/** The shell's window. Plugins only work there, not in its frames. */
interface WindowWithPlugins {
  Capacitor: {
    nativePromise(plugin: string, method: string, options: object): Promise<{ status: number; data: unknown }>
  }
}

/** Returns how long the phone tries to connect to a server, and how long it then waits for data. */
const phoneTimeouts = (idleTimeoutMs: number) => {
  // The phone ignores a timeout that isn't a whole number, and would wait forever.
  const readTimeout = Math.ceil(idleTimeoutMs)
  return { connectTimeout: Math.min(readTimeout, maxConnectTimeoutMs), readTimeout }
}

/** Whether a response redirects from HTTP to HTTPS. Phones only follow redirects that keep the protocol. */
const isRedirectToHttps = (status: number, { protocol }: URL) => status < 400 && protocol !== 'https:'

/**
 * Lets the phone send a request, and returns the data of the response. If the server redirects to HTTPS, sends the
 * request again there. In the shell's frames, uses the plugin of the shell (`window.parent`), which stays open, so the
 * request continues when the user leaves the screen. `options` are passed to the plugin.
 */
export const sendNativeHttpRequest = async (
  address: string,
  idleTimeoutMs: number,
  options: object,
): Promise<unknown> => {
  const { Capacitor } = window.parent as unknown as WindowWithPlugins
  const url = new URL(address, window.location.href)
  const { status, data } = await Capacitor.nativePromise('CapacitorHttp', 'request', {
    url: url.href,
    ...phoneTimeouts(idleTimeoutMs),
    ...options,
  })
  if (status < 300) return data
  if (!isRedirectToHttps(status, url)) throw new Error(`${status}`)
  url.protocol = 'https:'
  return sendNativeHttpRequest(url.href, idleTimeoutMs, options)
}

export interface SendOptions {
  /** Lets the browser finish the request if the user leaves the screen. Phones always do. */
  keepalive?: boolean
  /** The request fails if no data arrives for this many milliseconds. */
  idleTimeoutMs?: number
}

/** Returns a response with the same body, and calls `onData` whenever a part of the body arrives. */
const withDataListener = ({ body }: Response, onData: () => void) => {
  const listener = new TransformStream({
    transform: (chunk, output) => {
      onData()
      output.enqueue(chunk)
    },
  })
  return new Response(body?.pipeThrough(listener))
}

/** Sends a request from the browser, and returns the JSON of the response. Fails if no data arrives for too long. */
const fetchFromPage = async (address: string, idleTimeoutMs: number, keepalive?: boolean) => {
  const controller = new AbortController()
  const idleTimer = startIdleTimer(idleTimeoutMs, () => controller.abort())
  const response = await fetch(address, { keepalive, signal: controller.signal })
  if (!response.ok) throw new Error(`${response.status}`)
  return withDataListener(response, idleTimer.restart).json()
}

/** Sends a request, and returns the JSON of the response. Fails if no data arrives for too long. */
export const fetchJson = async (
  address: string,
  { keepalive, idleTimeoutMs = defaultIdleTimeoutMs }: SendOptions,
): Promise<unknown> =>
  Capacitor.isNativePlatform()
    ? sendNativeHttpRequest(address, idleTimeoutMs, { responseType: 'json' })
    : fetchFromPage(address, idleTimeoutMs, keepalive)
