// The fields that the forms for second-hand ads and job ads share: the city, and the phone and WhatsApp numbers.
import { html } from 'lit-html'
import { currentCountry } from '../core/account/currentAccount'
import { toInternationalNumber, toNationalNumber } from '../core/formats/phoneNumbers'
import { capitalize, extractDigits } from '../core/formats/strings'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { currentCountryCities } from '../core/lists/citySelect'
import { persistent } from '../core/storage/stores'
import { card, field, select, switchControl } from '../core/ui'
import { everywhere, type OwnAd } from '../core/wire/ads'
import { allCitiesKey } from '../core/wire/choices'

const userCity = () => ({
  key: persistent.city === allCitiesKey ? everywhere : persistent.city,
  label: persistent.cityName,
})

/** `firstCity` may itself be "all cities". */
const selectableCities = (firstCity: OwnAd['city']) => {
  const allCities = { key: everywhere, label: capitalize(Lang_txt[txt.allCities]) }
  const otherCities = currentCountryCities().filter(({ key }) => key !== firstCity.key)
  return firstCity.key === everywhere ? [allCities, ...otherCities] : [firstCity, allCities, ...otherCities]
}

/** `savedNumber` is undefined for a new ad. `knobId` is the id of the moving part of the switch. */
const createContact = (label: string, fieldId: string, knobId: string, savedNumber?: string) => ({
  label,
  fieldId,
  knobId,
  isOn: Boolean(savedNumber),
  number: savedNumber ?? extractDigits(persistent.phoneNumber),
})
type Contact = ReturnType<typeof createContact>

/** A switch shows or hides the number in the ad. */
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
const numberOrEmpty = ({ number }: Contact) => (Number(extractDigits(number)) ? number : '')

/** `ad` is undefined for a new ad, which begins with the user's own city and number. */
export const createCityAndContactFields = (ad?: OwnAd) => {
  // This city stays at the top of the list.
  const initialCity = ad?.city ?? userCity()
  let city = initialCity.key
  const phone = createContact(Lang_txt[txt.adPhone], 'txt_i4', 'id_BTNTELE_crcl', ad?.phone)
  const whatsapp = createContact(Lang_txt[txt.adWhatsapp], 'txt_i5', 'id_BTNWHATSAPP_crcl', ad?.whatsapp)

  /** Doesn't convert a saved number again, because a foreign one may lack its "+". */
  const whatsappNumber = () =>
    whatsapp.number === ad?.whatsapp ? whatsapp.number : toInternationalNumber(numberOrEmpty(whatsapp))

  return {
    citySelect: () =>
      select({
        id: 'idselectVille',
        label: Lang_txt[txt.adCity],
        icon: 'pin',
        value: city,
        options: selectableCities(initialCity).map(({ key, label }) => ({ value: key, label })),
        onChange: key => {
          city = key
        },
      }),
    contactsCard: () => card([html`<h2>${Lang_txt[txt.adContacts]}</h2>`, contactField(phone), contactField(whatsapp)]),
    cityAndContacts: () => ({
      city,
      // An ad needs a contact, so it contains the phone number if both switches are off.
      phone: phone.isOn || !whatsapp.isOn ? numberOrEmpty(phone) : '',
      whatsapp: whatsapp.isOn ? whatsappNumber() : '',
    }),
  }
}
