// The terms that a laboratory gives to individual dentists: privileges, which decide whether a dentist sees the prices, and
// special offers, which are discounts in percent.
import { toServerNumberFormat } from '../core/formats/amounts'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { field, select } from '../core/ui'
import { priceVisibility, privilegeRequests, specialOfferRequests } from '../core/wire/laboratoryMenus'
import { priceVisibilityOptions } from './labels'
import { defineTermsScreens } from './termsScreens'

export const dentistPrivilegeScreens = defineTermsScreens({
  screens: {
    list: 'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-List',
    add: 'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-Add',
  },
  requests: privilegeRequests,
  title: () => Lang_txt[txt.privileges],
  saveButtonLabel: () => Lang_txt[txt.editPrivilege],
  valueControl: ({ id, value }) =>
    select({
      id,
      label: Lang_txt[txt.privileges],
      value: value || priceVisibility.hidden,
      options: priceVisibilityOptions(),
    }),
})

const percentageLimit = 99

const errorTexts = {
  fr: {
    tooMuch: `Doit être inférieure à ${percentageLimit}\u00a0%.`,
    negative: 'Saisissez un nombre sans signe moins.',
    noNumber: 'Saisissez un nombre, comme 7,5.',
  },
  ar: {
    tooMuch: `يجب أن تقل عن ${percentageLimit}%.`,
    negative: 'أدخلها بدون علامة ناقص.',
    noNumber: 'أدخل رقما فقط، مثل 7.5',
  },
  en: {
    tooMuch: `Must be below ${percentageLimit}%.`,
    negative: 'Enter it without a minus sign.',
    noNumber: 'Enter just a number, like 7.5.',
  },
}
const isNumber = (text: string) => !Number.isNaN(Number(text))

export const specialOfferScreens = defineTermsScreens({
  screens: {
    list: 'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-List',
    add: 'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-Add',
  },
  requests: specialOfferRequests,
  title: () => Lang_txt[txt.specialOffers],
  saveButtonLabel: () => Lang_txt[txt.editPercentage],
  valueControl: ({ id, value, error }) =>
    field({
      id,
      label: `${Lang_txt[txt.discountPercentage]} :`,
      value: isNumber(value) ? value : '',
      inputmode: 'decimal',
      error,
    }),
  parseValue: toServerNumberFormat,
  findError: value => {
    const { tooMuch, negative, noNumber } = localized(errorTexts)
    if (!isNumber(value)) return noNumber
    if (Number(value) < 0) return negative
    return Number(value) < percentageLimit ? undefined : tooMuch
  },
})
