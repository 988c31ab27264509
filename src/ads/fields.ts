// The form fields that all ads have: the description, the contact numbers and the city.
import { html, nothing } from 'lit-html'
import { currentCountry } from '../core/account'
import { capitalize } from '../core/formats/capitalize'
import { extractDigits } from '../core/formats/digits'
import { filter_txt1 } from '../core/formats/filters'
import { toInternationalNumber, toNationalNumber, tooShortHint } from '../core/formats/phoneNumbers'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { currentCountryCities } from '../core/lists/citySelect'
import { persistent } from '../core/storage/stores'
import { card, type FieldOptions, field, notice, select, toggleSwitch } from '../core/ui'
import { everywhere, type OwnAd } from '../core/wire/ads'

/** True unless the number is empty or zero. Stored numbers may have spaces between the digits. */
const isGiven = (number: string) => Number(extractDigits(number)) > 0

export const descriptionField = (
  value: string,
  onInput: (text: string) => void,
  more: Pick<FieldOptions, 'placeholder' | 'error'> = {},
) =>
  field({
    id: 'txt_i8',
    label: Lang_txt[txt.description],
    value,
    multiline: true,
    maxlength: 600,
    ...more,
    onInput: () => onInput(filter_txt1('txt_i8').slice(0, 600)),
  })

const reach = {
  fr: {
    nobody: 'Sans numéro, personne ne peut vous répondre.',
    called: 'On vous appellera au',
    empty: 'Saisissez le numéro, ou désactivez-le.',
  },
  ar: {
    nobody: 'بدون رقم لا يستطيع أحد الرد عليك.',
    called: 'سيتم الاتصال بك على الرقم',
    empty: 'أدخل الرقم أو أوقف تفعيله.',
  },
  en: {
    nobody: 'Without a number nobody can answer you.',
    called: 'People will call you on',
    empty: 'Enter the number, or switch it off.',
  },
}

export const createContactFields = () => {
  const { example } = currentCountry()
  const verified = extractDigits(persistent.phoneNumber)
  const phone = { on: false, number: verified }
  const whatsapp = { on: false, number: verified }
  /** The WhatsApp number as it was loaded, until the user edits it. */
  let loaded: string | undefined

  const line = (
    of: typeof phone,
    ids: { input: string; knob: string },
    label: string,
    tried: boolean,
    onInput = () => {},
  ) => html`
    <div class="ad_contact">
      ${toggleSwitch({
        id: `${ids.knob}_btn`,
        knobId: ids.knob,
        label,
        checked: of.on,
        onChange: on => {
          of.on = on
        },
      })}
      ${field({
        id: ids.input,
        label: html`<span class="unseen">${label}</span>`,
        value: of.number,
        placeholder: example,
        type: 'tel',
        inputmode: 'numeric',
        dir: 'ltr',
        hidden: !of.on,
        hint: tooShortHint(of.number),
        error: tried && of.on && !isGiven(of.number) && localized(reach).empty,
        onInput: value => {
          of.number = toNationalNumber(value)
          onInput()
        },
      })}
    </div>`

  /** If both numbers are switched off, the phone number is still sent, because an ad needs a contact. */
  const values = () => ({
    phone: (phone.on || !whatsapp.on) && isGiven(phone.number) ? phone.number : '',
    whatsapp: whatsapp.on ? (loaded ?? (isGiven(whatsapp.number) ? toInternationalNumber(whatsapp.number) : '')) : '',
  })

  /** If both numbers are switched off, says which one people will call anyway, or that there is none. */
  const unseen = () => {
    if (phone.on || whatsapp.on) return nothing
    const { nobody, called } = localized(reach)
    const sent = values()
    return sent.phone ? notice(html`${called} <bdi>${sent.phone}</bdi>`) : notice(nobody, 'orange')
  }

  return {
    fill: (ad: Pick<OwnAd, 'phone' | 'whatsapp'>) => {
      Object.assign(phone, { on: ad.phone !== '', number: ad.phone })
      Object.assign(whatsapp, { on: ad.whatsapp !== '', number: toNationalNumber(ad.whatsapp) })
      loaded = ad.whatsapp
    },
    view: (tried: boolean) =>
      card([
        html`<h2>${Lang_txt[txt.adContacts]}</h2>`,
        line(phone, { input: 'txt_i4', knob: 'id_BTNTELE_crcl' }, Lang_txt[txt.adPhone], tried),
        line(whatsapp, { input: 'txt_i5', knob: 'id_BTNWHATSAPP_crcl' }, Lang_txt[txt.adWhatsapp], tried, () => {
          loaded = undefined
        }),
        unseen(),
      ]),
    values,
  }
}

export const createCityField = () => {
  let first = { key: persistent.city, label: persistent.cityName }
  let city = first.key
  const cities = () => {
    const others = currentCountryCities().filter(({ key }) => key !== first.key)
    const all = { key: everywhere, label: capitalize(Lang_txt[txt.allCities]) }
    return [...(first.key === everywhere ? [] : [first]), all, ...others]
  }
  return {
    fill: (ad: Pick<OwnAd, 'city'>) => {
      first = ad.city
      city = first.key
    },
    view: () =>
      select({
        id: 'idselectVille',
        label: Lang_txt[txt.adCity],
        icon: 'pin',
        value: city,
        options: cities().map(({ key, label }) => ({ value: key, label })),
        onChange: key => {
          city = key
        },
      }),
    value: () => city,
  }
}
