// The bars on top of content screens. Which tabs an account gets, and where they lead, stands in tables.
import type { TemplateResult } from 'lit-html'
import { accountScreen, currentAccount, isGuest, openAccountScreen } from './account'
import { Lang_txt } from './langjs'
import * as txt from './langjs/txt'
import { openScreen } from './navigation'
import { persistent, session } from './storage/stores'
import { labelWithContext, type Tab, tabBar } from './ui'
import { isProfessional } from './wire/professions'
import type { ScreenName } from './wire/screenNames'

/** An account for which a bar isn't made finds itself in the wrong place. */
const leave = () => {
  openScreen('HomeAplication', { in: 'window' })
  return undefined
}

// ---- Laboratories and practices ----

const sectionTabs = {
  idgoto_p1: () => openAccountScreen(accountScreen.home, 400),
  idgoto_p2: () => openScreen('HomeAplication_p2', { in: 'content', after: 400 }),
  idgoto_plus: () => openScreen('HomeAplication_plus', { in: 'content', after: 400 }),
}

const function_MENU_GO = (tab: keyof typeof sectionTabs) => sectionTabs[tab]()

/** The tabs of `function_MENU`. */
export const menuTab = { laboratories: 'p1', store: 'p2', more: 'plus', none: 'x' } as const
type MenuTab = (typeof menuTab)[keyof typeof menuTab]

/** Laboratories and store, as far as the person may see them. Undefined when the window was sent away. */
export const function_MENU = (active: MenuTab): TemplateResult | undefined => {
  if (!isProfessional(currentAccount().kind)) return leave()
  const { hasHostLaboratory, hasStore } = persistent
  const laboratories = hasHostLaboratory !== '' && persistent.maySeeLaboratories === 'y'
  const sells = hasStore !== '' && hasStore !== 'n'
  const store = !isGuest() && sells && persistent.maySeeStore === 'y'
  const tab = (of: Omit<Tab, 'onTap'> & { id: keyof typeof sectionTabs }): Tab => ({
    ...of,
    onTap: () => function_MENU_GO(of.id),
  })
  return tabBar(
    [
      tab({
        id: 'idgoto_p1',
        textId: 'txt_1',
        label: Lang_txt[txt.laboratories],
        active: active === menuTab.laboratories,
        hidden: !laboratories,
      }),
      tab({
        id: 'idgoto_p2',
        textId: 'txt_2',
        label: Lang_txt[txt.store],
        active: active === menuTab.store,
        hidden: !store,
      }),
      tab({
        id: 'idgoto_plus',
        textId: 'txt_3',
        label: Lang_txt[txt.more],
        hidden: true,
        separatorId: 'top_menu_plus',
      }),
    ],
    { hidden: !laboratories && !store },
  )
}

// ---- Advertisers, suppliers and unions ----

/** The tabs of `function_MENU2`. */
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

interface OwnTab {
  /** The word by which a screen says that the tab is its own. */
  key: PublisherTab
  text: () => unknown
  icon?: 'plus' | 'list'
  /** Nothing when the app has no such screen. */
  opens?: ScreenName
  screenParams?: string
}

/** Three tabs find room side by side, each on one line. */
const onOneLine = (words: string) => words.replaceAll(' ', '\u00a0')

/** In French it is called an ad, and only its icon tells that it is a new one. */
const newAd = () => labelWithContext(onOneLine(Lang_txt[txt.newAd]), Lang_txt[txt.createNew])

const adTabs = (ads: 'bonne_occasion' | 'jobe_stage', kind: 'DERIRIRIVERIV' | 'JOBESTAGE'): OwnTab[] => [
  { key: publisherTab.all, text: () => onOneLine(Lang_txt[txt.allAds]), opens: `HomeAplication_Anonnce_${ads}_p1` },
  {
    key: publisherTab.own,
    text: () => onOneLine(Lang_txt[txt.ownAds]),
    opens: `HomeAplication_Anonnce_${ads}_p1-myarticle_yne`,
  },
  {
    key: publisherTab.new,
    text: newAd,
    icon: 'plus',
    opens: `HomeAplication_Anonnce_${ads}_p1-add`,
    screenParams: `${kind}<@@>new`,
  },
]

const unionTabs: OwnTab[] = [
  {
    key: publisherTab.announcements,
    text: () => Lang_txt[txt.newsAndAnnouncements],
    icon: 'list',
    opens: 'HomeAplication_SyndicatsDL_p2-Anonnce',
    screenParams: 'ANONNCE<@@>vide',
  },
  { key: publisherTab.newAnnouncement, text: newAd, icon: 'plus' },
]

const jobTabs = adTabs('jobe_stage', 'JOBESTAGE')

const ownTabs: Record<string, OwnTab[]> = {
  bonne_occasion: adTabs('bonne_occasion', 'DERIRIRIVERIV'),
  fournisseur: [
    { key: publisherTab.shop, text: () => Lang_txt[txt.store], opens: 'HomeAplication_fournisseur_p1' },
    {
      key: publisherTab.products,
      text: () => Lang_txt[txt.ownProducts],
      opens: 'HomeAplication_fournisseur_p1-myarticle_yne',
    },
    {
      key: publisherTab.offers,
      text: () => Lang_txt[txt.offers],
      opens: 'HomeAplication_fournisseur_p1-myarticle_offre',
    },
  ],
  syndicatsL: unionTabs,
  syndicatsD: unionTabs,
}

/**
 * The tabs of who publishes: all, own and new. An advertiser's job screens have tabs of their own. Undefined when the
 * window was sent away.
 */
export const function_MENU2 = (active: PublisherTab, { jobs = false } = {}): TemplateResult | undefined => {
  const { kind } = currentAccount()
  const tabs = jobs && kind === 'bonne_occasion' ? jobTabs : Object.hasOwn(ownTabs, kind) ? ownTabs[kind] : undefined
  if (!tabs) return leave()
  return tabBar(
    tabs.map(({ key, text, icon, opens, screenParams }, at) => ({
      id: `idgoto_p${at + 1}`,
      textId: `txt_${at + 1}`,
      icon,
      label: text(),
      active: key === active,
      hidden: at > 0 && isGuest(),
      unavailable: !opens,
      onTap: () => {
        if (screenParams) session.screenParams = screenParams
        if (opens) openScreen(opens, { in: 'content', after: 400 })
      },
    })),
  )
}
