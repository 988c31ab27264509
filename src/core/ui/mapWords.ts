// What leads to a place on the map: a short word to see, and all of it to hear.
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { labelWithContext } from './buttons'

const map = { fr: 'Carte', ar: 'الخريطة', en: 'Map' }

export const mapLabel = () => labelWithContext(localized(map), Lang_txt_G[txtG.exactLocation])
