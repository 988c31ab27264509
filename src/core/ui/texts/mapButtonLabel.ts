import type { TemplateResult } from 'lit-html'
import { Lang_txt_G, localized } from '../../langjs'
import * as txtG from '../../langjs/txtG'
import { labelWithScreenReaderText } from '../buttons'

/** The button shows "Map", but screen readers read a longer text. */
export const mapButtonLabel = (): TemplateResult =>
  labelWithScreenReaderText(localized({ fr: 'Carte', ar: 'الخريطة', en: 'Map' }), Lang_txt_G[txtG.exactLocation])
