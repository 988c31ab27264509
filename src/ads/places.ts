// Where ads are shown: as the advertisers' home, and as one section among others for dentists and laboratories.
import { function_MENU, function_MENU2, menuTab } from '../core/menus'
import { requireOpenSection } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { type AdKind, adsConfigCodec } from '../core/wire/ads'
import { type AdPlace, adStorageKeys } from './adKind'

export const adsForAdvertisers = (home: AdPlace['homeScreen'], { jobs = false } = {}): AdPlace => ({
  homeScreen: home,
  screenPrefix: `${home}-`,
  menu: active => function_MENU2(active, { jobs }),
  navButtons: 'states',
  suspendedLists: 'public',
  advertisers: true,
})

export const adsForProfessionals = (home: AdPlace['homeScreen'], ending: string): AdPlace => ({
  homeScreen: home,
  screenPrefix: `${home}${ending}`,
  menu: () => function_MENU(menuTab.more),
  navButtons: 'all',
  publicPageGuard: ({ kind }) =>
    requireOpenSection(() => adsConfigCodec.read(persistent[adStorageKeys[kind.code as AdKind].config]).Afiche !== 'n'),
})
