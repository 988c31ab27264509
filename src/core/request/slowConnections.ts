// Mobile connections can be dead without an error, while a new one would get a response at once. So a request for data is
// sent several times, and the first response counts:
//
//   at once             on the first connection
//   after 20 seconds    on a new connection, and again after each failure
//   after a minute      all connections end without a response
import { defaultIdleTimeoutMs } from '../device/http'
import { type RawResponse, sendToRandomServer } from './servers'

/** After this time without a response, a request can be sent again. */
export const slowResponseMs = 20_000

const settlesWithin = (promise: Promise<unknown>, maxTimeMs: number) => {
  const onSettled = () => true
  const timeout = new Promise<boolean>(resolve => setTimeout(() => resolve(false), maxTimeMs))
  return Promise.race([promise.then(onSettled, onSettled), timeout])
}

/** Gives up after `maxTimeMs`, or when the first connection has ended, whose response or error then counts. */
const sendOnNewConnections = async (
  servers: readonly string[],
  text: string,
  maxTimeMs: number,
  firstResponse: Promise<RawResponse>,
) => {
  const endsAt = performance.now() + maxTimeMs
  const timeLeftMs = () => endsAt - performance.now()
  // Pause after each failure: for a second at first, and then twice as long each time.
  for (let pauseMs = 1000; timeLeftMs() > 0; pauseMs *= 2) {
    try {
      return await sendToRandomServer(servers, text, { idleTimeoutMs: timeLeftMs() })
    } catch {
      const hasFirstConnectionEnded = await settlesWithin(firstResponse, pauseMs)
      if (hasFirstConnectionEnded) break
    }
  }
  throw new Error('no response')
}

export const sendAndRepeatIfSlow: typeof sendToRandomServer = async (
  servers,
  text,
  { idleTimeoutMs = defaultIdleTimeoutMs } = {},
) => {
  const firstResponse = sendToRandomServer(servers, text, { idleTimeoutMs })
  if (await settlesWithin(firstResponse, slowResponseMs)) return firstResponse
  // The first connection stays open in the meantime, because its response may still arrive.
  const laterResponse = sendOnNewConnections(servers, text, idleTimeoutMs - slowResponseMs, firstResponse)
  try {
    return await Promise.any([firstResponse, laterResponse])
  } catch {
    // All connections have failed. This throws the error of the first one.
    return firstResponse
  }
}
