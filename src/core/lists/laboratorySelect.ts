// The laboratory that a practice reads about, with the network and without. It stays chosen until the app ends.
import { Lang_txt, Lang_txt_G } from '../langjs'
import * as txt from '../langjs/txt'
import * as txtG from '../langjs/txtG'
import { reloadScreen } from '../navigation'
import { session } from '../storage/stores'
import { select } from '../ui'
import type { Laboratory } from '../wire/laboratories'
import { afterNextPaint } from './afterNextPaint'

type Named = Pick<Laboratory, 'id' | 'name'>

const choiceOf = ({ id, name }: Named) => `${id}@${name}`

const function_AutoLoding_sessionStorage = (choice: string, after = 200) => {
  session.chosenMenu = choice
  reloadScreen(after)
}

export const switchToLaboratory = (of: Named) => function_AutoLoding_sessionStorage(choiceOf(of), 400)

let offersAll = false

/** A city may have thousands: the one that is shown stands there before the others can be chosen. */
export const offerOtherLaboratories = async () => {
  await afterNextPaint()
  offersAll = true
}

export const laboratorySelect = (id: string, all: Named[], shown?: Named) => {
  const others = offersAll ? all.filter(other => other.id !== shown?.id) : []
  return select({
    id,
    label: Lang_txt[txt.laboratories],
    icon: 'microscope',
    value: shown ? choiceOf(shown) : '',
    placeholder: shown ? undefined : Lang_txt_G[txtG.select],
    options: [...(shown ? [shown] : []), ...others].map(one => ({ value: choiceOf(one), label: one.name })),
    onChange: choice => function_AutoLoding_sessionStorage(choice),
  })
}
