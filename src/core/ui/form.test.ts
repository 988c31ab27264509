// @vitest-environment happy-dom
import { html, render } from 'lit-html'
import { expect, test } from 'vitest'
import { amountField } from './amountField'
import { codeInput, field } from './form'

const type = (id: string, value: string, event = 'input', isComposing = false) => {
  const input = document.getElementById(id) as HTMLInputElement
  input.value = value
  input.setSelectionRange(value.length, value.length)
  input.dispatchEvent(Object.assign(new Event(event, { bubbles: true }), { isComposing }))
  return input
}

test('a word is left alone until the keyboard has put it together', () => {
  let text = ''
  const draw = () => render(field({ id: 'title', label: '', value: text, onInput: hear }), document.body)
  const hear = (typed: string) => {
    text = typed.replaceAll('-', '')
    draw()
  }
  draw()
  expect(type('title', '-t', 'input', true).value).toBe('-t')
  expect(type('title', '-tr', 'input', true).value).toBe('-tr')
  expect(text).toBe('tr')
  expect(type('title', '-tr', 'compositionend').value).toBe('tr')
})

test('a text that was cut shows that its field is full', () => {
  const shown = (value: string) => {
    render(field({ id: 'title', label: '', value, maxlength: 3, onInput: () => {} }), document.body)
    return document.getElementById('title_note')?.textContent.trim()
  }
  expect([shown('ab'), shown('abc')]).toEqual(['', '3 / 3'])
})

test('the digits of an Arabic keyboard are digits, and the caret stays where it was', () => {
  let number = ''
  const codes: string[] = []
  const draw = () =>
    render(
      html`
        ${field({ id: 'number', label: '', value: number, inputmode: 'numeric', onInput: hear })}
        ${codeInput({ id: 'code', length: 4, onComplete: code => codes.push(code) })}`,
      document.body,
    )
  const hear = (typed: string) => {
    number = typed.replaceAll(' ', '').slice(0, 4)
    draw()
  }
  draw()
  const input = document.getElementById('number') as HTMLInputElement
  // The second one is longer than the field, which drops its end.
  for (const [typed, caret, shown, stands] of [
    ['٠٦ ٣۴', 3, '0634', 2],
    ['٧0634', 1, '7063', 1],
  ] as const) {
    input.value = typed
    input.setSelectionRange(caret, caret)
    input.dispatchEvent(new Event('input'))
    expect([input.value, input.selectionEnd]).toEqual([shown, stands])
  }
  expect(type('code', '١٢٣').value).toBe('123')
  expect(type('code', '123۴5').value).toBe('1234')
  expect(codes).toEqual(['1234'])
})

test('an amount never grows by its decimals, and rests when the person goes on', () => {
  let price = '1200.50'
  let limit = 10_000
  const refuses = (amount: string) => (Number(amount) < limit ? undefined : 'Trop.')
  const draw = () =>
    render(amountField({ id: 'price', label: '', value: price, validate: refuses, onInput: hear }), document.body)
  const hear = (amount: string) => {
    price = amount
    draw()
  }
  draw()
  const input = document.getElementById('price') as HTMLInputElement
  expect([input.value, price]).toEqual(['1200.5', '1200.50'])
  let typed = ''
  for (const letter of '149,90') typed = type('price', typed + letter).value
  expect([typed, price]).toEqual(['149,90', '150'])
  input.dispatchEvent(new Event('blur'))
  expect(input.value).toBe('150')
  expect([type('price', '7 500,00').value, price]).toEqual(['7500,00', '7500'])
  const refusal = () => document.getElementById('price_note')?.textContent
  expect([type('price', '10000').value, price, refusal()]).toEqual(['', '', 'Trop.'])
  limit = Number.POSITIVE_INFINITY
  draw()
  expect(refusal()).toBe('')
  expect([type('price', '1200000').value, refusal()]).toEqual(['120000', '6 chiffres au plus.'])
  // It stands until the person has come back to it.
  const leave = () => {
    input.dispatchEvent(new Event('blur'))
    draw()
    return refusal()
  }
  expect([leave(), leave(), price]).toEqual(['6 chiffres au plus.', '', '120000'])
  type('price', '1200000')
  expect([type('price', '9').value, refusal()]).toEqual(['9', ''])
})
