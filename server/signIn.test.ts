// What strangers try at the door.
import { readFileSync } from 'node:fs'
import { expect, onTestFinished, test, vi } from 'vitest'
import { CompteUser_Login, Patientdentiste_VerificationCOD } from '../src/core/wire/accounts'
import { CompteUser_list, CompteUser_VerificationPIN } from '../src/core/wire/deviceUsers'
import { Gistion_G1_AccountProtection_edit } from '../src/core/wire/settings'
import { request } from '../tests/request'
import { createPlatform } from './platform'
import { sampleWorld } from './world'

const start = () => {
  const platform = createPlatform(sampleWorld(), JSON.parse(readFileSync('release.json', 'utf8')))
  const { users } = platform.world
  const [omar, lina] = ['202', '203'].map(id => users.find(user => user.id === id)!) as [User, User]
  return { platform, omar, lina }
}
type User = ReturnType<typeof sampleWorld>['users'][number]

const unproved = { contact: '', state: 'OFF' }
const phone = { device: 'd', phone: unproved, mail: unproved }

const signedInOn = (device: string) => [{ token: device, device, link: '', heard: 0 }]

test('nobody finds a PIN by taking each one for their own and looking for it', () => {
  const { platform, omar, lina } = start()
  Object.assign(omar, { devices: ['*'], hidden: true, pin: '000007' })
  Object.assign(lina, { devices: ['*'], hidden: true })
  const search = (pin: string, user = omar, device = 'd') => {
    const values = { ...phone, device, position: '', language: 'fr', user: user.id, pin }
    return request(platform, CompteUser_VerificationPIN, values).code
  }
  // Lina looks for herself as often as she likes.
  lina.pin = '123456'
  for (let time = 0; time < 9; time++) expect([search(lina.pin), search(lina.pin, lina)]).toEqual(['1156', '1155'])
  // A phone may call itself anything, and anybody may register.
  const answers = Array.from({ length: 8 }, (_, guess) => {
    const pin = `00000${guess}`
    platform.world.users.push({ ...lina, id: `new ${guess}`, pin })
    return search(pin, omar, `d${guess}`)
  })
  expect(answers).toEqual([...Array(4).fill('1156'), ...Array(4).fill('1157')])
})

test('nobody finds a PIN in the settings of a phone that was left lying about', () => {
  const { platform, omar } = start()
  const link = platform.world.links.find(({ user }) => user === omar.id)
  Object.assign(omar, { pin: '000007', sessions: [{ token: 's', device: 'd', link: link!.id, heard: 0 }] })
  const change = (current: string) =>
    request(platform, Gistion_G1_AccountProtection_edit, { pins: { current, next: '123456' } }, 's').code
  // The app repeats what had no answer.
  const guesses = ['000000', '000000', '000001', '000002', '000003']
  for (const guess of guesses) expect(change(guess)).toBe('1179')
  expect(change('000007')).toBe('1175')
  omar.pin = '000007'
  for (const guess of [...guesses, '000004', '000007']) expect(change(guess)).toBe('1179')
})

test('whoever has no PIN is entered from phones that know them, and then only where their PIN was typed or set', () => {
  const { platform, omar } = start()
  const signIn = (device: string, user = omar.id) =>
    request(platform, CompteUser_Login, { device, user, language: 'fr', loggedOut: 'OFF', guestMode: '1' })
  const enter = (...devices: string[]) => devices.map(device => signIn(device).code)
  const known = { phone: { contact: omar.phone, state: 'ON' }, mail: unproved, language: 'fr' }
  const change = (device: string, current: string, next: string) =>
    request(platform, Gistion_G1_AccountProtection_edit, { pins: { current, next } }, signIn(device).token).code
  const type = (device: string, pin: string) =>
    request(platform, CompteUser_VerificationPIN, { ...known, device, position: '', user: omar.id, pin }).code

  expect(enter('a')).toEqual(['1150'])
  for (const device of ['a', 'b']) request(platform, CompteUser_list, { ...known, device })
  omar.devices = ['c', '*']
  expect(enter('a', 'b', 'c', '*')).toEqual(Array(4).fill('1152'))

  expect(change('a', '', '000007')).toBe('1175')
  expect(omar.sessions.map(({ device }) => device)).toEqual(['a'])
  expect(enter('a', 'b', 'c', '*')).toEqual(['1152', '1150', '1150', '1150'])
  expect([type('b', '000007'), ...enter('a', 'b')]).toEqual(['1155', '1152', '1152'])
  expect([change('b', '000007', '000008'), ...enter('a', 'b')]).toEqual(['1175', '1150', '1152'])
})

test('a phone that has somebody’s number and address too shows them once', () => {
  const { platform, omar } = start()
  Object.assign(omar, { devices: ['d'], mail: 'omar@exemple.ma' })
  const [number, address] = [omar.phone, omar.mail].map(contact => ({ contact, state: 'ON' }))
  const found = request(platform, CompteUser_list, { device: 'd', phone: number!, mail: address!, language: 'fr' })
  const lists = [found.ListCompte_IMIE, found.ListCompte_Telephonne, found.ListCompte_Mail]
  expect(lists.map(people => people.filter(({ id }) => id === omar.id).length)).toEqual([1, 0, 0])
})

test('a patient’s code leads to the practice that gave it, and is not guessed', () => {
  const { platform, omar, lina } = start()
  const { patients } = platform.world
  const [first, second, third] = patients.filter(({ user }) => !user) as [Patient, Patient, Patient]
  Object.assign(second, { practice: '2', code: first.code })
  const come = (code: string, number = '', device = 'd', person = omar) => {
    person.sessions = signedInOn(device)
    const values = { language: 'fr', device, phone: number, user: person.id, code }
    return request(platform, Patientdentiste_VerificationCOD, values)
  }
  expect(come(first.code).code).toBe('1156')
  expect(come(first.code, second.phone)).toMatchObject({ code: '1155', patient: second.id })
  expect(first.user).toBe('')

  for (let guess = 0; guess < 5; guess++) {
    expect(come(`000${guess}`, '', `d${guess}`).code).toBe(guess < 4 ? '1156' : '1157')
  }
  expect([come(third.code, '', 'e').code, third.user]).toEqual(['1157', ''])
  expect(come(third.code, '', '__proto__', lina).code).toBe('1155')
})

test('newcomers who guess patients’ codes together make everybody wait, but not for long; strangers nobody', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { platform, lina } = start()
  const { patients, users } = platform.world
  const { code } = patients.find(({ user }) => !user)!
  const come = (user: string, code: string) =>
    request(platform, Patientdentiste_VerificationCOD, { language: 'fr', device: user, phone: '', user, code }).code
  lina.sessions = signedInOn('another phone')
  for (let guess = 0; guess < 30; guess++) expect(come(lina.id, `x${guess}`)).toBe('1148')
  lina.sessions = signedInOn(lina.id)
  const guesses = Array.from({ length: 30 }, (_, at) => {
    users.push({ ...lina, id: `new ${at}`, sessions: signedInOn(`new ${at}`) })
    return come(`new ${at}`, `x${at}`)
  })
  expect(guesses).toEqual([...Array(20).fill('1156'), ...Array(10).fill('1157')])
  expect(come(lina.id, code)).toBe('1157')
  vi.advanceTimersByTime(60_000)
  expect([come('new 29', 'x29'), come(lina.id, code)]).toEqual(['1156', '1157'])
  vi.advanceTimersByTime(60_000)
  expect(come(lina.id, code)).toBe('1155')
})
type Patient = ReturnType<typeof sampleWorld>['patients'][number]
