// What things for sale and their sections may be called. Blanks at its ends are no part of a name.
import { filter_txt1 } from '../core/formats/filters'
import { localized } from '../core/langjs'
import { field } from '../core/ui'

const tooShort = {
  fr: 'Nécessaire\u00a0: quatre caractères au moins.',
  ar: 'مطلوب: أربعة أحرف على الأقل.',
  en: 'Needed: four characters at least.',
}

/** Enough to try: nobody knows yet when it is fully typed. */
export const isBegun = (title: string) => title.trim().length >= 3

/** What is wrong with it, in words. */
export const titleError = (title: string) => (title.trim().length > 3 ? '' : localized(tooShort))

const longest = 65

/** Where a thing for sale gets its title. */
export const titleField = (label: string, value: string, tried: boolean, onInput: (title: string) => void) =>
  field({
    id: 'txt_i3',
    label,
    value,
    maxlength: longest,
    error: tried && titleError(value),
    onInput: () => onInput(filter_txt1('txt_i3').slice(0, longest)),
  })
