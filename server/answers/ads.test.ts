import { expect, test } from 'vitest'
import { jobAdRequests, secondHandAdRequests } from '../../src/core/wire/ads'
import { outcomes } from '../../src/core/wire/codec'
import { notAllowedCode, successCode } from '../../src/core/wire/responseCodes'
import { openSession, request, startPlatform } from '../../tests/request'
import { terminalCommands } from '../terminal'

const verbs = secondHandAdRequests
const dayMs = 86_400_000

const input = { title: 'Lampe', description: 'Neuve', phone: '', whatsapp: '+212612', figure: '100', city: '1' }

/** Signs in the author of a new ad, and a reader who uses another account. */
const startWithDraft = () => {
  const platform = startPlatform()
  const [author, reader] = [openSession(platform, '1', '4'), openSession(platform, '1', '6')]
  const { id } = request(platform, verbs.create, { input, lifetime: '30' }, author)
  const publish = () => {
    request(platform, verbs.submit, { id }, author)
    terminalCommands.run(platform, 'publish', [id])
  }
  const readAd = () => request(platform, verbs.fetchPublished, { id }, reader).ad
  return { platform, author, reader, id, publish, readAd, ad: platform.world.ads.all.find(ad => ad.id === id)! }
}

const firstPage = { offset: 'n', anchor: '0', autoDelete: undefined }

test('hides an ad from other accounts unless it is published', () => {
  const { platform, author, reader, id, publish, readAd } = startWithDraft()
  const isListedAs = (state: string) =>
    request(platform, verbs.listOwn, { state }, author).rows.some(row => row.id === id)
  expect([isListedAs('e'), isListedAs('n'), isListedAs('y'), readAd()]).toEqual([true, false, false, undefined])

  // The app repeats the request if the response gets lost.
  for (const _ of ['first request', 'repetition'])
    expect(request(platform, verbs.submit, { id }, author).outcome).toBe(outcomes.done)
  expect([isListedAs('n'), readAd()]).toEqual([true, undefined])
  expect(request(platform, verbs.editText, { id, input }, author).outcome).toBe(outcomes.refused)

  publish()
  expect(readAd()).toMatchObject({ title: 'Lampe', city: 'Casablanca', views: '1', whatsapp: '+212612' })
  expect(request(platform, verbs.list, firstPage, reader).rows[0]).toMatchObject({ id, photo: '' })
})

test('refuses to add a photo to an ad if the file name isn’t that of an uploaded photo', () => {
  const { platform, author, id } = startWithDraft()
  const addPhoto = (name: string) =>
    request(platform, verbs.addPhoto, { id, name, base: '/upload', slot: '2' }, author).outcome
  expect([addPhoto('../../a.svg'), addPhoto('a-1_RESIZE.jpg')]).toEqual([outcomes.refused, outcomes.done])
  const { photos } = request(platform, verbs.listPhotos, { id }, author)
  expect(photos?.slice(0, 3)).toEqual(['', '/upload/a-1_RESIZE.jpg', ''])
})

test('lets other accounts report an ad but not delete the ad', () => {
  const { platform, reader, id, publish, readAd } = startWithDraft()
  publish()
  const report = request(platform, verbs.report, { id, reason: '3' }, reader)
  const deletion = request(platform, verbs.delete, { id }, reader)
  expect([report.outcome, deletion.outcome]).toEqual([outcomes.done, outcomes.nothingToDo])
  expect(readAd()).toBeDefined()
})

test('lets the author renew an ad only during the ad’s last days', () => {
  const { platform, author, id, publish, ad } = startWithDraft()
  publish()
  const renew = (lifetime: string) => request(platform, verbs.renew, { id, lifetime }, author).outcome
  const isRenewable = () => request(platform, verbs.fetchOwn, { id, renewable: 'y' }, author).ad?.renewable
  expect([isRenewable(), renew('30')]).toEqual([false, outcomes.refused])

  ad.end = Date.now() + dayMs
  expect([isRenewable(), renew(''), renew('30')]).toEqual([true, outcomes.refused, outcomes.done])
})

test('never lists a job ad twice, even if a new ad is published between two page requests', () => {
  const platform = startPlatform()
  const token = openSession(platform, '1', '1')
  const requestPage = (offset: string, anchor: string) =>
    request(platform, jobAdRequests.list, { offset, anchor, autoDelete: undefined }, token).rows
  const { all } = platform.world.ads
  const rows = requestPage('n', '0')
  const anchor = rows[0]!.time
  all.push({ ...all.at(-1)!, id: 'new', kind: 'JOBESTAGE', state: 'y', at: Date.now() + 1 })
  for (let page = rows; page.length > 0; ) {
    page = requestPage(String(rows.length), anchor)
    rows.push(...page)
  }
  const ids = rows.map(({ id }) => id)
  expect(new Set(ids).size).toBe(ids.length)
  expect(ids.length).toBeGreaterThan(40)
  expect(ids).not.toContain('new')
})

test('shows no ads to blocked users', () => {
  const platform = startPlatform()
  const token = openSession(platform, '1', '1')
  const requestList = () => request(platform, jobAdRequests.list, firstPage, token)
  terminalCommands.run(platform, 'block', ['jobs'])
  const { rows, summary } = requestList()
  expect(rows).toEqual([])
  expect(summary).toMatchObject({ sectionBlocked: false, userBlocked: true })
  terminalCommands.run(platform, 'block', ['jobs'])
  expect(requestList().rows).toHaveLength(20)
})

test('lets staff with access to job ads view but not delete colleagues’ ads', () => {
  const platform = startPlatform()
  const { world } = platform
  const staffLink = { ...world.links[0]!, id: 'l', user: '205', role: 'user' as const, permissions: 'n@n@n@n@n@n' }
  world.links.push(staffLink)
  const [admin, staff] = [openSession(platform, '1', '1'), openSession(platform, '205', '1')]
  const { id } = request(platform, jobAdRequests.listOwn, { state: 'e' }, admin).rows[0]!
  const deleteAd = (token: string) => request(platform, jobAdRequests.delete, { id }, token)
  const requestList = () => request(platform, jobAdRequests.list, firstPage, staff)
  // Without access to job ads, the staff member can't even open the list.
  expect([requestList().code, deleteAd(staff).code]).toEqual([notAllowedCode, notAllowedCode])

  staffLink.permissions = 'n@n@n@n@n@y'
  expect([requestList().code, deleteAd(staff).code]).toEqual([successCode, notAllowedCode])
  expect(deleteAd(admin).outcome).toBe(outcomes.done)
})
