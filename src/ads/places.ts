// Where ads are shown: advertisers have a home made of them, dentists and laboratories a section among others.
import { function_MENU, function_MENU2 } from '../core/menus'
import { openScreen } from '../core/navigation'
import { granted, permissions } from '../core/rights'
import { persistent, session } from '../core/storage/stores'
import { type AdKind, adsOptions } from '../core/wire/ads'
import type { Flag } from '../core/wire/rights'
import type { AdPlace } from './ad'

export const forAdvertisers = (home: AdPlace['home'], { jobs = false } = {}): AdPlace => ({
  home,
  base: `${home}-`,
  menu: active => function_MENU2(active, { jobs }),
  around: 'states',
  suspended: 'all',
  advertisers: true,
})

/** A section that was switched off sends whoever still has one of its ads in hand through the app's entrance. */
const switchedOn = (word: AdKind) => () => {
  if (adsOptions.read(persistent[`${word}_OP`]).Afiche !== 'n') return true
  session.Lastpage_HomeAplication = ''
  persistent.LS_PageGo = 'Home'
  openScreen('index', { in: 'window', after: 100 })
  return false
}

export const forProfessionals = (home: AdPlace['home'], ending: string): AdPlace => ({
  home,
  base: `${home}${ending}`,
  menu: () => function_MENU('plus'),
  around: 'all',
  gate: ({ kind }) => switchedOn(kind.word as AdKind),
})

/** Staff sees the ads that it was given the right for. */
export const withRight = (flag: Flag) => () => granted(permissions(), flag)
