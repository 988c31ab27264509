// Words and pictures that several of the laboratory's screens show.
import { html, nothing } from 'lit-html'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { badge, iconOrImage, statusDot } from '../core/ui'

/** How dentists see prices. */
export const priceDisplayLabels = (): Record<string, string> => ({
  0: Lang_txt[txt.hidePrices],
  1: Lang_txt[txt.showPrices],
  2: Lang_txt[txt.priceOnRequest],
})

const visibility = {
  fr: { shown: 'Affiché', hidden: 'Masqué' },
  ar: { shown: 'معروض', hidden: 'مخفي' },
  en: { shown: 'Shown', hidden: 'Hidden' },
}

/** Tells whether dentists see something, to whom may not change it here. */
export const displayMark = (shown: boolean) => statusDot(shown, localized(visibility)[shown ? 'shown' : 'hidden'])

/** New products are hidden, and a dot alone tells that to nobody. */
export const hiddenBadge = (shown: boolean) =>
  shown ? nothing : html`<span aria-hidden="true">${badge(localized(visibility).hidden, 'grey')}</span>`

const pictured = [
  'CERAMO-CERAMIQUE',
  'CERAMO-METALIQUE',
  'GOUTTIERE',
  'ODF',
  'PROVISOIRE',
  'REPARATION',
  'RESINE',
  'STELLITE',
  'TCS',
]

/** The picture of a class of products; one that the app doesn't know yet gets a plain mark. */
export const productClassPicture = (name: string) =>
  pictured.includes(name) ? (`photo/class/${name}.png` as const) : 'tooth'

export const productClassArt = (name: string) => iconOrImage(productClassPicture(name), 48)
