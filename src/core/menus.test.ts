// @vitest-environment happy-dom
import { render, type TemplateResult } from 'lit-html'
import { beforeEach, expect, test, vi } from 'vitest'

const navigation = vi.hoisted(() => ({ openScreen: vi.fn(), openNamed: vi.fn() }))
vi.mock('./navigation', async original => ({ ...(await original<object>()), ...navigation }))

import { loadTexts } from './langjs'
import { function_MENU, function_MENU2, menuTab, publisherTab } from './menus'
import { persistent } from './storage/stores'

beforeEach(async () => {
  localStorage.clear()
  sessionStorage.clear()
  vi.clearAllMocks()
  await loadTexts('en', 'both')
})

const worksIn = (kind: string) => {
  persistent.accountSummary = `1<_>Atlas<_>${kind}`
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
  const show = (hasHostLaboratory: string, laboratories: string, hasStore: string, store: string, guest = '1') => {
    Object.assign(persistent, { hasHostLaboratory, hasStore, guestMode: guest })
    persistent.maySeeLaboratories = laboratories
    persistent.maySeeStore = store
    return seen(function_MENU(menuTab.laboratories))
  }
  expect(show('n', 'y', 'y', 'y')).toEqual(['*Laboratories', 'Store'])
  expect(show('y', '', 'y', 'y')).toEqual(['Store'])
  expect(show('y', 'y', 'n', 'y')).toEqual(['*Laboratories'])
  expect(show('y', 'y', 'y', 'y', '2')).toEqual(['*Laboratories'])
  expect(show('y', '', 'y', '')).toEqual([])

  worksIn('fournisseur')
  expect(function_MENU(menuTab.laboratories)).toBeUndefined()
  expect(navigation.openScreen).toHaveBeenCalledWith('HomeAplication', { in: 'window' })
})

test('who publishes has tabs of their own, a guest the first one', () => {
  worksIn('bonne_occasion')
  expect(seen(function_MENU2(publisherTab.own))).toEqual(['All Ads', '*My ads', 'Create an ad : create new'])
  persistent.guestMode = '2'
  expect(seen(function_MENU2(publisherTab.all, { jobs: true }))).toEqual(['*All Ads'])
})
