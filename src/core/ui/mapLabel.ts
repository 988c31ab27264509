import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { labelWithContext } from './buttons'

const map = { fr: 'Carte', ar: 'الخريطة', en: 'Map' }

/** The label of buttons that open a place on the map: "Map" is visible, and screen readers read a longer text. */
export const mapLabel = () => labelWithContext(localized(map), Lang_txt_G[txtG.exactLocation])
