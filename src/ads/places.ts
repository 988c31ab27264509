// Where ads are shown: as the advertisers' home, and as one section among others for dentists and laboratories.
import { function_MENU, function_MENU2, menuTab } from '../core/menus'
import { requireOpenSection } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { type AdKind, adsConfigCodec } from '../core/wire/ads'
import { type AdPlace, adStorageKeys } from './adKind'

export const adsForAdvertisers = (homeScreen: AdPlace['homeScreen'], { jobs = false } = {}): AdPlace => ({
  homeScreen,
  screenPrefix: `${homeScreen}-`,
  menu: activeTab => function_MENU2(activeTab, { jobs }),
  navButtons: 'states',
  suspendedLists: 'public',
  isForAdvertisers: true,
})

/** False if the platform has closed this kind of ads to professionals. */
const isSectionOpen = (kind: AdKind) => adsConfigCodec.read(persistent[adStorageKeys[kind].config]).Afiche !== 'n'

export const adsForProfessionals = (homeScreen: AdPlace['homeScreen'], suffix: string): AdPlace => ({
  homeScreen,
  screenPrefix: `${homeScreen}${suffix}`,
  menu: () => function_MENU(menuTab.more),
  navButtons: 'all',
  publicPageGuard: ({ kind }) => requireOpenSection(() => isSectionOpen(kind.code as AdKind)),
})
