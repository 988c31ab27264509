// @vitest-environment happy-dom
import { render, type TemplateResult } from 'lit-html'
import { beforeEach, expect, test, vi } from 'vitest'

const navigation = vi.hoisted(() => ({ openScreen: vi.fn(), openNamed: vi.fn() }))
vi.mock('./navigation', async original => ({ ...(await original<object>()), ...navigation }))

import { loadTexts } from './langjs'
import { function_MENU, function_MENU2, function_MENU3 } from './menus'
import { persistent } from './storage/stores'

beforeEach(async () => {
  localStorage.clear()
  sessionStorage.clear()
  vi.clearAllMocks()
  await loadTexts('en', 'both')
})

const worksIn = (kind: string) => {
  persistent.LS_COPMTEGENERAL_infomini = `1<_>Atlas<_>${kind}`
}

/** The buttons that a person sees; the active one is marked. */
const seen = (bar: TemplateResult | undefined) => {
  const place = document.createElement('div')
  render(bar, place)
  for (const hidden of place.querySelectorAll('[hidden]')) hidden.remove()
  return [...place.querySelectorAll('button')].map(button => {
    const text = button.textContent?.replace(/\s+/g, ' ').trim()
    return button.hasAttribute('aria-current') ? `*${text}` : text
  })
}

test('practices and laboratories see the tabs that they were granted', () => {
  worksIn('dentiste')
  const show = (HOSTLAB_MENU: string, laboratories: string, STORS_MENU: string, store: string, guest = '1') => {
    Object.assign(persistent, { HOSTLAB_MENU, STORS_MENU, LS_GUEST_MODE: guest })
    persistent.HOSTLAB_MENU_SupervisorsPermissions = laboratories
    persistent.STORS_MENU_SupervisorsPermissions = store
    return seen(function_MENU('p1'))
  }
  expect(show('n', 'y', 'y', 'y')).toEqual(['*Laboratories', 'Store'])
  expect(show('y', '', 'y', 'y')).toEqual(['Store'])
  expect(show('y', 'y', 'n', 'y')).toEqual(['*Laboratories'])
  expect(show('y', 'y', 'y', 'y', '2')).toEqual(['*Laboratories'])
  expect(show('y', '', 'y', '')).toEqual([])

  worksIn('fournisseur')
  expect(function_MENU('p1')).toBeUndefined()
  expect(navigation.openScreen).toHaveBeenCalledWith('HomeAplication', { in: 'window' })
})

test('who publishes has tabs of their own, a guest the first one', () => {
  worksIn('bonne_occasion')
  expect(seen(function_MENU2('my'))).toEqual(['All Ads', '*My ads', 'Create an ad'])
  persistent.LS_GUEST_MODE = '2'
  expect(seen(function_MENU2('all', { jobs: true }))).toEqual(['*All Ads'])
})

test('the store’s buttons follow the person’s rights and the cart', () => {
  worksIn('dentiste')
  persistent.SupervisorsPermissions_OP = 'y@y,n,y,n'
  expect(seen(function_MENU3('HomeAplication_p2'))).toHaveLength(2)
  persistent.SupervisorsPermissions_OP = 'admin'
  for (const [count, shown] of [
    ['', 'Waiting cart'],
    ['0', 'Waiting cart'],
    ['7', 'Waiting cart 7'],
    ['12', 'Waiting cart +9'],
  ] as const) {
    persistent.STORS_PanierNBR = count
    expect(seen(function_MENU3('HomeAplication_p2')).at(-1)).toBe(shown)
  }
  persistent.LS_GUEST_MODE = '2'
  expect(function_MENU3('HomeAplication_p2')).toBeUndefined()
})
