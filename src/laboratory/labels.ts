// Labels, badges and pictures that several screens of a laboratory show.
import { html } from 'lit-html'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { badge, iconOrImage, statusDot } from '../core/ui'
import { priceModes } from '../core/wire/laboratoryMenus'

/** Labels for the ways in which dentists can see prices, by price mode. */
export const priceModeLabels = (): Record<string, string> => ({
  [priceModes.hidden]: Lang_txt[txt.hidePrices],
  [priceModes.shown]: Lang_txt[txt.showPrices],
  [priceModes.onRequest]: Lang_txt[txt.priceOnRequest],
})

/** The options of a list in which the laboratory selects a price mode. */
export const priceModeOptions = () => Object.entries(priceModeLabels()).map(([value, label]) => ({ value, label }))

const words = {
  fr: { shown: 'Affiché', hidden: 'Masqué' },
  ar: { shown: 'معروض', hidden: 'مخفي' },
  en: { shown: 'Shown', hidden: 'Hidden' },
}

/** Shows whether dentists see an item, where the user can't change that. */
export const visibilityDot = (isVisible: boolean) =>
  statusDot(isVisible, isVisible ? localized(words).shown : localized(words).hidden)

/**
 * Says that a product is hidden, because the colour of its dot alone isn't clear enough. Screen readers ignore the badge,
 * because they read the label of the dot.
 */
export const hiddenBadge = () => html`<span aria-hidden="true">${badge(localized(words).hidden, 'grey')}</span>`

const classesWithPicture = [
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

/** Returns the picture of a class of products, or the name of an icon if the app has no picture for the class. */
export const productClassPicture = (name: string) =>
  classesWithPicture.includes(name) ? (`photo/class/${name}.png` as const) : 'tooth'

export const productClassIcon = (name: string) => iconOrImage(productClassPicture(name), 48)
