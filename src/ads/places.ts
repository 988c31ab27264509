// Where ads are shown: as the advertisers' home, and as one section among others for dentists and laboratories.
import { menuTab, function_MENU2 as publisherMenu, function_MENU as sectionMenu } from '../core/menus'
import { requireOpenSection } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { type AdKind, adsConfigCodec } from '../core/wire/ads'
import { type AdPlace, adStorageKeys } from './adKind'

/**
 * Describes the screens where advertisers see and manage their ads: the screens' names, the tab bar and the buttons. The
 * tab bar leads to job ads with `jobs`, and otherwise to second-hand ads.
 */
export const adsForAdvertisers = (homeScreen: AdPlace['homeScreen'], { jobs = false } = {}): AdPlace => ({
  homeScreen,
  screenPrefix: `${homeScreen}-`,
  menu: activeTab => publisherMenu(activeTab, { jobs }),
  // Only buttons for drafts, ads under review and published ads. The tab bar leads to the public list and to a new ad.
  navButtons: 'states',
  // While the platform has suspended the section, the public list shows a message.
  suspendedLists: 'public',
  isForAdvertisers: true,
})

/** False if the platform has closed this kind of ads to laboratories and practices. */
const isSectionOpen = (kind: AdKind) => adsConfigCodec.read(persistent[adStorageKeys[kind].config]).Afiche !== 'n'

/**
 * Describes the screens where laboratories and practices see and manage ads: the screens' names, the tab bar and the
 * buttons. They can't open an ad while the platform has closed the section to them.
 */
export const adsForProfessionals = (names: Pick<AdPlace, 'homeScreen' | 'screenPrefix'>): AdPlace => ({
  ...names,
  menu: () => sectionMenu(menuTab.more),
  // The tab bar doesn't lead to ads, so there are also buttons for the public list and for a new ad.
  navButtons: 'all',
  publicPageGuard: ({ kind }) => requireOpenSection(() => isSectionOpen(kind.code as AdKind)),
})
