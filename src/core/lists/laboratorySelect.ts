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

/** The format of `session.chosenMenu`. */
const optionValue = ({ id, name }: LaboratoryName) => `${id}@${name}`

const function_AutoLoding_sessionStorage = (value: string, delayMs = 200) => {
  session.chosenMenu = value
  reloadScreen(delayMs)
}

export const switchToLaboratory = (laboratory: LaboratoryName) =>
  function_AutoLoding_sessionStorage(optionValue(laboratory), 400)

let showsAllOptions = false

/** Adds all laboratories to the select after the screen is displayed, because a city can have thousands. */
export const offerOtherLaboratories = async () => {
  await afterNextPaint()
  showsAllOptions = true
}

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
