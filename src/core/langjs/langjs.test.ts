// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { persistent } from '../storage/stores'
import { Function_Lang_List } from './languageName'

/** Loads the texts of a language as a new screen does. Returns them as lists, including those without a name. */
const load = async (language: string, textGroup: 'none' | 'general' | 'all' = 'all') => {
  vi.resetModules()
  const texts = await import('.')
  await texts.loadTexts(language, textGroup)
  return {
    ...texts,
    Lang_txt: Object.values<string>(texts.Lang_txt),
    Lang_txt_G: Object.values<string>(texts.Lang_txt_G),
  }
}

const loadCodeDescriptions = async (language: string) => {
  vi.resetModules()
  persistent.language = language
  return (await import('./codes')).Function_Lang_CODEERROR
}

const range = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, index) => first + index)
const codes = [1002, 1100, ...range(1108, 1123), ...range(1125, 1175), ...range(1178, 1192)].map(String)
const emptyIndexes = (texts: readonly string[]) => texts.flatMap((text, index) => (text.trim() ? [] : index))
const countLines = (text = '') => text.split('\n').length

test.each(['fr', 'ar', 'en'])(
  'the language "%s" has all texts and all descriptions of response codes',
  async language => {
    const { Lang_txt_G, Lang_txt, accountKindNames, txt_Months_arry, txt_Days_arry } = await load(language)
    expect([Lang_txt_G.length, Lang_txt.length, Object.keys(accountKindNames).length]).toEqual([238, 473, 8])
    expect([Lang_txt_G, Lang_txt, txt_Months_arry, txt_Days_arry].map(emptyIndexes)).toEqual([
      [0, 237],
      [0, 472],
      [0, 13],
      [0, 8],
    ])
    const describe = await loadCodeDescriptions(language)
    const unknownError = describe('')
    expect(unknownError).toBeTruthy()
    expect(codes.filter(code => describe(code) === unknownError)).toEqual([])

    expect([Lang_txt_G[61], Lang_txt_G[155], Lang_txt_G[200], Lang_txt_G[231]].map(countLines)).toEqual([2, 2, 2, 2])
    expect([Lang_txt[90], Lang_txt[184], Lang_txt[209]].map(countLines)).toEqual([6, 5, 3])
    expect(JSON.stringify([Lang_txt_G, Lang_txt])).not.toMatch(/<|&\w+;/)
  },
)

test.each([
  ['fr', 68, 'Métiers d’aide'],
  ['fr', 143, 'N.produits : '],
  ['fr', 458, 'Cliquez pour demander l’adhésion'],
  ['ar', 194, 'وظيفة'],
  ['ar', 468, 'لائحة طلبات الانخراط'],
  ['en', 463, 'Member’s name'],
])('in the language "%s", the text number %i is "%s"', async (language, index, text) => {
  expect((await load(language)).Lang_txt[index]).toBe(text)
})

test('loads the French texts if the app has no texts in the selected language', async () => {
  for (const language of ['', 'sp']) {
    const { Lang_txt_G, Lang_txt } = await load(language, 'general')
    expect(Lang_txt_G[211]).toBe('Pays')
    // Only the requested table is loaded.
    expect(Lang_txt).toEqual([])
  }
  expect((await load('fr', 'none')).Lang_txt_G).toEqual([])
})

test('returns the text for a response code, gender or language only if the code matches exactly', async () => {
  const Function_Lang_CODEERROR = await loadCodeDescriptions('en')
  const { Function_Lang_sex } = await load('en')
  expect(Function_Lang_CODEERROR('1174')).toBe('Successfully retrieved information')
  expect(['1177', '01174', '1174 ', ''].map(Function_Lang_CODEERROR)).toEqual(Array(4).fill('Unknown error'))
  expect(['M', 'F', 'O', '', 'm'].map(Function_Lang_sex)).toEqual(['Male', 'Female', 'Other', '', ''])
  expect(['ar', 'sp', 'amz', 'de'].map(Function_Lang_List)).toEqual(['العربية', 'Español', 'Amazigh', 'fr'])
})
