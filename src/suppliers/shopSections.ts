// The sections of a shop, by which its products are grouped. Products without a section are labelled "General".
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { allSectionsId, type ShopSection } from '../core/wire/suppliers'

const toOption = ({ id, name }: ShopSection) => ({ value: id, label: name })

/**
 * Returns the options for filtering products by section. The first option, "General", shows the products of all
 * sections.
 */
export const sectionFilterOptions = (sections: ShopSection[]) => [
  { value: allSectionsId, label: Lang_txt[txt.generalSection] },
  ...sections.map(toOption),
]

/**
 * Returns the options of the section field in the product form. The first option, "General", is for products without a section.
 */
export const sectionOptionsForProductForm = (sections: ShopSection[]) => [
  { value: '', label: Lang_txt[txt.generalSection] },
  ...sections.map(toOption),
]

/** Returns the name of a product's section, or "general" if the product has none. */
export const sectionLabel = (name: string): string =>
  name === '' || name === allSectionsId ? Lang_txt[txt.generalSection] : name
