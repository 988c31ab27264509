// The tab bars at the top of screens in the shell. The tabs depend on the kind of account.
import type { TemplateResult } from 'lit-html'
import { accountScreen, currentAccount, isGuest, openScreenForAccountKind } from './account'
import { openShell } from './back'
import { Lang_txt } from './langjs'
import * as txt from './langjs/txt'
import { lookUp } from './lookUp'
import { openScreen, pressEffectMs } from './navigation'
import { setScreenParams } from './screenParams'
import { persistent } from './storage/stores'
import { labelWithScreenReaderText, type Tab, tabBar } from './ui'
import type { AdKind } from './wire/ads'
import { isPracticeOrLaboratory } from './wire/professions'
import type { ScreenName } from './wire/screenNames'

/** Reopens the shell, because the current screen isn't meant for this kind of account. */
const reopenShellInsteadOfTabs = () => {
  openShell()
  return undefined
}

// ---- Laboratories and practices ----

/** The keys are the ids of the tabs. */
const sectionOpeners = {
  idgoto_p1: () => openScreenForAccountKind(accountScreen.home, pressEffectMs),
  idgoto_p2: () => openScreen('HomeAplication_p2', { target: 'content', delayMs: pressEffectMs }),
  idgoto_plus: () => openScreen('HomeAplication_plus', { target: 'content', delayMs: pressEffectMs }),
}

const openSection = (id: keyof typeof sectionOpeners) => sectionOpeners[id]()

/** The tabs that `sectionMenu` can mark as the current one. */
export const menuTab = { laboratories: 'p1', store: 'p2', more: 'plus', none: 'x' } as const
type MenuTab = (typeof menuTab)[keyof typeof menuTab]

const canOpenLaboratories = () => {
  // Also true for "n": the city then has no laboratory of its own, but the user can select others.
  const hasSection = persistent.hasHostLaboratory !== ''
  return hasSection && persistent.maySeeLaboratories === 'y'
}

const canOpenStore = () => {
  const hasSection = persistent.hasStore !== '' && persistent.hasStore !== 'n'
  return hasSection && persistent.maySeeStore === 'y' && !isGuest()
}

const sectionTabBar = (active: MenuTab) => {
  const tabs: Tab[] = [
    {
      id: 'idgoto_p1',
      textId: 'txt_1',
      label: Lang_txt[txt.laboratories],
      active: active === menuTab.laboratories,
      hidden: !canOpenLaboratories(),
      onTap: sectionOpeners.idgoto_p1,
    },
    {
      id: 'idgoto_p2',
      textId: 'txt_2',
      label: Lang_txt[txt.store],
      active: active === menuTab.store,
      hidden: !canOpenStore(),
      onTap: sectionOpeners.idgoto_p2,
    },
    // The platform's documentation requires this tab, but users go back to the start screen instead of tapping it.
    {
      id: 'idgoto_plus',
      textId: 'txt_3',
      label: Lang_txt[txt.more],
      hidden: true,
      separatorId: 'top_menu_plus',
      onTap: sectionOpeners.idgoto_plus,
    },
  ]
  return tabBar(tabs, { hidden: tabs.every(({ hidden }) => hidden) })
}

/** The tab bar of laboratories and practices. Other kinds of accounts can't use screens with this tab bar. */
export const sectionMenu = (active: MenuTab): TemplateResult | undefined =>
  isPracticeOrLaboratory(currentAccount().kind) ? sectionTabBar(active) : reopenShellInsteadOfTabs()

// ---- Advertisers, suppliers and unions ----

/** The tabs that `publisherMenu` can mark as the current one. */
export const publisherTab = {
  // Advertisers
  all: 'all',
  own: 'my',
  new: 'add',
  // Suppliers
  shop: 'infoBoutique',
  products: 'myproduits',
  offers: 'offreproduits',
  // Unions
  announcements: 'listAnonnce',
  newAnnouncement: 'addAnonnce',
} as const
export type PublisherTab = (typeof publisherTab)[keyof typeof publisherTab]

interface PublisherTabDefinition {
  key: PublisherTab
  label: () => unknown
  icon?: 'plus' | 'list'
  /** A tab without a screen is disabled. */
  screen?: ScreenName
  screenParams?: Parameters<typeof setScreenParams>
}

/** Prevents line breaks in a label, so that three tabs fit next to each other. */
const onOneLine = (label: string) => label.replaceAll(' ', '\u00a0')

/** The French label only says "Ad", so screen readers get a longer text. */
const newAdLabel = () => labelWithScreenReaderText(onOneLine(Lang_txt[txt.newAd]), Lang_txt[txt.createNew])

const adListScreens = {
  DERIRIRIVERIV: 'HomeAplication_Anonnce_bonne_occasion_p1',
  JOBESTAGE: 'HomeAplication_Anonnce_jobe_stage_p1',
} as const satisfies Record<AdKind, ScreenName>

const adTabs = (kind: AdKind): PublisherTabDefinition[] => {
  const listScreen = adListScreens[kind]
  return [
    { key: publisherTab.all, label: () => onOneLine(Lang_txt[txt.allAds]), screen: listScreen },
    // "yne" stands for the states of own ads: published, under review, and draft.
    { key: publisherTab.own, label: () => onOneLine(Lang_txt[txt.ownAds]), screen: `${listScreen}-myarticle_yne` },
    {
      key: publisherTab.new,
      label: newAdLabel,
      icon: 'plus',
      screen: `${listScreen}-add`,
      // 'new' takes the place of an ad's id.
      screenParams: [kind, 'new'],
    },
  ]
}

const unionTabs: PublisherTabDefinition[] = [
  {
    key: publisherTab.announcements,
    label: () => Lang_txt[txt.newsAndAnnouncements],
    icon: 'list',
    screen: 'HomeAplication_SyndicatsDL_p2-Anonnce',
    screenParams: ['ANONNCE', 'vide'],
  },
  { key: publisherTab.newAnnouncement, label: newAdLabel, icon: 'plus' },
]

const jobTabs = adTabs('JOBESTAGE')

const tabsByKind: Record<string, PublisherTabDefinition[]> = {
  bonne_occasion: adTabs('DERIRIRIVERIV'),
  fournisseur: [
    { key: publisherTab.shop, label: () => Lang_txt[txt.store], screen: 'HomeAplication_fournisseur_p1' },
    {
      key: publisherTab.products,
      label: () => Lang_txt[txt.ownProducts],
      screen: 'HomeAplication_fournisseur_p1-myarticle_yne',
    },
    {
      key: publisherTab.offers,
      label: () => Lang_txt[txt.offers],
      screen: 'HomeAplication_fournisseur_p1-myarticle_offre',
    },
  ],
  syndicatsL: unionTabs,
  syndicatsD: unionTabs,
}

/**
 * The tab bar of accounts that publish ads, products or announcements. With `jobs`, advertisers get the tabs for job
 * ads instead of second-hand ads.
 */
export const publisherMenu = (active: PublisherTab, { jobs = false } = {}): TemplateResult | undefined => {
  const { kind } = currentAccount()
  const tabs = jobs && kind === 'bonne_occasion' ? jobTabs : lookUp(tabsByKind, kind)
  if (!tabs) return reopenShellInsteadOfTabs()
  return tabBar(
    tabs.map(({ key, label, icon, screen, screenParams }, index) => ({
      id: `idgoto_p${index + 1}`,
      textId: `txt_${index + 1}`,
      icon,
      label: label(),
      active: key === active,
      // Guests have no items of their own, so they only see the first tab.
      hidden: index > 0 && isGuest(),
      unavailable: !screen,
      onTap: () => {
        if (screenParams) setScreenParams(...screenParams)
        if (screen) openScreen(screen, { target: 'content', delayMs: pressEffectMs })
      },
    })),
  )
}

// Exported under the names that the platform's documentation uses.
export { openSection as function_MENU_GO, publisherMenu as function_MENU2, sectionMenu as function_MENU }
