// How a supplier's own screens start: they say it when the section is suspended, and it must be the account's.
import { type Screen, sectionEntry } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { suspended } from '../items/suspended'

export const supplierScreen = (of: () => Screen): Screen =>
  persistent.VENDEUR_MENU === 'n'
    ? suspended('img/plus/vendeur.png')
    : {
        checks: [sectionEntry(() => persistent.VENDEUR_MENU === 'y')],
        ...of(),
      }
