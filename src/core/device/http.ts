// On a phone the pages have an address of their own, so a browser lets them read only what a server allows them to. The
// phone's own HTTP needs nobody's leave.
import { Capacitor } from '@capacitor/core'

/** After so many milliseconds without a word a connection is dead, however long a slow one takes to tell everything. */
export const defaultIdleTimeout = 60_000

/** The phone waits that long for each address of a server, one after the other. */
const longestKnock = 10_000

/** Gives up when nothing is heard for that long. What it returns is to be called whenever something is. */
export const idleTimer = (idleTimeout: number, giveUp: () => void) => {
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
export const sendByPhone = async (address: string, idleTimeout: number, more: object): Promise<unknown> => {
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
  return sendByPhone(url.href, idleTimeout, more)
}

export interface SendOptions {
  /** A write arrives even when its screen is left. */
  keepalive?: boolean
  /** After how many milliseconds of silence it fails. An answer that comes slowly is waited for. */
  idleTimeout?: number
  /** It may leave a second time while the first has no answer yet. */
  again?: boolean
}

/** After so much silence a connection can be dead, while a new one is answered at once. */
export const retryDelay = 20_000

/** Then it asks by a new one, too, for the rest of the time. It may be the server that is slow: whatever answers first counts. */
const firstAnswer = async <Answer>(
  ask: (idleTimeout: number) => Promise<Answer>,
  { idleTimeout = defaultIdleTimeout, again }: SendOptions,
) => {
  const first = ask(idleTimeout)
  if (!again || idleTimeout <= retryDelay) return first
  const silence = new Promise<'silence'>(end => setTimeout(end, retryDelay, 'silence'))
  if ((await Promise.race([first, silence])) !== 'silence') return first
  return Promise.any([first, ask(idleTimeout - retryDelay)]).catch(() => first)
}

const readByPage = async (address: () => string, how: SendOptions) => {
  const silence = new AbortController()
  const heard = idleTimer(how.idleTimeout ?? defaultIdleTimeout, () => silence.abort())
  const reply = await firstAnswer(async () => {
    const reply = await fetch(address(), { keepalive: how.keepalive, signal: silence.signal })
    if (!reply.ok) throw new Error(`${reply.status}`)
    return reply
  }, how)
  const listened = new TransformStream({
    transform: (piece, rest) => {
      heard()
      rest.enqueue(piece)
    },
  })
  return new Response(reply.body?.pipeThrough(listened)).json()
}

/** What a server answers in JSON. Each request needs an address of its own: a browser lets the same one wait. */
export const fetchJson = (address: () => string, how: SendOptions): Promise<unknown> =>
  Capacitor.isNativePlatform()
    ? firstAnswer(idleTimeout => sendByPhone(address(), idleTimeout, { responseType: 'json' }), how)
    : readByPage(address, how)
