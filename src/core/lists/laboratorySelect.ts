// The laboratory whose catalogue a practice reads, with or without a network. It stays selected until the app ends.
import { Lang_txt, Lang_txt_G } from '../langjs'
import * as txt from '../langjs/txt'
import * as txtG from '../langjs/txtG'
import { reloadScreen } from '../navigation'
import { session } from '../storage/stores'
import { select } from '../ui'
import type { Laboratory } from '../wire/laboratories'
import { afterNextPaint } from './afterNextPaint'

type LaboratoryName = Pick<Laboratory, 'id' | 'name'>

/** The format of `session.selectedCatalogue`. */
const optionValue = ({ id, name }: LaboratoryName) => `${id}@${name}`

/** Selects the laboratory with this option value, and reloads the screen with its catalogue. */
const function_AutoLoding_sessionStorage = (value: string, delayMs = 200) => {
  session.selectedCatalogue = value
  reloadScreen(delayMs)
}

export const switchToLaboratory = (laboratory: LaboratoryName) =>
  function_AutoLoding_sessionStorage(optionValue(laboratory), 400)

/** False until the screen is displayed. Until then, the list only contains the selected laboratory. */
let showsAllOptions = false

/**
 * Lets `laboratorySelect` list all laboratories from the next render on. Waits until the screen is displayed, because a
 * city can have thousands of them.
 */
export const offerOtherLaboratories = async () => {
  await afterNextPaint()
  showsAllOptions = true
}

/** A list to select the laboratory whose catalogue is displayed. The selected one comes first. */
export const laboratorySelect = (id: string, laboratories: LaboratoryName[], selected?: LaboratoryName) => {
  const others = showsAllOptions ? laboratories.filter(laboratory => laboratory.id !== selected?.id) : []
  const options = selected ? [selected, ...others] : others
  return select({
    id,
    label: Lang_txt[txt.laboratories],
    icon: 'microscope',
    value: selected ? optionValue(selected) : '',
    placeholder: selected ? undefined : Lang_txt_G[txtG.select],
    options: options.map(laboratory => ({ value: optionValue(laboratory), label: laboratory.name })),
    onChange: value => function_AutoLoding_sessionStorage(value),
  })
}
