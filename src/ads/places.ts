// Where ads are shown: on the advertisers' own screens, and in a section of the app for laboratories and practices.
import { publisherMenu } from '../core/account/publisherMenu'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { requireSectionToBeOpen } from '../core/guards'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import type { AdKind } from '../core/wire/ads'
import { type AdPlace, adSettings } from './adKind'

/** If `jobs` is true, the menu has tabs for job ads instead of second-hand ads. */
export const adScreensForAdvertisers = (homeScreen: AdPlace['homeScreen'], { jobs = false } = {}): AdPlace => ({
  homeScreen,
  screenPrefix: `${homeScreen}-`,
  menu: activeTab => publisherMenu(activeTab, { jobs }),
  listTitle: () => Lang_txt[txt.latestAds],
  navButtons: 'states',
  suspensionMessageReplaces: 'publicList',
  opensFromNotifications: true,
  isForAdvertisers: true,
})

/** For laboratories and practices. */
export const adScreensForProfessionals = (kind: AdKind, options: Omit<AdPlace, 'menu'>): AdPlace => ({
  ...options,
  menu: () => sectionMenu(menuTab.more),
  navButtons: 'all',
  // The platform can switch off this kind of ad for laboratories and practices.
  publicPageGuard: requireSectionToBeOpen(() => adSettings(kind).enabled !== 'n'),
})
