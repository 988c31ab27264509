// @vitest-environment happy-dom
import { Capacitor } from '@capacitor/core'
import { expect, test } from 'vitest'
import { sendToRandomServer } from './servers'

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
