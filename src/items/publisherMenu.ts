// The tab bar at the top of screens for advertisers, suppliers and unions, who publish ads, products or announcements.
import type { TemplateResult } from 'lit-html'
import { currentAccount, isGuest } from '../core/account/currentAccount'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs } from '../core/navigation'
import { joinScreenParams, noItem } from '../core/screenParams'
import { labelWithScreenReaderText, tabBar } from '../core/ui'
import type { AdKind } from '../core/wire/ads'
import type { ScreenName } from '../core/wire/screenNames'
import { newItemId } from './navigation'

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
  /** A tab without this function is disabled. */
  onTap?: () => void
}

const opens = (screen: ScreenName, params?: string) => () =>
  openScreen(screen, { target: 'content', delayMs: pressEffectMs, params })

/** Prevents line breaks in a label, so that three tabs fit next to each other. */
const onOneLine = (label: string) => label.replaceAll(' ', '\u00a0')

/** The French label only says "Ad", so screen readers get a longer text. */
const newAdLabel = () => labelWithScreenReaderText(onOneLine(Lang_txt[txt.newAd]), Lang_txt[txt.createNew])

const adTabs = (
  code: AdKind,
  listScreen: 'HomeAplication_Anonnce_bonne_occasion_p1' | 'HomeAplication_Anonnce_jobe_stage_p1',
): PublisherTabDefinition[] => [
  { key: publisherTab.all, label: () => onOneLine(Lang_txt[txt.allAds]), onTap: opens(listScreen) },
  // "yne" stands for the states of own ads: published, under review, and draft.
  { key: publisherTab.own, label: () => onOneLine(Lang_txt[txt.ownAds]), onTap: opens(`${listScreen}-myarticle_yne`) },
  {
    key: publisherTab.new,
    label: newAdLabel,
    icon: 'plus',
    onTap: opens(`${listScreen}-add`, joinScreenParams(code, newItemId)),
  },
]

/** Advertisers have separate tabs for each kind of ad. */
const advertiserTabs = {
  DERIRIRIVERIV: adTabs('DERIRIRIVERIV', 'HomeAplication_Anonnce_bonne_occasion_p1'),
  JOBESTAGE: adTabs('JOBESTAGE', 'HomeAplication_Anonnce_jobe_stage_p1'),
}

const shopScreen = 'HomeAplication_fournisseur_p1'
const supplierTabs: PublisherTabDefinition[] = [
  { key: publisherTab.shop, label: () => Lang_txt[txt.store], onTap: opens(shopScreen) },
  { key: publisherTab.products, label: () => Lang_txt[txt.ownProducts], onTap: opens(`${shopScreen}-myarticle_yne`) },
  { key: publisherTab.offers, label: () => Lang_txt[txt.offers], onTap: opens(`${shopScreen}-myarticle_offre`) },
]

const unionTabs: PublisherTabDefinition[] = [
  {
    key: publisherTab.announcements,
    label: () => Lang_txt[txt.newsAndAnnouncements],
    icon: 'list',
    onTap: opens('HomeAplication_SyndicatsDL_p2-Anonnce', joinScreenParams('ANONNCE', noItem)),
  },
  { key: publisherTab.newAnnouncement, label: newAdLabel, icon: 'plus' },
]

const currentAccountTabs = (adKind: AdKind) => {
  switch (currentAccount().kind) {
    case 'bonne_occasion':
      return advertiserTabs[adKind]
    case 'fournisseur':
      return supplierTabs
    case 'syndicatsL':
    case 'syndicatsD':
      return unionTabs
    default:
      return undefined
  }
}

/** Returns undefined for accounts that publish nothing, which can't use the screens with this tab bar. */
export const publisherMenu = (active: PublisherTab, adKind: AdKind = 'DERIRIRIVERIV'): TemplateResult | undefined => {
  const tabs = currentAccountTabs(adKind)
  if (!tabs) return undefined
  return tabBar(
    tabs.map(({ key, label, icon, onTap }, index) => ({
      id: `idgoto_p${index + 1}`,
      textId: `txt_${index + 1}`,
      icon,
      label: label(),
      active: key === active,
      // Guests have no items of their own, so they only see the first tab.
      hidden: index > 0 && isGuest(),
      unavailable: !onTap,
      onTap: onTap ?? (() => {}),
    })),
  )
}

// Exported under the name that the platform's documentation uses.
export { publisherMenu as function_MENU2 }
