// Where ads are shown: as the advertisers' home, and as one section among others for dentists and laboratories.
import { function_MENU, function_MENU2, menuTab } from '../core/menus'
import { requireOpenSection } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { type AdKind, adsConfigCodec } from '../core/wire/ads'
import { type AdPlacement, adsKeys } from './ad'

export const adsForAdvertisers = (home: AdPlacement['home'], { jobs = false } = {}): AdPlacement => ({
  home,
  base: `${home}-`,
  menu: active => function_MENU2(active, { jobs }),
  around: 'states',
  suspended: 'all',
  advertisers: true,
})

export const adsForProfessionals = (home: AdPlacement['home'], ending: string): AdPlacement => ({
  home,
  base: `${home}${ending}`,
  menu: () => function_MENU(menuTab.more),
  around: 'all',
  gate: ({ kind }) =>
    requireOpenSection(() => adsConfigCodec.read(persistent[adsKeys[kind.word as AdKind].config]).Afiche !== 'n'),
})
