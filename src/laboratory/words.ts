// Words and pictures that several of the laboratory's screens show.
import { Divor_lang } from '../core/constants'
import { Lang_txt } from '../core/langjs'
import { persistent } from '../core/stores'
import { art, dot } from '../core/ui'

/** How dentists see prices. */
export const priceModes = (): Record<string, string> => ({ 0: Lang_txt[435], 1: Lang_txt[436], 2: Lang_txt[437] })

const visibility: Record<string, [shown: string, hidden: string]> = {
  fr: ['Affiché', 'Masqué'],
  ar: ['معروض', 'مخفي'],
  en: ['Shown', 'Hidden'],
}

/** Tells whether dentists see something, to whom may not change it here. */
export const displayMark = (shown: boolean) => {
  const [yes, no] = visibility[persistent.LSL_CG_lang] ?? visibility[Divor_lang] ?? ['', '']
  return dot(shown, shown ? yes : no)
}

const pictured = [
  'CERAMO-CERAMIQUE',
  'CERAMO-METALIQUE',
  'GOUTTIERE',
  'ODF',
  'PROVISOIRE',
  'REPARATION',
  'RESINE',
  'STELLITE',
  'TCS',
]

/** The picture of a class of products; one that the app doesn't know yet gets a plain mark. */
export const classPicture = (name: string) => (pictured.includes(name) ? (`photo/class/${name}.png` as const) : 'tooth')

export const classArt = (name: string) => art(classPicture(name), 48)
