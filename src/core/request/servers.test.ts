// @vitest-environment happy-dom
import { Capacitor } from '@capacitor/core'
import { expect, test, vi } from 'vitest'
import { retryDelayMs, send, sendHedged } from './servers'

test('waits for a reply that arrives slowly, but not for one that stops', async () => {
  vi.useFakeTimers()
  let line: ReadableStreamDefaultController<Uint8Array>
  vi.stubGlobal('fetch', async (_: string, { signal }: { signal: AbortSignal }) => {
    const start = (opened: typeof line) => {
      line = opened
      signal.onabort = () => line.error(signal.reason)
    }
    return new Response(new ReadableStream({ start }))
  })
  const hear = async (...pieces: string[]) => {
    for (const piece of pieces) {
      await vi.advanceTimersByTimeAsync(900)
      line.enqueue(new TextEncoder().encode(piece))
    }
  }
  const slow = send(['/'], '', { idleTimeout: 1000 })
  await hear('{"aj', 'x":', '"on"}')
  line!.close()
  expect(await slow).toEqual({ ajx: 'on' })

  const silent = expect(send(['/'], '', { idleTimeout: 1000 })).rejects.toThrow()
  await hear('{"aj')
  await vi.advanceTimersByTimeAsync(1000)
  await silent
})

test('sends the request again when the connection dies in the middle of an answer', async () => {
  vi.useFakeTimers()
  const start = (line: ReadableStreamDefaultController) => line.enqueue(new TextEncoder().encode('{"aj'))
  const answers = [new Response(new ReadableStream({ start })), Response.json({ ajx: 'on' })]
  vi.stubGlobal('fetch', async () => answers.shift())
  const answer = sendHedged(['/'], '')
  await vi.advanceTimersByTimeAsync(retryDelayMs)
  vi.useRealTimers()
  expect(await answer).toEqual({ ajx: 'on' })
})

test('on a phone, follows a redirect to HTTPS and accepts no web page as a reply', async () => {
  const secure = 'https://a.example/Apps.php?'
  const members = { ajx: 'on' }
  const asked: string[] = []
  const ask = (...answers: object[]) => {
    asked.length = 0
    const nativePromise = async (_plugin: string, _method: string, { url }: { url: string }) => {
      asked.push(url)
      return answers.shift()
    }
    Object.assign(window, { androidBridge: {} })
    Object.assign(Capacitor, { nativePromise })
    return send(['http://a.example/'], 'a')
  }
  expect(await ask({ status: 301, data: '' }, { status: 200, data: members })).toEqual(members)
  expect(asked[1]).toBe(asked[0]?.replace('http://a.example/Apps.php?', secure))
  await expect(ask({ status: 200, data: '<p>Welcome</p>' })).rejects.toThrow()
  await expect(ask({ status: 503, data: members })).rejects.toThrow('503')
  await expect(ask({ status: 301, data: '' }, { status: 301, data: '' })).rejects.toThrow('301')
})
