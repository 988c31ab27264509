// The local platform, tested over the network as phones use it.
import { once } from 'node:events'
import { connect } from 'node:net'
import sharp from 'sharp'
import { io } from 'socket.io-client'
import type { Platform } from '../server/platform'
import { createAccountRequest } from '../src/core/wire/accounts'
import { fetchHomeConfigurationRequest } from '../src/core/wire/configuration'
import { decrypt, encrypt } from '../src/core/wire/envelope'
import { invalidRequestCode, notAllowedCode } from '../src/core/wire/responseCodes'
import { pushMessage } from '../src/core/wire/shell'
import { expect, test } from './app'
import { queryString } from './request'

const decryptResponse = ({ release }: Platform, text: string) => decrypt(release.Divor_CodInstallID, text)

test('answers a malformed request with an error code', async ({ request, platform }) => {
  const response = await (await request.get('/Apps.php?aGVsbG8')).json()
  expect(response.ajx).toBe('vide')
  expect(decrypt(platform.release.passphrases.error, response.ajxER)).toBe(`ER<@>${invalidRequestCode}`)
})

test('refuses requests with an unknown session', async ({ request, platform }) => {
  const query = queryString(platform, fetchHomeConfigurationRequest, {}, 'guessed')
  const refused = await (await request.get(`/Apps.php?${query}`)).json()
  expect(refused).toMatchObject({ TVG: platform.world.token, TVU: 'vide', TVC: 'vide', TVCU: 'vide' })
  expect(decryptResponse(platform, refused.ajx)).toBe(`off<@>${notAllowedCode}`)
})

test('the server keeps running after malformed addresses', async ({ baseURL, request }) => {
  const { hostname, port } = new URL(baseURL ?? '')
  for (const address of ['//%@x#', 'http://%@x/']) {
    const socket = connect(Number(port), hostname)
    socket.write(`GET ${address} HTTP/1.1\r\nHost: localhost\r\n\r\n`)
    await once(socket, 'data')
    socket.destroy()
  }
  expect((await request.get('/')).status()).toBe(200)
})

test('refuses requests and uploads that other websites send', async ({ request }) => {
  const headers = { 'Sec-Fetch-Site': 'cross-site' }
  expect((await request.get('/', { headers })).status()).toBe(200)
  expect((await request.get('/Apps.php?x', { headers })).status()).toBe(403)
  expect((await request.post('/upload/up_Mirvale.php', { headers })).status()).toBe(403)
})

test('accepts a request that is longer than Node’s default limit of 16 kB', async ({ request, platform }) => {
  const { accounts } = platform.world
  const before = accounts.length
  const name = 'مختبر الأسنان '.repeat(150)
  const account = {
    name,
    kind: 'dentiste',
    icon: '',
    logo: '',
    phone: '0522000000',
    whatsapp: '',
    paypal: '',
    visa: '',
  }
  const place = { bank: '', legalForm: '', companyRegister: '', taxId: '', city: '1', district: '', position: '' }
  const values = { device: 'd', user: '1', language: 'ar', description: { ...account, ...place }, patient: '' }
  platform.world.signIn.mostAccounts = 100
  platform.world.users[0]!.sessions = [{ token: 'session', device: 'd', link: '', notifiedUpTo: 0 }]
  const address = `/Apps.php?${queryString(platform, createAccountRequest, values)}`
  expect(address.length).toBeGreaterThan(16_384)
  const response = await (await request.get(address)).json()
  expect(decryptResponse(platform, response.ajx)).toMatch(/^on<@>1160<@>/)
  expect(accounts.slice(before).map(({ name }) => name)).toEqual([name])
})

test('stores uploaded pictures in two sizes under generated names, and refuses other files', async ({ request }) => {
  const upload = async (name: string, buffer: Buffer) => {
    const multipart = { file: { name, mimeType: 'image/jpeg', buffer } }
    return (await request.post('/upload/up_Mirvale.php?n=../../1&fotoLast=../x', { multipart })).text()
  }
  const picture = sharp({ create: { width: 1600, height: 1200, channels: 3, background: '#2aa5a5' } })
  const reply = await upload('../../../closed.html', await picture.jpeg().toBuffer())
  const stored = reply.match(/^on@_@([\w-]+_RESIZE\.jpg)$/)?.[1] ?? ''
  const widthOf = async (name: string) =>
    (await sharp(await (await request.get(`/upload/${name}`)).body()).metadata()).width
  expect(await widthOf(stored)).toBe(640)
  expect(await widthOf(stored.replace('_RESIZE', ''))).toBe(1600)

  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>'
  for (const text of ['<script>', drawing]) expect(await upload('a.jpg', Buffer.from(text))).toBe('off')
  const incomplete = await request.post('/upload/up_Mirvale.php', {
    headers: { 'Content-Type': 'multipart/form-data; boundary=x' },
    data: '--x\r\nContent-Disposition: form-data; name="file"; filename="a.jpg"\r\n\r\nhalf a pict',
  })
  expect(await incomplete.text()).toBe('off')
  expect((await request.get('/upload/..%2F..%2Fpackage.json')).status()).toBe(404)
})

test('tells a connected phone immediately that the user’s access has changed or the user was deactivated', async ({
  baseURL,
  platform,
}) => {
  const { world, release } = platform
  const [user, link] = [world.users[0]!, world.links[3]!]
  user.sessions = [{ token: 'session', device: 'd', link: link.id, notifiedUpTo: 0 }]
  const info = `RD1@CompteUser_TokenVariable@apps1@session<_>fr<_>${release.Divor_CodInstallID}`
  const address = `${baseURL}Apps.php?${encrypt(release.passphrases.envelope, info)}`
  const socket = io(baseURL, { extraHeaders: { 'my-url-info': address, 'my-token-user': user.id } })
  const nextMessage = () =>
    new Promise(resolve =>
      socket.once('datamsg', ({ ajx }) => resolve(pushMessage.read(decryptResponse(platform, ajx)))),
    )

  const first = nextMessage()
  socket.emit('Missajour')
  expect(await first).toMatchObject({ state: 'on', TVG: 'g1', TVU: 'u1', TVC: 'c4', TVCU: 'l404', notification: '0' })
  for (const [change, message] of [
    [() => Object.assign(link, { token: 'new' }), { state: 'on', TVCU: 'new' }],
    [() => Object.assign(user, { state: '2' }), { state: 'off' }],
  ] as const) {
    const next = nextMessage()
    change()
    platform.notifyListeners()
    expect(await next).toMatchObject(message)
  }
  socket.close()
})
