// Lets a test delay, lose or replace the servers' responses, and count the requests that reached them.
import type { Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import { changeTokens, findRequester } from '../server/requesters'
import { encrypt } from '../src/core/wire/envelope'

const requests = '**/Apps.php*'

const createDeferred = () => {
  let resolve = () => {}
  const promise = new Promise<void>(done => {
    resolve = done
  })
  return { promise, resolve }
}

/** Holds back the app's requests, or another file, until the returned function is called. `times` limits how many. */
export const holdRequests = async (
  page: Page,
  { url = requests, ...options }: { url?: string | ((url: URL) => boolean); times?: number } = {},
) => {
  const released = createDeferred()
  await page.route(url, route => released.promise.then(() => route.fallback()), options)
  return released.resolve
}

/** Sends the app's requests at once, but holds back the responses until the returned function is called. */
export const holdResponses = async (page: Page) => {
  const released = createDeferred()
  await page.route(requests, async route => {
    const response = await route.fetch()
    await released.promise
    await route.fulfill({ response })
  })
  return released.resolve
}

/** Counts the requests that have reached the servers and whose verb ends with this text. */
export const countRequests = ({ log }: Platform, ending: string) => log.filter(verb => verb.endsWith(ending)).length

/**
 * Lets all requests fail whose verb ends with this text, and resolves when the first one arrives. After a 503, the servers
 * haven't carried it out. After 'lost', they have, but the app gets no response.
 */
export const failRequests = ({ state }: Platform, ending: string, failure: 503 | 'lost') =>
  new Promise<void>(resolve => {
    state.trouble = verb => {
      if (!verb.endsWith(ending)) return
      resolve()
      return failure
    }
  })

/** Creates a response with this content, such as "on<@>1174<@>off", for the session with this token. */
export const createResponse = (platform: Platform, content: string, token = 'session') => ({
  ajx: encrypt(platform.release.Divor_CodInstallID, content),
  ajxER: 'vide',
  ...changeTokens(platform.world, findRequester(platform.world, token)),
})
