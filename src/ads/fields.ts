// The form fields that all ads have: the description, the contact numbers and the city.
import { html, nothing, type TemplateResult } from 'lit-html'
import { currentCountry } from '../core/account'
import { capitalize } from '../core/formats/capitalize'
import { extractDigits } from '../core/formats/digits'
import { readCleanText } from '../core/formats/filters'
import { toInternationalNumber, toNationalNumber, tooShortHint } from '../core/formats/phoneNumbers'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { currentCountryCities } from '../core/lists/citySelect'
import { persistent } from '../core/storage/stores'
import { card, type FieldOptions, field, notice, select, switchControl } from '../core/ui'
import { type AdInput, everywhere, type OwnAd } from '../core/wire/ads'

/** A number that only has zeros counts as missing. Stored numbers may have spaces between the digits. */
const isGiven = (number: string) => Number(extractDigits(number)) > 0

const descriptionId = 'txt_i8'
const maxDescriptionLength = 600

/** `onInput` gets the typed text without characters that the servers don't accept. */
export const descriptionField = (
  value: string,
  onInput: (text: string) => void,
  options: Pick<FieldOptions, 'placeholder' | 'error'> = {},
): TemplateResult =>
  field({
    id: descriptionId,
    label: Lang_txt[txt.description],
    value,
    multiline: true,
    maxlength: maxDescriptionLength,
    ...options,
    // The field's `maxlength` doesn't shorten a saved description that is too long.
    onInput: () => onInput(readCleanText(descriptionId).slice(0, maxDescriptionLength)),
  })

// ---- Contact numbers ----
//
// Each number has a switch that shows or hides it in the ad. If both are switched off, the ad still shows the phone number,
// because it needs a contact.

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

interface Contact {
  isOn: boolean
  number: string
  /** The WhatsApp number of an edited ad. It's saved as it was received, unless the user edits it. */
  unchangedNumber?: string
}

interface ContactFieldOptions {
  label: string
  fieldId: string
  /** The id of the moving part of the switch. */
  knobId: string
  showsErrors: boolean
}

const contactField = (contact: Contact, { label, fieldId, knobId, showsErrors }: ContactFieldOptions) => html`
  <div class="ad_contact">
    ${switchControl({
      id: `${knobId}_btn`,
      knobId,
      label,
      checked: contact.isOn,
      onChange: isOn => {
        contact.isOn = isOn
      },
    })}
    ${field({
      id: fieldId,
      label: html`<span class="unseen">${label}</span>`,
      value: contact.number,
      placeholder: currentCountry().example,
      type: 'tel',
      inputmode: 'numeric',
      dir: 'ltr',
      hidden: !contact.isOn,
      hint: tooShortHint(contact.number),
      error: showsErrors && contact.isOn && !isGiven(contact.number) && localized(texts).emptyNumber,
      onInput: typed => {
        contact.number = toNationalNumber(typed)
        contact.unchangedNumber = undefined
      },
    })}
  </div>`

export const createContactFields = () => {
  const verifiedNumber = extractDigits(persistent.phoneNumber)
  const phone: Contact = { isOn: false, number: verifiedNumber }
  const whatsapp: Contact = { isOn: false, number: verifiedNumber }

  const whatsappToSave = () => {
    if (whatsapp.unchangedNumber !== undefined) return whatsapp.unchangedNumber
    return isGiven(whatsapp.number) ? toInternationalNumber(whatsapp.number) : ''
  }

  const areBothOff = () => !phone.isOn && !whatsapp.isOn

  /** The ad doesn't display a number that is ''. */
  const values = () => ({
    phone: (phone.isOn || areBothOff()) && isGiven(phone.number) ? phone.number : '',
    whatsapp: whatsapp.isOn ? whatsappToSave() : '',
  })

  const switchedOffNotice = () => {
    if (!areBothOff()) return nothing
    const { noNumber, numberInUse } = localized(texts)
    const { phone: sentNumber } = values()
    return sentNumber ? notice(html`${numberInUse} <bdi>${sentNumber}</bdi>`) : notice(noNumber, 'orange')
  }

  return {
    fill: (ad: Pick<OwnAd, 'phone' | 'whatsapp'>) => {
      Object.assign(phone, { isOn: ad.phone !== '', number: ad.phone })
      Object.assign(whatsapp, {
        isOn: ad.whatsapp !== '',
        number: toNationalNumber(ad.whatsapp),
        unchangedNumber: ad.whatsapp,
      })
    },
    view: (showsErrors: boolean) =>
      card([
        html`<h2>${Lang_txt[txt.adContacts]}</h2>`,
        contactField(phone, {
          label: Lang_txt[txt.adPhone],
          fieldId: 'txt_i4',
          knobId: 'id_BTNTELE_crcl',
          showsErrors,
        }),
        contactField(whatsapp, {
          label: Lang_txt[txt.adWhatsapp],
          fieldId: 'txt_i5',
          knobId: 'id_BTNWHATSAPP_crcl',
          showsErrors,
        }),
        switchedOffNotice(),
      ]),
    values,
    /** If the user has removed one number and a colleague the other, the ad gets the number in the user's form. */
    ensureNumber: (ad: AdInput) => (ad.phone || ad.whatsapp ? ad : { ...ad, ...values() }),
  }
}

// ---- City ----

/** `firstCity` may itself be "all cities". */
const selectableCities = (firstCity: OwnAd['city']) => {
  const allCities = { key: everywhere, label: capitalize(Lang_txt[txt.allCities]) }
  const otherCities = currentCountryCities().filter(({ key }) => key !== firstCity.key)
  return firstCity.key === everywhere ? [allCities, ...otherCities] : [firstCity, allCities, ...otherCities]
}

export const createCityField = () => {
  // The ad's city or, for a new ad, the user's city. It stays at the top of the list.
  let initialCity = { key: persistent.city, label: persistent.cityName }
  let selectedKey = initialCity.key

  return {
    fill: (ad: Pick<OwnAd, 'city'>) => {
      initialCity = ad.city
      selectedKey = initialCity.key
    },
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
