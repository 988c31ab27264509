// The fields that the forms for second-hand ads and job ads have in common: description, city, phone and WhatsApp number.
import { html, type TemplateResult } from 'lit-html'
import { currentCountry } from '../core/account/currentAccount'
import { cleanText } from '../core/formats/filters'
import { toInternationalNumber, toNationalNumber } from '../core/formats/phoneNumbers'
import { capitalize, extractDigits } from '../core/formats/strings'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { currentCountryCities } from '../core/lists/citySelect'
import { persistent } from '../core/storage/stores'
import { card, field, select, switchControl } from '../core/ui'
import { everywhere, type OwnAd } from '../core/wire/ads'
import { allCitiesKey } from '../core/wire/choices'

const maxDescriptionLength = 600

/** `onInput` gets the typed text without characters that the servers don't accept. */
export const descriptionField = (
  value: string,
  onInput: (text: string) => void,
  placeholder?: string,
): TemplateResult =>
  field({
    id: 'txt_i8',
    label: Lang_txt[txt.description],
    value,
    multiline: true,
    maxlength: maxDescriptionLength,
    placeholder,
    // The field's `maxlength` doesn't shorten a saved description that is too long.
    onInput: typed => onInput(cleanText(typed).slice(0, maxDescriptionLength)),
  })

/** `firstCity` may itself be "all cities". */
const selectableCities = (firstCity: OwnAd['city']) => {
  const allCities = { key: everywhere, label: capitalize(Lang_txt[txt.allCities]) }
  const otherCities = currentCountryCities().filter(({ key }) => key !== firstCity.key)
  return firstCity.key === everywhere ? [allCities, ...otherCities] : [firstCity, allCities, ...otherCities]
}

const userCity = () => ({
  key: persistent.city === allCitiesKey ? everywhere : persistent.city,
  label: persistent.cityName,
})

/** `ad` is undefined for a new ad. */
export const createCityField = (ad?: OwnAd) => {
  // This city stays at the top of the list.
  const initialCity = ad?.city ?? userCity()
  let selectedKey = initialCity.key

  return {
    view: () =>
      select({
        id: 'idselectVille',
        label: Lang_txt[txt.adCity],
        icon: 'pin',
        value: selectedKey,
        options: selectableCities(initialCity).map(({ key, label }) => ({ value: key, label })),
        onChange: key => {
          selectedKey = key
        },
      }),
    value: () => selectedKey,
  }
}

// ---- The phone and WhatsApp numbers ----

interface Contact {
  label: string
  fieldId: string
  /** The id of the moving part of the switch. */
  knobId: string
  isOn: boolean
  number: string
}

const contactField = (contact: Contact) => html`
  <div class="ad_contact">
    ${switchControl({
      id: `${contact.knobId}_btn`,
      knobId: contact.knobId,
      label: contact.label,
      checked: contact.isOn,
      onChange: isOn => {
        contact.isOn = isOn
      },
    })}
    ${field({
      id: contact.fieldId,
      label: html`<span class="unseen">${contact.label}</span>`,
      value: contact.number,
      placeholder: currentCountry().example,
      type: 'tel',
      inputmode: 'numeric',
      dir: 'ltr',
      hidden: !contact.isOn,
      onInput: typed => {
        contact.number = toNationalNumber(typed)
      },
    })}
  </div>`

/** Zeros alone don't count as a number. */
const numberOrEmpty = (number: string) => (Number(extractDigits(number)) ? number : '')

/** A switch shows or hides each number in the ad. `ad` is undefined for a new ad, which begins with the user's own number. */
export const createContactFields = (ad?: OwnAd) => {
  const createContact = (savedNumber?: string) => ({
    isOn: Boolean(savedNumber),
    number: savedNumber ?? extractDigits(persistent.phoneNumber),
  })
  const phone: Contact = {
    label: Lang_txt[txt.adPhone],
    fieldId: 'txt_i4',
    knobId: 'id_BTNTELE_crcl',
    ...createContact(ad?.phone),
  }
  const whatsapp: Contact = {
    label: Lang_txt[txt.adWhatsapp],
    fieldId: 'txt_i5',
    knobId: 'id_BTNWHATSAPP_crcl',
    ...createContact(ad?.whatsapp),
  }

  const whatsappNumber = () => {
    const isUnchanged = whatsapp.number === ad?.whatsapp
    return isUnchanged ? whatsapp.number : toInternationalNumber(numberOrEmpty(whatsapp.number))
  }

  return {
    view: () => card([html`<h2>${Lang_txt[txt.adContacts]}</h2>`, contactField(phone), contactField(whatsapp)]),
    values: () => ({
      // An ad needs a contact, so it contains the phone number if both switches are off.
      phone: phone.isOn || !whatsapp.isOn ? numberOrEmpty(phone.number) : '',
      whatsapp: whatsapp.isOn ? whatsappNumber() : '',
    }),
  }
}
