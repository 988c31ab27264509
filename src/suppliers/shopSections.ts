// The sections of a shop, by which its products are grouped. Products without a section are in the general one.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { allSectionsId, type ShopSection } from '../core/wire/suppliers'

/**
 * The options for selecting a section, the general one first. Its id is `allSectionsId` in filters, and '' in forms.
 */
export const sectionOptions = (sections: ShopSection[], generalId: typeof allSectionsId | '') => [
  { value: generalId, label: Lang_txt[txt.generalSection] },
  ...sections.map(({ id, name }) => ({ value: id, label: name })),
]

export const sectionLabel = (name: string) =>
  name === '' || name === allSectionsId ? Lang_txt[txt.generalSection] : name
