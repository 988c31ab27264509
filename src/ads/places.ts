// Where ads are shown: as the advertisers' home, and as one section among others for dentists and laboratories.
import { menuTab, function_MENU2 as publisherMenu, function_MENU as sectionMenu } from '../core/menus'
import { requireOpenSection } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { type AdKind, adsConfigCodec } from '../core/wire/ads'
import { type AdPlace, adStorageKeys } from './adKind'

/**
 * Returns how advertisers reach ads. Their accounts are only for ads, so the tab bar leads to the screens for ads: job
 * ads with `jobs`, otherwise second-hand ads.
 */
export const adsForAdvertisers = (homeScreen: AdPlace['homeScreen'], { jobs = false } = {}): AdPlace => ({
  homeScreen,
  screenPrefix: `${homeScreen}-`,
  menu: activeTab => publisherMenu(activeTab, { jobs }),
  navButtons: 'states',
  suspendedLists: 'public',
  isForAdvertisers: true,
})

/** False if the platform has closed this kind of ads to laboratories and practices. */
const isSectionOpen = (kind: AdKind) => adsConfigCodec.read(persistent[adStorageKeys[kind].config]).Afiche !== 'n'

/**
 * Returns how laboratories and practices reach ads: as one section among others. They can't open an ad while the
 * platform has closed the section to them.
 */
export const adsForProfessionals = (homeScreen: AdPlace['homeScreen'], suffix: string): AdPlace => ({
  homeScreen,
  screenPrefix: `${homeScreen}${suffix}`,
  menu: () => sectionMenu(menuTab.more),
  navButtons: 'all',
  publicPageGuard: ({ kind }) => requireOpenSection(() => isSectionOpen(kind.code as AdKind)),
})
