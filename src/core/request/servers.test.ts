// @vitest-environment happy-dom
import { Capacitor } from '@capacitor/core'
import { expect, test, vi } from 'vitest'
import { sendAndRepeatIfSlow, sendToRandomServer, slowResponseMs } from './servers'

test('gives up on a slow response only when data stops arriving', async () => {
  vi.useFakeTimers()
  let connection: ReadableStreamDefaultController<Uint8Array>
  vi.stubGlobal('fetch', async (_: string, { signal }: { signal: AbortSignal }) => {
    const start = (controller: typeof connection) => {
      connection = controller
      signal.onabort = () => connection.error(signal.reason)
    }
    return new Response(new ReadableStream({ start }))
  })
  const receive = async (...pieces: string[]) => {
    for (const piece of pieces) {
      await vi.advanceTimersByTimeAsync(900)
      connection.enqueue(new TextEncoder().encode(piece))
    }
  }
  const slowResponse = sendToRandomServer(['/'], '', { idleTimeoutMs: 1000 })
  await receive('{"aj', 'x":', '"on"}')
  connection!.close()
  expect(await slowResponse).toEqual({ ajx: 'on' })

  const failure = expect(sendToRandomServer(['/'], '', { idleTimeoutMs: 1000 })).rejects.toThrow()
  await receive('{"aj')
  await vi.advanceTimersByTimeAsync(1000)
  await failure
})

test('repeats a request if the connection breaks in the middle of the response', async () => {
  vi.useFakeTimers()
  const start = (connection: ReadableStreamDefaultController) => connection.enqueue(new TextEncoder().encode('{"aj'))
  const responses = [new Response(new ReadableStream({ start })), Response.json({ ajx: 'on' })]
  vi.stubGlobal('fetch', async () => responses.shift())
  const response = sendAndRepeatIfSlow(['/'], '')
  await vi.advanceTimersByTimeAsync(slowResponseMs)
  vi.useRealTimers()
  expect(await response).toEqual({ ajx: 'on' })
})

test('follows a server’s redirect to HTTPS on phones, but rejects web pages and errors as responses', async () => {
  const secureUrl = 'https://a.example/Apps.php?'
  const members = { ajx: 'on' }
  const requestedUrls: string[] = []
  const ask = (...responses: object[]) => {
    requestedUrls.length = 0
    const nativePromise = async (_plugin: string, _method: string, { url }: { url: string }) => {
      requestedUrls.push(url)
      return responses.shift()
    }
    Object.assign(window, { androidBridge: {} })
    Object.assign(Capacitor, { nativePromise })
    return sendToRandomServer(['http://a.example/'], 'a')
  }
  expect(await ask({ status: 301, data: '' }, { status: 200, data: members })).toEqual(members)
  expect(requestedUrls[1]).toBe(requestedUrls[0]?.replace('http://a.example/Apps.php?', secureUrl))
  await expect(ask({ status: 200, data: '<p>Welcome</p>' })).rejects.toThrow()
  await expect(ask({ status: 503, data: members })).rejects.toThrow('503')
  await expect(ask({ status: 301, data: '' }, { status: 301, data: '' })).rejects.toThrow('301')
})
