// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { send } from './servers'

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
  const slow = send(['/'], '', { patience: 1000 })
  await hear('{"aj', 'x":', '"on"}')
  line!.close()
  expect(await slow).toEqual({ ajx: 'on' })

  const silent = expect(send(['/'], '', { patience: 1000 })).rejects.toThrow()
  await hear('{"aj')
  await vi.advanceTimersByTimeAsync(1000)
  await silent
})
