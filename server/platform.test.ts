import { readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { DENTISTEPATIENT_listNotinstalle } from '../src/core/wire/patients'
import { MiseAjour } from '../src/core/wire/update'
import { reads, writesOnce } from '../src/core/wire/verb'
import { queryString, request } from '../tests/request'
import { createPlatform, handle, publicAccess } from './platform'
import { localPlatform } from './plugin'
import { sampleWorld, schemaHash } from './world'

test('the terminal says which request was refused, and why', () => {
  const told: string[] = []
  const platform = createPlatform(sampleWorld(), JSON.parse(readFileSync('release.json', 'utf8')), text => {
    told.push(text)
  })
  const link = platform.world.links.find(({ account }) => account === '5')!.id
  platform.world.users[0]!.sessions = [{ token: 'supplier', device: 'd', link, heard: 0 }]
  const patients = (token: string) => queryString(platform, DENTISTEPATIENT_listNotinstalle, {}, token)
  for (const [request, refusal] of [
    [queryString(platform, reads('RD3', 'Apps_new=verb', {}), {}), /"RD3@Apps_new=verb" .* nothing here answers it/],
    [patients('nobody'), /DENTISTEPATIENT_listNotinstalle .* signed in to no account/],
    [patients('supplier'), /DENTISTEPATIENT_listNotinstalle .* no right/],
    ['aGVsbG8', /A request .* deciphered/],
  ] as const) {
    platform.receive(request, 'localhost')
    expect(told.splice(0)).toEqual([expect.stringMatching(refusal)])
  }
})

test('nobody commands the terminal by what they write', () => {
  const log = vi.spyOn(console, 'log').mockReturnValue()
  const { platform } = localPlatform(join(tmpdir(), 'no-world.json'))
  platform.showMessage('Code for \x1b]52;c;eA==\x07\x1b[2J\x1b[31mred\x0e[m\nand\ttwo')
  expect(log.mock.calls).toEqual([['  Code for ]52;c;eA==[2J\x1b[31mred[m\nandtwo']])
  log.mockRestore()
})

test('a phone on which nobody has chosen anything yet hears of a new version', () => {
  const platform = createPlatform(sampleWorld(), JSON.parse(readFileSync('release.json', 'utf8')))
  expect(request(platform, MiseAjour, { country: '', language: '' }).version).toBe('2.0')
})

test('what a browser sends anew by itself is done once, and what the app asks again is done again', () => {
  const platform = createPlatform(sampleWorld(), JSON.parse(readFileSync('release.json', 'utf8')))
  const ORDER = writesOnce('RD', 'Test=ORDER', {})
  const carryOut = vi.fn(() => ({}))
  handle(ORDER, publicAccess, carryOut)
  const query = queryString(platform, ORDER, {})
  const answer = platform.receive(query, 'localhost')
  expect(platform.receive(query, 'localhost')).toEqual(answer)
  expect(carryOut).toHaveBeenCalledTimes(1)
  request(platform, ORDER, {})
  expect(carryOut).toHaveBeenCalledTimes(2)
})

test('a kept world goes on when the platform starts again', async () => {
  vi.resetModules()
  expect((await import('./world')).schemaHash).toBe(schemaHash)
})
