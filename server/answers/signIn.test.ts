// Tests that nobody can guess a PIN or a code, or sign in as another user.
import { expect, test } from 'vitest'
import { checkPatientCodeRequest, signInRequest } from '../../src/core/wire/accounts'
import { checkPinRequest, listPhoneUsersRequest } from '../../src/core/wire/deviceUsers'
import { changePinRequest } from '../../src/core/wire/settings'
import { openSession, request, startPlatform } from '../../tests/request'
import type { User } from '../people'
import type { World } from '../world'

type Patient = World['patients'][number]

const start = () => {
  const platform = startPlatform()
  const { users } = platform.world
  const [omar, lina] = ['202', '203'].map(id => users.find(user => user.id === id)!) as [User, User]
  return { platform, omar, lina }
}

const unverified = { contact: '', isVerified: false }
const phoneWithoutContacts = { phone: unverified, mail: unverified }

const sessionOn = (device: string) => ({ token: device, device, link: '', notifiedUpTo: 0 })

// Response codes of the sign-in, and of a PIN or code that the user has entered.
const signedIn = '1152'
const unknownDevice = '1150'
const correct = '1155'
const wrong = '1156'
const locked = '1157'
const pinChanged = '1175'

test('locks a hidden user’s PIN after five different wrong PINs, but not while the app searches for other hidden users', () => {
  const { platform, omar, lina } = start()
  Object.assign(omar, { devices: ['*'], hidden: true, pin: '000007' })
  Object.assign(lina, { devices: ['*'], hidden: true })
  const enterPin = (pin: string, user = omar) => {
    const values = { ...phoneWithoutContacts, device: 'd', position: '', language: 'fr', user: user.id, pin }
    return request(platform, checkPinRequest, values).code
  }
  // To find Lina, the app tries her PIN on both hidden users. However often this happens, Omar isn't locked.
  lina.pin = '123456'
  for (let time = 0; time < 9; time++) expect([enterPin(lina.pin), enterPin(lina.pin, lina)]).toEqual([wrong, correct])

  const responses = Array.from({ length: 6 }, (_, guess) => enterPin(`00000${guess}`))
  expect(responses).toEqual([...Array(5).fill(wrong), locked])
})

test('doesn’t lock a PIN if the app repeats the request with the same wrong PIN', () => {
  const { platform, omar } = start()
  Object.assign(omar, { devices: ['d'], pin: '000007' })
  const enterPin = (pin: string) => {
    const values = { ...phoneWithoutContacts, device: 'd', position: '', language: 'fr', user: omar.id, pin }
    return request(platform, checkPinRequest, values).code
  }
  for (let attempt = 0; attempt < 5; attempt++) expect(enterPin('000001')).toBe(wrong)
  expect(enterPin('000007')).toBe(correct)
})

test('refuses to change a PIN after five wrong PINs, but counts a repeated PIN only once', () => {
  const { platform, omar } = start()
  const token = openSession(platform, omar.id, omar.id)
  omar.pin = '000007'
  const changePin = (current: string) =>
    request(platform, changePinRequest, { pins: { current, next: '123456' } }, token).code
  const wrongPin = '1179'

  // The app repeats a request that got no response. This counts only once.
  const fourPins = ['000000', '000000', '000001', '000002', '000003']
  for (const pin of fourPins) expect(changePin(pin)).toBe(wrongPin)
  expect(changePin('000007')).toBe(pinChanged)

  omar.pin = '000007'
  for (const pin of [...fourPins, '000004']) expect(changePin(pin)).toBe(wrongPin)
  expect(changePin('000007')).toBe(wrongPin)
})

test('requires the current PIN on each phone until the user has entered or set the PIN there', () => {
  const { platform, omar } = start()
  const signIn = (device: string) =>
    request(platform, signInRequest, { device, user: omar.id, language: 'fr', hasLeftAccount: false, guestMode: '1' })
  const signInOn = (...devices: string[]) => devices.map(device => signIn(device).code)
  const contacts = { phone: { contact: omar.phone, isVerified: true }, mail: unverified, language: 'fr' }
  const changePin = (device: string, current: string, next: string) =>
    request(platform, changePinRequest, { pins: { current, next } }, signIn(device).token).code
  const enterPin = (device: string, pin: string) =>
    request(platform, checkPinRequest, { ...contacts, device, position: '', user: omar.id, pin }).code

  // Phones "a" and "b" list Omar because of his phone number. He has registered on "c", and then on all phones.
  expect(signInOn('a')).toEqual([unknownDevice])
  for (const device of ['a', 'b']) request(platform, listPhoneUsersRequest, { ...contacts, device })
  omar.devices = ['c', '*']
  expect(signInOn('a', 'b', 'c', '*')).toEqual(Array(4).fill(signedIn))

  expect(changePin('a', '', '000007')).toBe(pinChanged)
  expect(omar.sessions.map(({ device }) => device)).toEqual(['a'])
  expect(signInOn('a', 'b', 'c', '*')).toEqual([signedIn, unknownDevice, unknownDevice, unknownDevice])

  expect(enterPin('b', '000007')).toBe(correct)
  expect(signInOn('a', 'b')).toEqual([signedIn, signedIn])

  expect(changePin('b', '000007', '000008')).toBe(pinChanged)
  expect(signInOn('a', 'b')).toEqual([unknownDevice, signedIn])
})

test('lists a user only once for sign-in if the device, the phone number and the e-mail address all match', () => {
  const { platform, omar } = start()
  Object.assign(omar, { devices: ['d'], mail: 'omar@exemple.ma' })
  const phone = { contact: omar.phone, isVerified: true }
  const mail = { contact: omar.mail, isVerified: true }
  const found = request(platform, listPhoneUsersRequest, { device: 'd', phone, mail, language: 'fr' })
  const lists = [found.usersOnPhone, found.usersWithNumber, found.usersWithMail]
  expect(lists.map(users => users.filter(({ id }) => id === omar.id).length)).toEqual([1, 0, 0])
})

test('refuses even a valid patient code from a user who has entered five wrong codes', () => {
  const { platform, omar, lina } = start()
  const { patients } = platform.world
  const [first, second, third] = patients.filter(({ user }) => !user) as [Patient, Patient, Patient]
  const enterCode = (code: string, phone = '', device = 'd', user = omar) => {
    user.sessions = [sessionOn(device)]
    return request(platform, checkPatientCodeRequest, { language: 'fr', device, phone, user: user.id, code })
  }

  // Two practices have chosen the same code, so that only the phone number can tell the patients apart.
  Object.assign(second, { practice: '2', code: first.code })
  expect(enterCode(first.code).code).toBe(wrong)
  expect(enterCode(first.code, second.phone)).toMatchObject({ code: correct, patient: second.id })
  expect(first.user).toBe('')

  // The ambiguous code was the first wrong one.
  const responses = Array.from({ length: 5 }, (_, guess) => enterCode(`000${guess}`, '', `d${guess}`).code)
  expect(responses).toEqual([...Array(4).fill(wrong), locked])
  expect(enterCode(third.code, '', 'e').code).toBe(locked)
  expect(third.user).toBe('')
  expect(enterCode(third.code, '', '__proto__', lina).code).toBe(correct)
})
