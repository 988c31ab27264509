// Labels, badges and pictures that several screens of a laboratory show.
import { html, type TemplateResult } from 'lit-html'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { badge, type IconName, type ImageUrl, iconOrImage, statusDot } from '../core/ui'
import { priceVisibility } from '../core/wire/laboratoryMenus'

/** Returns the labels of the settings for prices: hidden, shown, or on request. */
export const priceVisibilityLabels = (): Record<string, string> => ({
  [priceVisibility.hidden]: Lang_txt[txt.hidePrices],
  [priceVisibility.shown]: Lang_txt[txt.showPrices],
  [priceVisibility.onRequest]: Lang_txt[txt.priceOnRequest],
})

/** Returns the options of a select in which the laboratory chooses whether dentists see prices. */
export const priceVisibilityOptions = (): { value: string; label: string }[] =>
  Object.entries(priceVisibilityLabels()).map(([value, label]) => ({ value, label }))

const words = {
  fr: { shown: 'Affiché', hidden: 'Masqué' },
  ar: { shown: 'معروض', hidden: 'مخفي' },
  en: { shown: 'Shown', hidden: 'Hidden' },
}

/** Returns a dot that shows whether dentists see a product or a product class. Unlike a switch, it can't be tapped. */
export const visibilityDot = (isVisible: boolean): TemplateResult =>
  statusDot(isVisible, isVisible ? localized(words).shown : localized(words).hidden)

/**
 * Returns a badge that says that a product is hidden, because the colour of the product's dot alone isn't clear enough.
 * Screen readers ignore the badge, because they read the label of the dot.
 */
export const hiddenProductBadge = (): TemplateResult =>
  html`<span aria-hidden="true">${badge(localized(words).hidden, 'grey')}</span>`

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
export const productClassPictureOrIconName = (name: string): ImageUrl | IconName =>
  classesWithPicture.includes(name) ? `photo/class/${name}.png` : 'tooth'

export const productClassIcon = (name: string): TemplateResult => iconOrImage(productClassPictureOrIconName(name), 48)
