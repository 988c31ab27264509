// The list from which a practice selects a laboratory, to see its catalogue with or without a network. The laboratory
// stays selected while the user visits other screens.
import type { TemplateResult } from 'lit-html'
import { Lang_txt, Lang_txt_G } from '../langjs'
import * as txt from '../langjs/txt'
import * as txtG from '../langjs/txtG'
import { pressEffectMs, reloadScreen } from '../navigation'
import { session } from '../storage/stores'
import { select } from '../ui'
import type { Laboratory } from '../wire/laboratories'
import { afterNextPaint } from './afterNextPaint'

type LaboratoryName = Pick<Laboratory, 'id' | 'name'>

/** Returns a laboratory in the format of `session.selectedCatalogue`, which the options of the list use too. */
const optionValue = ({ id, name }: LaboratoryName) => `${id}@${name}`

/**
 * Selects a laboratory, and reloads the screen with its catalogue. `value` is the laboratory in the format of
 * `optionValue`.
 */
const showCatalogueOf = (value: string, delayMs: number): void => {
  session.selectedCatalogue = value
  reloadScreen(delayMs)
}

/**
 * Selects a laboratory that the user has tapped. The screen reloads once the button has looked pressed for a moment.
 */
export const switchToLaboratory = (laboratory: LaboratoryName): void =>
  showCatalogueOf(optionValue(laboratory), pressEffectMs)

/** False until the screen is displayed. Until then, the list only contains the selected laboratory. */
let listsAllLaboratories = false

/**
 * Lets `laboratorySelect` list all laboratories from the next render on. Waits until the screen is displayed, because a
 * city can have thousands of them.
 */
export const addAllLaboratoriesToSelect = async (): Promise<void> => {
  await afterNextPaint()
  listsAllLaboratories = true
}

/** How long the list shows the newly selected laboratory before the screen reloads. */
const delayBeforeReloadMs = 200

/**
 * Returns a list from which the user selects a laboratory, to see its catalogue. At first, the list only contains the
 * selected laboratory, so that the screen appears quickly. `addAllLaboratoriesToSelect` then sets
 * `listsAllLaboratories`.
 */
export const laboratorySelect = (
  id: string,
  laboratories: LaboratoryName[],
  selected?: LaboratoryName,
): TemplateResult => {
  const others = listsAllLaboratories ? laboratories.filter(laboratory => laboratory.id !== selected?.id) : []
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

// The platform's documents call these functions by the names after `as`.
export { showCatalogueOf as function_AutoLoding_sessionStorage }
