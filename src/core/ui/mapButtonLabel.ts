import type { TemplateResult } from 'lit-html'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { labelWithScreenReaderText } from './buttons'

const map = { fr: 'Carte', ar: 'الخريطة', en: 'Map' }

/**
 * Returns the label of a button that opens a location on the map. The button shows "Map", but screen readers read a
 * longer text.
 */
export const mapButtonLabel = (): TemplateResult =>
  labelWithScreenReaderText(localized(map), Lang_txt_G[txtG.exactLocation])
