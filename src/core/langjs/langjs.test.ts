// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { persistent } from '../storage/stores'

/** What a screen has after its start. */
const load = async (code: string, tables: 'none' | 'general' | 'both' = 'both') => {
  vi.resetModules()
  const texts = await import('.')
  await texts.loadTexts(code, tables)
  return texts
}

const codesIn = async (code: string) => {
  vi.resetModules()
  persistent.language = code
  return (await import('./codes')).Function_Lang_CODEERROR
}

const span = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, index) => first + index)
const codes = [1002, 1100, ...span(1108, 1123), ...span(1125, 1175), ...span(1178, 1192)].map(String)
const empty = (texts: readonly string[]) => texts.flatMap((text, index) => (text.trim() ? [] : index))
const lines = (text: string) => text.split('\n').length

test.each(['fr', 'ar', 'en'])('%s has a text behind every index and every code', async code => {
  const { Lang_txt_G, Lang_txt, langCC, txt_Months_arry, txt_Days_arry } = await load(code)
  expect([Lang_txt_G.length, Lang_txt.length, Object.keys(langCC).length]).toEqual([238, 473, 8])
  expect([Lang_txt_G, Lang_txt, txt_Months_arry, txt_Days_arry].map(empty)).toEqual([
    [0, 237],
    [0, 472],
    [0, 13],
    [0, 8],
  ])
  const meaning = await codesIn(code)
  expect(meaning('')).toBeTruthy()
  expect(codes.filter(each => meaning(each) === meaning(''))).toEqual([])

  expect([Lang_txt_G[61], Lang_txt_G[155], Lang_txt_G[200], Lang_txt_G[231]].map(lines)).toEqual([2, 2, 2, 2])
  expect([Lang_txt[90], Lang_txt[184], Lang_txt[209]].map(lines)).toEqual([6, 5, 3])
  expect(JSON.stringify([Lang_txt_G, Lang_txt])).not.toMatch(/<|&\w+;/)
})

test.each([
  ['fr', 68, 'Métiers d’aide'],
  ['fr', 143, 'N.produits : '],
  ['fr', 458, 'Cliquez pour demander l’adhésion'],
  ['ar', 194, 'وظيفة'],
  ['ar', 468, 'لائحة طلبات الانخراط'],
  ['en', 463, 'Member’s name'],
])('%s %i reads "%s"', async (code, index, text) => {
  expect((await load(code)).Lang_txt[index]).toBe(text)
})

test('a screen gets the tables that it asks for, in French when its language has no pack', async () => {
  for (const code of ['', 'sp', 'constructor']) {
    const { Lang_txt_G, Lang_txt } = await load(code, 'general')
    expect(Lang_txt_G[211]).toBe('Pays')
    expect(Lang_txt).toEqual([])
  }
  expect((await load('fr', 'none')).Lang_txt_G).toEqual([])
})

test('the lookups compare the whole key', async () => {
  const Function_Lang_CODEERROR = await codesIn('en')
  const { Function_Lang_sex, Function_Lang_List } = await load('en')
  expect(Function_Lang_CODEERROR('1174')).toBe('Successfully retrieved information')
  expect(['1177', '01174', '1174 ', '', 'constructor'].map(Function_Lang_CODEERROR)).toEqual(
    Array(5).fill('Unknown error'),
  )
  expect(['M', 'F', 'O', '', 'm'].map(Function_Lang_sex)).toEqual(['Male', 'Female', 'Other', '', ''])
  expect(['ar', 'sp', 'amz', 'de'].map(Function_Lang_List)).toEqual(['العربية', 'Español', 'Amazigh', 'fr'])
})
