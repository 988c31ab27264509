// The tab bar at the top of screens for advertisers, suppliers and unions, who publish ads, products or announcements.
import type { TemplateResult } from 'lit-html'
import { openShell } from '../back'
import { Lang_txt } from '../langjs'
import * as txt from '../langjs/txt'
import { openScreen, pressEffectMs } from '../navigation'
import { joinScreenParams, noItem } from '../screenParams'
import { labelWithScreenReaderText, tabBar } from '../ui'
import type { AdKind } from '../wire/ads'
import type { ScreenName } from '../wire/screenNames'
import { currentAccount, isGuest } from './currentAccount'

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
  params?: string
}

/** Prevents line breaks in a label, so that three tabs fit next to each other. */
const onOneLine = (label: string) => label.replaceAll(' ', '\u00a0')

/** The French label only says "Ad", so screen readers get a longer text. */
const newAdLabel = () => labelWithScreenReaderText(onOneLine(Lang_txt[txt.newAd]), Lang_txt[txt.createNew])

const adTabs = (
  kind: AdKind,
  listScreen: 'HomeAplication_Anonnce_bonne_occasion_p1' | 'HomeAplication_Anonnce_jobe_stage_p1',
): PublisherTabDefinition[] => [
  { key: publisherTab.all, label: () => onOneLine(Lang_txt[txt.allAds]), screen: listScreen },
  // "yne" stands for the states of own ads: published, under review, and draft.
  { key: publisherTab.own, label: () => onOneLine(Lang_txt[txt.ownAds]), screen: `${listScreen}-myarticle_yne` },
  {
    key: publisherTab.new,
    label: newAdLabel,
    icon: 'plus',
    // `src/items/newItem.ts` defines this screen, and says what follows.
    screen: `${listScreen}-add`,
    // 'new' takes the place of an ad's id.
    params: joinScreenParams(kind, 'new'),
  },
]

const secondHandTabs = adTabs('DERIRIRIVERIV', 'HomeAplication_Anonnce_bonne_occasion_p1')
const jobTabs = adTabs('JOBESTAGE', 'HomeAplication_Anonnce_jobe_stage_p1')

const supplierTabs: PublisherTabDefinition[] = [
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
]

const unionTabs: PublisherTabDefinition[] = [
  {
    key: publisherTab.announcements,
    label: () => Lang_txt[txt.newsAndAnnouncements],
    icon: 'list',
    screen: 'HomeAplication_SyndicatsDL_p2-Anonnce',
    params: joinScreenParams('ANONNCE', noItem),
  },
  { key: publisherTab.newAnnouncement, label: newAdLabel, icon: 'plus' },
]

/** Returns undefined for accounts that publish nothing. Advertisers have separate tabs for their job ads. */
const currentAccountTabs = (showsJobs: boolean) => {
  switch (currentAccount().kind) {
    case 'bonne_occasion':
      return showsJobs ? jobTabs : secondHandTabs
    case 'fournisseur':
      return supplierTabs
    case 'syndicatsL':
    case 'syndicatsD':
      return unionTabs
    default:
      return undefined
  }
}

/**
 * Accounts that publish nothing can't use the screens with this tab bar. For them, opens the shell again, and returns
 * undefined.
 */
export const publisherMenu = (active: PublisherTab, { jobs = false } = {}): TemplateResult | undefined => {
  const tabs = currentAccountTabs(jobs)
  if (!tabs) {
    openShell()
    return undefined
  }
  return tabBar(
    tabs.map(({ key, label, icon, screen, params }, index) => ({
      id: `idgoto_p${index + 1}`,
      textId: `txt_${index + 1}`,
      icon,
      label: label(),
      active: key === active,
      // Guests have no items of their own, so they only see the first tab.
      hidden: index > 0 && isGuest(),
      unavailable: !screen,
      onTap: () => {
        if (screen) openScreen(screen, { target: 'content', delayMs: pressEffectMs, params })
      },
    })),
  )
}

// Exported under the name that the platform's documentation uses.
export { publisherMenu as function_MENU2 }
