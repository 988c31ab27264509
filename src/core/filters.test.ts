// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { Function_console, Function_consolelog } from './console'
import { contactCard } from './device/contacts'
import { dial, openOutside } from './device/links'
import {
  filter_txt0,
  filter_txt1,
  filter_txt2,
  filter_txt3,
  Get__hours_minutes_seconds,
  validateEmail,
} from './filters'
import { persistent, session } from './stores'

const typing = (value: string) => {
  document.body.innerHTML = '<input id="field">'
  ;(document.getElementById('field') as HTMLInputElement).value = value
  return 'field'
}

test.each([
  ['12a3', '123'],
  ['', '0'],
  ['abc', '0'],
  ['000', '0'],
  ['007', '007'],
  ['٣٤', '0'],
])('the digits of "%s" are %s', (value, digits) => expect(filter_txt0(typing(value))).toBe(digits))

test('texts are cleaned as the servers expect', () => {
  expect(filter_txt1(typing('Café : 12€, مرحبا، ok.'))).toBe('Caf  12, مرحبا، ok')
  expect(filter_txt2(`l'or "18" | a@b`)).toBe('l’or ’18’ ’ a@b')
  expect(filter_txt3('a@b')).toBe('a’b')
  expect(['a@b.c', 'to a@b.c now', 'a@b', 'a @b.c'].map(validateEmail)).toEqual([true, true, false, false])
  expect(Get__hours_minutes_seconds(new Date(2024, 2, 5, 9, 7, 2))).toBe('05/03/2024  9:07:02')
})

test('only pages and plain numbers lead out of the app', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  expect(['javascript:alert(1)', 'file:///etc', 'data:text/html,x'].map(openOutside)).toEqual([false, false, false])
  expect(['*#06#', '**21*06#', 'abc', ''].map(dial)).toEqual([false, false, false, false])
  expect(open).not.toHaveBeenCalled()
  expect([openOutside('https://example.com/a?b=c'), dial('+212 6 61')]).toEqual([true, true])
  expect(open.mock.calls.map(([address]) => address)).toEqual(['https://example.com/a?b=c', 'tel:+212661'])
})

test('a contact card holds one contact, whatever the name', () => {
  expect(contactCard('Lab; Nord,\nTEL:1', '06 61').split('\r\n')[3]).toBe('FN:Lab\\; Nord\\, TEL:1')
})

const print = vi.spyOn(console, 'log').mockImplementation(() => {})
beforeEach(() => print.mockClear())

test.each([
  ['y,n,5', 1, 1],
  ['y,y,', 1, 2],
  ['y', 1, 0],
  ['n,y,1', 0, 0],
  ['', 0, 0],
])('the developers’ log set to "%s"', (setting, atOnce, atStart) => {
  sessionStorage.clear()
  persistent.LS_FONCTIONALERTP = 'y'
  Function_console(2, 'earlier')
  Function_console(5, 'too')
  persistent.LS_FONCTIONALERTP = setting
  print.mockClear()
  Function_console(1, 'a')
  expect(print).toHaveBeenCalledTimes(atOnce)
  session.console_log1 = ''
  print.mockClear()
  Function_consolelog()
  expect(print).toHaveBeenCalledTimes(atStart)
})
