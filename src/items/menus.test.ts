// @vitest-environment happy-dom
import { render, type TemplateResult } from 'lit-html'
import { beforeEach, expect, test } from 'vitest'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { loadTexts } from '../core/langjs'
import { guestMode, type PersistentValues } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { publisherMenu, publisherTab } from './publisherMenu'

beforeEach(async () => {
  localStorage.clear()
  sessionStorage.clear()
  await loadTexts('en', 'all')
})

const enterAccount = (kind: string) => {
  persistent.accountSummary = `1<_>Atlas<_>${kind}`
}

/** Returns the labels of the visible tabs. The active one is marked with a star. */
const visibleTabs = (menu: TemplateResult | undefined) => {
  const container = document.createElement('div')
  render(menu, container)
  for (const hidden of container.querySelectorAll('[hidden]')) hidden.remove()
  return [...container.querySelectorAll('button')].map(button => {
    const label = button.textContent?.replace(/\s+/g, ' ').trim()
    return button.hasAttribute('aria-current') ? `*${label}` : label
  })
}

test('shows the tabs for laboratories and the store only to users with access to these sections', () => {
  enterAccount('dentiste')
  const allVisible = {
    hasHostLaboratory: true,
    maySeeLaboratories: true,
    hasStore: true,
    maySeeStore: true,
    guestMode: guestMode.off,
  }
  const tabsWith = (changes: Partial<PersistentValues>) => {
    Object.assign(persistent, allVisible, changes)
    return visibleTabs(sectionMenu(menuTab.laboratories))
  }
  // If false, the city has no laboratory of its own, but the user can select others.
  expect(tabsWith({ hasHostLaboratory: false })).toEqual(['*Laboratories', 'Store'])
  expect(tabsWith({ maySeeLaboratories: false })).toEqual(['Store'])
  expect(tabsWith({ hasStore: false })).toEqual(['*Laboratories'])
  expect(tabsWith({ guestMode: guestMode.on })).toEqual(['*Laboratories'])
  expect(tabsWith({ maySeeLaboratories: false, maySeeStore: false })).toEqual([])
})

test('shows the tabs for the user’s own ads to advertisers, but not to guests', () => {
  enterAccount('bonne_occasion')
  expect(visibleTabs(publisherMenu(publisherTab.own))).toEqual(['All Ads', '*My ads', 'Create an ad : create new'])
  persistent.guestMode = guestMode.on
  expect(visibleTabs(publisherMenu(publisherTab.all, 'JOBESTAGE'))).toEqual(['*All Ads'])
})
