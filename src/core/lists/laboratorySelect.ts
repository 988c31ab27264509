// Lets a practice select a laboratory, to see its catalogue. The laboratory stays selected on other screens.
import type { TemplateResult } from 'lit-html'
import { Lang_txt, Lang_txt_G } from '../langjs'
import * as txt from '../langjs/txt'
import * as txtG from '../langjs/txtG'
import { pressEffectMs, reloadScreen } from '../navigation'
import { session } from '../storage/stores'
import { select } from '../ui'
import type { Laboratory } from '../wire/laboratories'

type LaboratoryName = Pick<Laboratory, 'id' | 'name'>

/** `session.selectedCatalogue` also contains this string. */
const optionValue = ({ id, name }: LaboratoryName) => `${id}@${name}`

export const selectedLaboratory = (): LaboratoryName | undefined => {
  // The name may contain "@", too.
  const [id = '', ...nameParts] = session.selectedCatalogue.split('@')
  return id ? { id, name: nameParts.join('@') } : undefined
}

/** `value` comes from `optionValue`. */
const selectCatalogueAndReload = (value: string, delayMs: number): void => {
  session.selectedCatalogue = value
  reloadScreen(delayMs)
}

export const switchToLaboratory = (laboratory: LaboratoryName): void =>
  selectCatalogueAndReload(optionValue(laboratory), pressEffectMs)

export const laboratorySelect = (
  id: string,
  laboratories: LaboratoryName[],
  selected?: LaboratoryName,
): TemplateResult => {
  const others = laboratories.filter(laboratory => laboratory.id !== selected?.id)
  const options = selected ? [selected, ...others] : others
  return select({
    id,
    label: Lang_txt[txt.laboratories],
    icon: 'microscope',
    value: selected ? optionValue(selected) : '',
    placeholder: selected ? undefined : Lang_txt_G[txtG.select],
    options: options.map(laboratory => ({ value: optionValue(laboratory), label: laboratory.name })),
    // Before the screen reloads, the list shows the selected laboratory for a moment.
    onChange: value => selectCatalogueAndReload(value, 200),
  })
}

// Exported under the name that the platform's documentation uses.
export { selectCatalogueAndReload as function_AutoLoding_sessionStorage }
