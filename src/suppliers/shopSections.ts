// The sections of a shop, by which its products are grouped. Products without a section are in the general one.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { allSectionsId, type ShopSection } from '../core/wire/suppliers'

/**
 * Returns the options of a select for sections, with the general section first. `generalId` is the value of that
 * option. In a filter, it's `allSectionsId`, which lists the products of all sections. In a form, it's '', because the
 * product then has no section of its own.
 */
export const sectionOptions = (sections: ShopSection[], generalId: typeof allSectionsId | '') => [
  { value: generalId, label: Lang_txt[txt.generalSection] },
  ...sections.map(({ id, name }) => ({ value: id, label: name })),
]

/** Returns the name of a product's section, or "general" if the product has none. */
export const sectionLabel = (name: string) =>
  name === '' || name === allSectionsId ? Lang_txt[txt.generalSection] : name
