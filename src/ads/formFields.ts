// The fields that the forms for second-hand ads and job ads have in common: description, city, phone and WhatsApp number.
import { html, nothing, type TemplateResult } from 'lit-html'
import { currentCountry } from '../core/account/currentAccount'
import { cleanText } from '../core/formats/filters'
import { toInternationalNumber, toNationalNumber } from '../core/formats/phoneNumbers'
import { capitalize, extractDigits } from '../core/formats/strings'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { currentCountryCities } from '../core/lists/citySelect'
import { persistent } from '../core/storage/stores'
import { card, type FieldOptions, field, notice, select, switchControl } from '../core/ui'
import { type AdInput, everywhere, type OwnAd } from '../core/wire/ads'
import { allCitiesKey } from '../core/wire/choices'

const maxDescriptionLength = 600

/** `onInput` gets the typed text without characters that the servers don't accept. */
export const descriptionField = (
  value: string,
  onInput: (text: string) => void,
  options: Pick<FieldOptions, 'placeholder' | 'error'> = {},
): TemplateResult =>
  field({
    id: 'txt_i8',
    label: Lang_txt[txt.description],
    value,
    multiline: true,
    maxlength: maxDescriptionLength,
    ...options,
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

const texts = {
  fr: {
    noNumber: 'Sans numéro, personne ne peut vous répondre.',
    numberInUse: 'On vous appellera au',
    emptyNumber: 'Saisissez le numéro, ou désactivez-le.',
  },
  ar: {
    noNumber: 'بدون رقم لا يستطيع أحد الرد عليك.',
    numberInUse: 'سيتم الاتصال بك على الرقم',
    emptyNumber: 'أدخل الرقم أو أوقف تفعيله.',
  },
  en: {
    noNumber: 'Without a number nobody can answer you.',
    numberInUse: 'People will call you on',
    emptyNumber: 'Enter the number, or switch it off.',
  },
}

/** Zeros alone count as missing, and so does a dial code, which has up to three digits. Stored numbers may have spaces. */
const isGiven = (number: string) => Number(extractDigits(number)) > 0 && !/^\+\d{1,3}$/.test(number)

interface Contact {
  label: string
  fieldId: string
  /** The id of the moving part of the switch. */
  knobId: string
  isOn: boolean
  number: string
  /** `number` with its dial code. Ads need it for WhatsApp. */
  internationalNumber: string
}

const inBothFormats = (number: string) => ({
  number,
  internationalNumber: isGiven(number) ? toInternationalNumber(number) : '',
})

/** For a new ad, both fields contain the user's own number. */
const newAdContact = () => ({ isOn: false, ...inBothFormats(extractDigits(persistent.phoneNumber)) })
const savedPhone = ({ phone }: OwnAd) => ({ isOn: phone !== '', ...inBothFormats(phone) })
const savedWhatsapp = ({ whatsapp }: OwnAd) => ({
  isOn: whatsapp !== '',
  number: toNationalNumber(whatsapp),
  // Converting the number back could change its format.
  internationalNumber: whatsapp,
})

const contactField = (contact: Contact, showsErrors: boolean) => {
  const { label, fieldId, knobId, isOn, number } = contact
  return html`
    <div class="ad_contact">
      ${switchControl({
        id: `${knobId}_btn`,
        knobId,
        label,
        checked: isOn,
        onChange: isSwitchedOn => {
          contact.isOn = isSwitchedOn
        },
      })}
      ${field({
        id: fieldId,
        label: html`<span class="unseen">${label}</span>`,
        value: number,
        placeholder: currentCountry().example,
        type: 'tel',
        inputmode: 'numeric',
        dir: 'ltr',
        hidden: !isOn,
        error: showsErrors && isOn && !isGiven(number) && localized(texts).emptyNumber,
        onInput: typed => Object.assign(contact, inBothFormats(toNationalNumber(typed))),
      })}
    </div>`
}

/**
 * A switch shows or hides each number in the ad, which always shows the phone number if both are off. `ad` is undefined for a
 * new ad.
 */
export const createContactFields = (ad?: OwnAd) => {
  const phone: Contact = {
    label: Lang_txt[txt.adPhone],
    fieldId: 'txt_i4',
    knobId: 'id_BTNTELE_crcl',
    ...(ad ? savedPhone(ad) : newAdContact()),
  }
  const whatsapp: Contact = {
    label: Lang_txt[txt.adWhatsapp],
    fieldId: 'txt_i5',
    knobId: 'id_BTNWHATSAPP_crcl',
    ...(ad ? savedWhatsapp(ad) : newAdContact()),
  }

  /** The ad needs a contact, so it shows the phone number if both switches are off. */
  const showsPhone = () => phone.isOn || !whatsapp.isOn

  /** The ad doesn't show a number that is ''. */
  const values = () => ({
    phone: showsPhone() && isGiven(phone.number) ? phone.number : '',
    whatsapp: whatsapp.isOn ? whatsapp.internationalNumber : '',
  })

  const switchedOffNotice = () => {
    if (phone.isOn || whatsapp.isOn) return nothing
    const { noNumber, numberInUse } = localized(texts)
    const { phone: sentNumber } = values()
    return sentNumber ? notice(html`${numberInUse} <bdi>${sentNumber}</bdi>`) : notice(noNumber, 'orange')
  }

  return {
    view: (showsErrors: boolean) =>
      card([
        html`<h2>${Lang_txt[txt.adContacts]}</h2>`,
        contactField(phone, showsErrors),
        contactField(whatsapp, showsErrors),
        switchedOffNotice(),
      ]),
    values,
    /** If a colleague has removed the ad's other number, adds the one from the form. */
    addMissingNumber: (ad: AdInput): AdInput => (ad.phone || ad.whatsapp ? ad : { ...ad, ...values() }),
  }
}
