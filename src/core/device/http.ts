// On a phone the pages have an address of their own, so a browser lets them read only what a server allows them to. The
// phone's own HTTP needs nobody's leave.
import { Capacitor } from '@capacitor/core'

/** After so many milliseconds without a word a connection is dead, however long a slow one takes to tell everything. */
export const defaultIdleTimeoutMs = 60_000

/** The phone waits that long for each address of a server, one after the other. */
const longestKnock = 10_000

/** Gives up when nothing is heard for that long. What it returns is to be called whenever something is. */
export const startIdleTimer = (idleTimeout: number, giveUp: () => void) => {
  let timer: ReturnType<typeof setTimeout>
  const heard = () => {
    clearTimeout(timer)
    timer = setTimeout(giveUp, idleTimeout)
  }
  heard()
  return heard
}

interface PhoneWindow {
  Capacitor: {
    nativePromise(plugin: string, method: string, options: object): Promise<{ status: number; data: unknown }>
  }
}

/** Sends a request from the phone itself, which goes on when the screen is left, and gives what the answer holds. */
export const sendNatively = async (address: string, idleTimeout: number, more: object): Promise<unknown> => {
  // The phone listens to the app's window alone, to none of its frames.
  const { Capacitor } = window.parent as unknown as PhoneWindow
  const url = new URL(address, window.location.href)
  // It takes no notice of a fraction, and would wait for ever.
  const timeout = Math.ceil(idleTimeout)
  const { status, data } = await Capacitor.nativePromise('CapacitorHttp', 'request', {
    url: url.href,
    connectTimeout: Math.min(timeout, longestKnock),
    readTimeout: timeout,
    ...more,
  })
  if (status < 300) return data
  if (status >= 400 || url.protocol === 'https:') throw new Error(`${status}`)
  // Unlike a browser, it doesn't follow a server that has moved on to https.
  url.protocol = 'https:'
  return sendNatively(url.href, idleTimeout, more)
}

export interface SendOptions {
  /** A write arrives even when its screen is left. */
  keepalive?: boolean
  /** After how many milliseconds of silence it fails. An answer that comes slowly is waited for. */
  idleTimeout?: number
}

const fetchByPage = async (address: string, idleTimeout: number, keepalive?: boolean) => {
  const silence = new AbortController()
  const heard = startIdleTimer(idleTimeout, () => silence.abort())
  const reply = await fetch(address, { keepalive, signal: silence.signal })
  if (!reply.ok) throw new Error(`${reply.status}`)
  const listened = new TransformStream({
    transform: (piece, rest) => {
      heard()
      rest.enqueue(piece)
    },
  })
  return new Response(reply.body?.pipeThrough(listened)).json()
}

/** What a server answers in JSON. */
export const fetchJson = async (
  address: string,
  { keepalive, idleTimeout = defaultIdleTimeoutMs }: SendOptions,
): Promise<unknown> =>
  Capacitor.isNativePlatform()
    ? sendNatively(address, idleTimeout, { responseType: 'json' })
    : fetchByPage(address, idleTimeout, keepalive)
