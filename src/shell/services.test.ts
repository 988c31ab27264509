// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { persistent } from '../core/storage/stores'
import { internationalNumber } from './services'

test('a number gets the dial code of the person’s country once', () => {
  for (const [country, number, whole] of [
    ['Maroc,+212,10,0612345678', '0612345678', '+212612345678'],
    ['Maroc,+212,10,0612345678', '212612345678', '+212612345678'],
    ['Maroc,+212,10,0612345678', '612345678', '+212612345678'],
    ['Maroc,212,10,0612345678', '0612345678', '+212612345678'],
    ['Tunisie,+216,8,20123456', '20123456', '+21620123456'],
    ['Maroc', '0612345678', '0612345678'],
  ] as const) {
    persistent.LS_country = country
    expect(internationalNumber(number)).toBe(whole)
  }
})
