// Where ads are shown: on the advertisers' own screens, and in a section of the app for laboratories and practices.
import { menuTab, publisherMenu, sectionMenu } from '../core/menus'
import { requireSectionToBeOpen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { type AdKind, adsConfigCodec } from '../core/wire/ads'
import type { Publication } from '../items/publication'
import { type AdScreenOptions, adStorageKeys } from './adKind'

/** If `jobs` is true, the menu has tabs for job ads instead of second-hand ads. */
export const adScreensForAdvertisers = (
  homeScreen: AdScreenOptions['homeScreen'],
  { jobs = false } = {},
): AdScreenOptions => ({
  homeScreen,
  screenPrefix: `${homeScreen}-`,
  menu: activeTab => publisherMenu(activeTab, { jobs }),
  // Buttons for the account's own ads in each state, such as drafts.
  navButtons: 'states',
  // While the section is suspended, advertisers see a message in place of the public list.
  suspensionMessageReplaces: 'publicList',
  isForAdvertisers: true,
})

/** False if the platform has switched off this kind of ad for laboratories and practices. */
const isAdKindOpen = (kind: AdKind) => adsConfigCodec.read(persistent[adStorageKeys[kind].config]).Afiche !== 'n'

const requireAdKindToBeOpen = ({ kind }: Publication) => requireSectionToBeOpen(() => isAdKindOpen(kind.code as AdKind))

/** For laboratories and practices. */
export const adScreensForProfessionals = (
  names: Pick<AdScreenOptions, 'homeScreen' | 'screenPrefix'>,
): AdScreenOptions => ({
  ...names,
  menu: () => sectionMenu(menuTab.more),
  navButtons: 'all',
  publicPageGuard: requireAdKindToBeOpen,
})
