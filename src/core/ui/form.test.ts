// @vitest-environment happy-dom
import { html, render } from 'lit-html'
import { expect, test } from 'vitest'
import { amountField } from './amountField'
import { codeInput } from './codeInput'
import { field } from './field'

const type = (id: string, value: string, event = 'input', isComposing = false) => {
  const input = document.getElementById(id) as HTMLInputElement
  input.value = value
  input.setSelectionRange(value.length, value.length)
  input.dispatchEvent(Object.assign(new Event(event, { bubbles: true }), { isComposing }))
  return input
}

test('corrects the text in a field only after the keyboard has finished composing the word', () => {
  let title = ''
  const draw = () => render(field({ id: 'title', label: '', value: title, onInput: removeDashes }), document.body)
  const removeDashes = (typed: string) => {
    title = typed.replaceAll('-', '')
    draw()
  }
  draw()
  expect(type('title', '-t', 'input', true).value).toBe('-t')
  expect(type('title', '-tr', 'input', true).value).toBe('-tr')
  expect(title).toBe('tr')
  expect(type('title', '-tr', 'compositionend').value).toBe('tr')
})

test('keeps the cursor in place when Arabic digits are converted', () => {
  let number = ''
  const completedCodes: string[] = []
  const draw = () =>
    render(
      html`
        ${field({ id: 'number', label: '', value: number, inputmode: 'numeric', onInput: keepFourDigits })}
        ${codeInput({ id: 'code', length: 4, onComplete: code => completedCodes.push(code) })}`,
      document.body,
    )
  const keepFourDigits = (typed: string) => {
    number = typed.replaceAll(' ', '').slice(0, 4)
    draw()
  }
  draw()
  const input = document.getElementById('number') as HTMLInputElement
  const cases = [
    { typed: '٠٦ ٣۴', caret: 3, displayed: '0634', newCaret: 2 },
    // The last digit is one too many.
    { typed: '70634', caret: 1, displayed: '7063', newCaret: 1 },
  ]
  for (const { typed, caret, displayed, newCaret } of cases) {
    input.value = typed
    input.setSelectionRange(caret, caret)
    input.dispatchEvent(new Event('input'))
    expect([input.value, input.selectionEnd]).toEqual([displayed, newCaret])
  }
  expect(type('code', '١٢٣').value).toBe('123')
  expect(type('code', '123۴5').value).toBe('1234')
  expect(completedCodes).toEqual(['1234'])
})

test('shows a price as the user types it, and passes it on as a whole number with at most six digits', () => {
  let price = '80.50'
  const draw = () =>
    render(amountField({ id: 'price', label: '', value: price, maxDigits: 6, onInput: setPrice }), document.body)
  const setPrice = (amount: string) => {
    price = amount
    draw()
  }
  draw()
  expect((document.getElementById('price') as HTMLInputElement).value).toBe('80.50')
  let typed = ''
  for (const letter of '149,90') typed = type('price', typed + letter).value
  expect([typed, price]).toEqual(['149,90', '149'])
  expect([type('price', '0012').value, price]).toEqual(['12', '12'])
  expect([type('price', '1234567').value, price]).toEqual(['123456', '123456'])
})
