// The sections of a shop, by which its products are grouped.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { select } from '../core/ui'
import { allSectionsId, type ShopSection } from '../core/wire/suppliers'

/** "General" comes first. It means all sections (`allSectionsId`) in a filter, and no section ('') in the form. */
export const sectionOptions = (sections: ShopSection[], generalValue: typeof allSectionsId | '') => [
  { value: generalValue, label: Lang_txt[txt.generalSection] },
  ...sections.map(({ id, name }) => ({ value: id, label: name })),
]

/** If the selected section was deleted, shows the first option. */
export const sectionFilter = (sections: ShopSection[], selectedId: string, onChange: (id: string) => void) =>
  select({
    id: 'idselectClassPro',
    label: Lang_txt[txt.sections],
    icon: 'filter',
    value: selectedId,
    options: sectionOptions(sections, allSectionsId),
    onChange,
  })

export const sectionLabel = (name: string): string =>
  name === '' || name === allSectionsId ? Lang_txt[txt.generalSection] : name
