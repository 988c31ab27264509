// Lets a practice select a laboratory, to see its catalogue. The laboratory stays selected on other screens.
import type { TemplateResult } from 'lit-html'
import { Lang_txt, Lang_txt_G } from '../langjs'
import * as txt from '../langjs/txt'
import * as txtG from '../langjs/txtG'
import { pressEffectMs, reloadScreen } from '../navigation'
import { session } from '../storage/stores'
import { select } from '../ui'
import type { Laboratory } from '../wire/laboratories'
import { waitForNextPaint } from './waitForNextPaint'

type LaboratoryName = Pick<Laboratory, 'id' | 'name'>

/** Returns a laboratory as a string, for the options of the list and for `session.selectedCatalogue`. */
const optionValue = ({ id, name }: LaboratoryName) => `${id}@${name}`

/** Selects a laboratory, and reloads the screen with its catalogue. `value` comes from `optionValue`. */
const showCatalogueOf = (value: string, delayMs: number): void => {
  session.selectedCatalogue = value
  reloadScreen(delayMs)
}

/** Selects the laboratory that the user tapped. The button looks pressed for a moment before the screen reloads. */
export const switchToLaboratory = (laboratory: LaboratoryName): void =>
  showCatalogueOf(optionValue(laboratory), pressEffectMs)

/** Whether the list contains all laboratories. At first, it only contains the selected laboratory. */
let areAllLaboratoriesListed = false

/**
 * Makes `laboratorySelect` list all laboratories from the next render on. First waits until the screen is displayed,
 * because a city can have thousands of laboratories.
 */
export const addAllLaboratoriesToSelect = async (): Promise<void> => {
  await waitForNextPaint()
  areAllLaboratoriesListed = true
}

/** How long the list shows the newly selected laboratory before the screen reloads. */
const delayBeforeReloadMs = 200

/** Returns a list of laboratories. When the user selects a laboratory, the screen reloads with its catalogue. */
export const laboratorySelect = (
  id: string,
  laboratories: LaboratoryName[],
  selected?: LaboratoryName,
): TemplateResult => {
  // At first, list only the selected laboratory, so that the screen appears quickly. `addAllLaboratoriesToSelect` adds
  // the others.
  const others = areAllLaboratoriesListed ? laboratories.filter(laboratory => laboratory.id !== selected?.id) : []
  const options = selected ? [selected, ...others] : others
  return select({
    id,
    label: Lang_txt[txt.laboratories],
    icon: 'microscope',
    value: selected ? optionValue(selected) : '',
    placeholder: selected ? undefined : Lang_txt_G[txtG.select],
    options: options.map(laboratory => ({ value: optionValue(laboratory), label: laboratory.name })),
    onChange: value => showCatalogueOf(value, delayBeforeReloadMs),
  })
}

// Exported under the name that the platform's documentation uses.
export { showCatalogueOf as function_AutoLoding_sessionStorage }
