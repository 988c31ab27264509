// The tab bar at the top of screens for laboratories and practices.
import type { TemplateResult } from 'lit-html'
import { Lang_txt } from '../langjs'
import * as txt from '../langjs/txt'
import { openScreen, pressEffectMs } from '../navigation'
import { persistent } from '../storage/stores'
import { type Tab, tabBar } from '../ui'
import { isPracticeOrLaboratory } from '../wire/professions'
import { openFirstSection } from './accountScreens'
import { currentAccount, isGuest } from './currentAccount'

const sectionOpeners = {
  idgoto_p1: () => openFirstSection(pressEffectMs),
  idgoto_p2: () => openScreen('HomeAplication_p2', { target: 'content', delayMs: pressEffectMs }),
}

const openSection = (tabId: keyof typeof sectionOpeners) => sectionOpeners[tabId]()

/** The section to which a screen belongs. Sections under `more` have no tab, because the start screen opens them. */
export const menuTab = { laboratories: 'p1', store: 'p2', more: 'plus' } as const
type MenuTab = (typeof menuTab)[keyof typeof menuTab]

const canOpenLaboratories = () => {
  // False only means that the city has no laboratory of its own. The user can select others.
  const hasSection = persistent.hasHostLaboratory !== undefined
  return hasSection && persistent.maySeeLaboratories
}

const canOpenStore = () => persistent.hasStore && persistent.maySeeStore && !isGuest()

/** Returns undefined for other kinds of accounts, which can't use the screens with this tab bar. */
export const sectionMenu = (active: MenuTab): TemplateResult | undefined => {
  if (!isPracticeOrLaboratory(currentAccount().kind)) return undefined
  const tabs: Tab[] = [
    {
      id: 'idgoto_p1',
      textId: 'txt_1',
      label: Lang_txt[txt.laboratories],
      active: active === menuTab.laboratories,
      hidden: !canOpenLaboratories(),
      onTap: () => openSection('idgoto_p1'),
    },
    {
      id: 'idgoto_p2',
      textId: 'txt_2',
      label: Lang_txt[txt.store],
      active: active === menuTab.store,
      hidden: !canOpenStore(),
      onTap: () => openSection('idgoto_p2'),
    },
  ]
  return tabBar(tabs, { hidden: tabs.every(({ hidden }) => hidden) })
}

// Exported under the names that the platform's documentation uses.
export { openSection as function_MENU_GO, sectionMenu as function_MENU }
