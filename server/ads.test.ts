import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { adListSummaryCodec, jobVerbs, secondHandVerbs } from '../src/core/wire/ads'
import type { Fields, ValuesOf } from '../src/core/wire/codec'
import type { Verb } from '../src/core/wire/verb'
import { request } from '../tests/request'
import { terminalCommands } from './commands'
import { createPlatform } from './platform'
import { sampleWorld } from './world'

const start = () => {
  const platform = createPlatform(sampleWorld(), JSON.parse(readFileSync('release.json', 'utf8')))
  const { users, links } = platform.world
  /** Lets somebody enter an account. */
  const enter = (user: string, account: string) => {
    const link = links.find(link => link.user === user && link.account === account)!.id
    users.find(({ id }) => id === user)!.sessions.push({ token: `${user} ${account}`, device: 'd', link, heard: 0 })
    return `${user} ${account}`
  }
  return { platform, enter }
}

const text = { title: 'Lampe', description: 'Neuve', phone: '', whatsapp: '+212612', figure: '100', city: '1' }
const firstPage = { offset: 'n', anchor: '0', autoDell: undefined }
const outcome = (state: string) => ({ code: '1174', outcome: state })

test('an ad lives from its draft to its end, and others see it only while it is published', () => {
  const { platform, enter } = start()
  const [author, reader] = [enter('1', '4'), enter('1', '6')]
  const verbs = secondHandVerbs
  const ask = <V extends Fields, R extends Fields>(verb: Verb<V, R>, values: ValuesOf<V>, token = author) =>
    request(platform, verb, values, token)
  const { id } = ask(verbs.Article_add, { ad: text, autoTimeDell: '30' })
  const listed = (state: string) => ask(verbs.list_myarticle, { state }).rows.filter(row => row.id === id).length
  const seen = () => ask(verbs.Article_afiche, { id }, reader).ad
  expect([listed('e'), listed('n'), listed('y'), seen()]).toEqual([1, 0, 0, undefined])

  const photo = (name: string) => ask(verbs.Article_addFoto_up, { id, name, base: '/upload', slot: '2' })
  expect(photo('../../a.svg')).toEqual(outcome('off'))
  expect(photo('a-1_RESIZE.jpg')).toEqual(outcome('on'))
  expect(ask(verbs.Article_addFoto_afiche, { id }).photos?.slice(0, 3)).toEqual(['', '/upload/a-1_RESIZE.jpg', ''])

  for (const _ of [1, 2]) expect(ask(verbs.Article_addFin, { id })).toEqual(outcome('on'))
  expect(ask(verbs.myarticle_EditTxt, { id, ad: text })).toEqual(outcome('off'))
  expect([listed('n'), seen()]).toEqual([1, undefined])
  terminalCommands.run(platform, 'publish', [id])
  // Its author works in other accounts too.
  const told = { title: 'Lampe', text: { en: 'Published – Laboratoire du Centre' } }
  expect(platform.world.shell.notifications.at(-1)).toMatchObject(told)
  expect(seen()).toMatchObject({ title: 'Lampe', city: 'Casablanca', views: '1', whatsapp: '+212612' })
  expect(ask(verbs.list, firstPage, reader).rows[0]).toMatchObject({ id, photo: '' })

  expect(ask(verbs.myarticle_afiche, { id, renewable: 'y' }, reader).ad).toMatchObject({
    state: 'y',
    ownerAccount: '4',
  })

  // Another account's ad can be reported, but neither changed nor removed.
  expect(ask(verbs.Article_Warning, { id, reason: '3' }, reader)).toEqual(outcome('on'))
  expect(ask(verbs.myarticle_Dell, { id }, reader)).toEqual(outcome('vide'))
  expect(ask(verbs.myarticle_ADDTIME, { id, autoTimeDell: '' })).toEqual(outcome('off'))
  const month = 30 * 86_400_000
  platform.world.ads.all.find(ad => ad.id === id)!.end -= month - 60_000
  expect(ask(verbs.myarticle_ADDTIME, { id, autoTimeDell: '30' })).toEqual(outcome('on'))
  const { end } = platform.world.ads.all.find(ad => ad.id === id)!
  for (const verb of [verbs.myarticle_Modifier, verbs.Article_addFin]) ask(verb, { id })
  terminalCommands.run(platform, 'publish', [id])
  expect(platform.world.ads.all.find(ad => ad.id === id)?.end).toBeGreaterThanOrEqual(end)
  platform.world.ads.all.find(ad => ad.id === id)!.end -= month
  expect(ask(verbs.myarticle_afiche, { id, renewable: 'y' }).ad?.renewable).toBe(true)
  platform.world.ads.all.find(ad => ad.id === id)!.end = Date.now() - 1
  expect([listed('y'), seen()]).toEqual([0, undefined])
})

test('pages follow each other while others publish, and whoever is blocked sees none', () => {
  const { platform, enter } = start()
  const me = enter('1', '1')
  const page = (offset: string, anchor: string) =>
    request(platform, jobVerbs.list, { offset, anchor, autoDell: undefined }, me)
  const first = page('n', '0')
  const anchor = first.rows[0]!.time
  platform.world.ads.all.push({
    ...platform.world.ads.all.at(-1)!,
    id: 'new',
    kind: 'JOBESTAGE',
    state: 'y',
    at: Date.now() + 1,
  })
  const ids = first.rows.map(({ id }) => id)
  for (let rows = first.rows; rows.length; ) {
    rows = page(String(ids.length), anchor).rows
    ids.push(...rows.map(({ id }) => id))
  }
  expect(new Set(ids).size).toBe(ids.length)
  expect(ids.length).toBeGreaterThan(40)
  expect(ids).not.toContain('new')

  terminalCommands.run(platform, 'block', ['jobs'])
  const blocked = page('n', '0')
  expect([blocked.rows, adListSummaryCodec.read(blocked.option)]).toMatchObject([
    [],
    { Block_general: 'n', Block_user: 'y' },
  ])
  terminalCommands.run(platform, 'block', ['jobs'])
  expect(page('n', '0').rows).toHaveLength(20)
})

test('staff need the right of the section, and its author or an administrator changes an ad', () => {
  const { platform, enter } = start()
  const admin = enter('1', '1')
  const { world } = platform
  world.links.push({ ...world.links[0]!, id: 'l', user: '100', role: 'user', permissions: 'n@n@n@n@n@n' })
  world.users.find(({ id }) => id === '100')!.id = '101'
  world.links.at(-1)!.user = '101'
  const staff = enter('101', '1')
  const [ad] = request(platform, jobVerbs.list_myarticle, { state: 'e' }, admin).rows
  const refused = () => request(platform, jobVerbs.myarticle_Dell, { id: ad!.id }, staff).code
  expect([refused(), request(platform, jobVerbs.list, firstPage, staff).code]).toEqual(['1002', '1002'])
  world.links.at(-1)!.permissions = 'n@n@n@n@n@y'
  expect([refused(), request(platform, jobVerbs.list, firstPage, staff).code]).toEqual(['1002', '1174'])
  expect(request(platform, jobVerbs.myarticle_Dell, { id: ad!.id }, admin).outcome).toBe('on')
})
