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

const noteText = (id: string) => document.getElementById(`${id}_note`)?.textContent.trim()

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

test('shows the maximum length of a text when its field is full', () => {
  const noteFor = (value: string) => {
    render(field({ id: 'title', label: '', value, maxlength: 3, onInput: () => {} }), document.body)
    return noteText('title')
  }
  expect([noteFor('ab'), noteFor('abc')]).toEqual(['', '3 / 3'])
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
    { typed: '٧0634', caret: 1, displayed: '7063', newCaret: 1 },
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

const showAmountField = ({ price = '' } = {}) => {
  const form = { price, limit: Number.POSITIVE_INFINITY }
  const validate = (amount: string) => (Number(amount) < form.limit ? undefined : 'Trop.')
  const draw = () =>
    render(amountField({ id: 'price', label: '', value: form.price, validate, onInput: setPrice }), document.body)
  const setPrice = (amount: string) => {
    form.price = amount
    draw()
  }
  draw()
  const leave = () => {
    document.getElementById('price')?.dispatchEvent(new Event('blur'))
    draw()
  }
  return { form, draw, leave }
}

test('doesn’t round the displayed price until the user leaves the field', () => {
  const { form, leave } = showAmountField({ price: '1200.50' })
  const input = document.getElementById('price') as HTMLInputElement
  expect([input.value, form.price]).toEqual(['1200.5', '1200.50'])
  let typed = ''
  for (const letter of '149,90') typed = type('price', typed + letter).value
  expect([typed, form.price]).toEqual(['149,90', '150'])
  leave()
  expect(input.value).toBe('150')
  expect([type('price', '7 500,00').value, form.price]).toEqual(['7500,00', '7500'])
})

test('clears a price that is too high, and explains why', () => {
  const { form, draw } = showAmountField()
  form.limit = 10_000
  expect([type('price', '10000').value, form.price, noteText('price')]).toEqual(['', '', 'Trop.'])
  // The explanation disappears when the limit changes.
  form.limit = Number.POSITIVE_INFINITY
  draw()
  expect(noteText('price')).toBe('')
})

test('keeps a price with more than six digits until the user corrects it, and explains why', () => {
  const { leave } = showAmountField()
  const input = type('price', '1200000')
  for (let visits = 0; visits < 3; visits++) {
    expect([input.value, noteText('price')]).toEqual(['1200000', '6 chiffres au plus.'])
    leave()
  }
  expect([type('price', '120000').value, noteText('price')]).toEqual(['120000', ''])
})

test('explains that a price is too long even if the user pastes a bank account number', () => {
  const { form } = showAmountField()
  type('price', '007780000001234567890123')
  expect([form.price, noteText('price')]).toEqual(['778000', '6 chiffres au plus.'])
})
