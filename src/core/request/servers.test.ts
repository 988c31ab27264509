// @vitest-environment happy-dom
import { Capacitor } from '@capacitor/core'
import { expect, test, vi } from 'vitest'
import { retryDelay, send, sendHedged } from './servers'

test('a reply may take as long as the network needs, but not fall silent', async () => {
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

test('a connection that dies in the middle of an answer costs seconds', async () => {
  vi.useFakeTimers()
  const start = (line: ReadableStreamDefaultController) => line.enqueue(new TextEncoder().encode('{"aj'))
  const answers = [new Response(new ReadableStream({ start })), Response.json({ ajx: 'on' })]
  vi.stubGlobal('fetch', async () => answers.shift())
  const answer = sendHedged(['/'], '')
  await vi.advanceTimersByTimeAsync(retryDelay)
  vi.useRealTimers()
  expect(await answer).toEqual({ ajx: 'on' })
})

test('a phone follows its server to https, and takes no page for a reply', async () => {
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
