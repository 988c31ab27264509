// Labels, dots and pictures that several screens of a laboratory show.
import type { TemplateResult } from 'lit-html'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { type IconName, type ImageUrl, iconOrImage, statusDot } from '../core/ui'
import { priceVisibility } from '../core/wire/laboratoryMenus'

export const priceVisibilityLabels = (): Record<string, string> => ({
  [priceVisibility.hidden]: Lang_txt[txt.hidePrices],
  [priceVisibility.shown]: Lang_txt[txt.showPrices],
  [priceVisibility.onRequest]: Lang_txt[txt.priceOnRequest],
})

export const priceVisibilityOptions = (): { value: string; label: string }[] =>
  Object.entries(priceVisibilityLabels()).map(([value, label]) => ({ value, label }))

const words = {
  fr: { shown: 'Affiché', hidden: 'Masqué' },
  ar: { shown: 'معروض', hidden: 'مخفي' },
  en: { shown: 'Shown', hidden: 'Hidden' },
}

export const visibilityDot = (isVisible: boolean): TemplateResult =>
  statusDot(isVisible, localized(words)[isVisible ? 'shown' : 'hidden'])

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

export const productClassPictureOrIconName = (name: string): ImageUrl | IconName =>
  classesWithPicture.includes(name) ? `photo/class/${name}.png` : 'tooth'

export const productClassIcon = (name: string): TemplateResult => iconOrImage(productClassPictureOrIconName(name), 48)
