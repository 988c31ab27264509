// The seven sections of a practice's public profile, with their fields.
import { html, nothing } from 'lit-html'
import { replaceQuotes, replaceQuotesAndAt, validateEmail } from '../../core/formats/filters'
import { daysFromMonday, hoursWarning } from '../../core/formats/openingHours'
import { removeOwnDialCode } from '../../core/formats/phoneNumbers'
import { Lang_txt, Lang_txt_G, localized, weekdayName } from '../../core/langjs'
import { languageName } from '../../core/langjs/languageName'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { redrawScreen } from '../../core/screen'
import { card, checkbox, field, type IconName, liveText, select, type Tone } from '../../core/ui'
import type { FieldOptions } from '../../core/ui/field'
import {
  type HoursOrClosed,
  type OpeningHours,
  type PracticeProfile,
  practiceLanguageCodes,
  type practiceProfileRequests,
} from '../../core/wire/practiceProfile'
import { optionsWithStored } from './appointmentsSection'

const labels = {
  fr: { yearHint: 'L’année de vos débuts', mailError: 'Vérifiez cette adresse e-mail.' },
  ar: { yearHint: 'السنة التي بدأت فيها', mailError: 'تحقق من عنوان البريد الإلكتروني.' },
  en: { yearHint: 'The year you started', mailError: 'Check this e-mail address.' },
}

// ---- Fields ----

type TextName = {
  [Name in keyof PracticeProfile]: PracticeProfile[Name] extends string ? Name : never
}[keyof PracticeProfile]

const phoneField = { inputmode: 'tel', maxlength: 20 } as const
const longTextField = { multiline: true, maxlength: 600 } as const

const normalizerFor = (inputmode: FieldOptions['inputmode']) => {
  if (inputmode === 'tel') return removeOwnDialCode
  // Keyboards add a space after an autocompleted web or e-mail address, so remove it.
  if (inputmode) return (typed: string) => replaceQuotes(typed).trim()
  return replaceQuotes
}

const textField = (profile: PracticeProfile, name: TextName, { maxlength = 50, ...options }: FieldOptions) => {
  const normalize = normalizerFor(options.inputmode)
  return field({
    ...options,
    value: profile[name],
    maxlength,
    onInput: typed => {
      profile[name] = normalize(typed).slice(0, maxlength)
      redrawScreen()
    },
  })
}

/** The lists with a field for each item. Treatments are called "care" in the profile. */
type ListName = 'care' | 'diplomas'

const itemFieldId = (listName: ListName, index: number) =>
  `val_imput_${listName === 'care' ? 'Soinsactions' : 'Diplomeformation'}_${index}`

/** The labels are only for screen readers. "@" is replaced in the typed text, because it separates the stored items. */
const itemFields = (
  profile: PracticeProfile,
  listName: ListName,
  { label, maxlength }: { label: string; maxlength: number },
) => html`
  <div class="item_boxes unnamed_fields ${listName}">
    ${profile[listName].map((value, index) =>
      field({
        id: itemFieldId(listName, index),
        label: `${label} ${index + 1}`,
        value,
        maxlength,
        onInput: typed => {
          // A stored text may be longer than `maxlength`, which only limits typing. It is shortened when the user edits it.
          profile[listName][index] = replaceQuotesAndAt(typed).slice(0, maxlength)
          redrawScreen()
        },
      }),
    )}
  </div>`

const yearOptions = (storedYear: string) => {
  const firstYear = 1980
  const currentYear = new Date().getFullYear()
  const years = Array.from({ length: currentYear - firstYear + 1 }, (_, index) => String(firstYear + index))
  return optionsWithStored(storedYear, years, year => year || '—')
}

/** Maps the platform's own codes for some languages to the standard codes. */
const standardLanguageCodes: Record<string, string> = { sp: 'es', amz: 'ber' }

const languageCheckbox = (profile: PracticeProfile, code: (typeof practiceLanguageCodes)[number]) =>
  checkbox({
    id: `val_imput_${code}`,
    label: html`<span lang=${standardLanguageCodes[code] ?? code}>${languageName(code)}</span>`,
    checked: profile.languages.includes(code),
    onChange: isChecked => {
      const otherLanguages = profile.languages.filter(other => other !== code)
      profile.languages = isChecked ? [...profile.languages, code] : otherLanguages
      redrawScreen()
    },
  })

// ---- Opening hours ----

const hoursLabels = {
  fr: { morning: 'Matin', afternoon: 'Après-midi', from: 'De', to: 'À' },
  ar: { morning: 'الصباح', afternoon: 'بعد الزوال', from: 'من', to: 'إلى' },
  en: { morning: 'Morning', afternoon: 'Afternoon', from: 'From', to: 'To' },
}

const selectableTimes = {
  morning: { from: ['8:00', '9:00', '10:00', '11:00'], to: ['12:00', '13:00', '14:00'] },
  afternoon: { from: ['14:00', '15:00', '16:00'], to: ['17:00', '18:00', '19:00', '20:00'] },
}

const defaultHours = { morning: { from: '9:00', to: '12:00' }, afternoon: { from: '14:00', to: '18:00' } }

/** Days without stored hours get the default hours. */
export const fullWeek = (hours: OpeningHours) => Array.from({ length: 7 }, (_, day) => hours[day] ?? defaultHours)

/** The hours that half-days had before the user marked them as closed, by the id of the half-day. */
const previousHours = new Map<string, HoursOrClosed>()

const halfDayView = (week: OpeningHours, day: number, period: 'morning' | 'afternoon') => {
  const id = `val_imput_Heuresouverture_${day}_${period === 'morning' ? 's' : 'm'}`
  const hours = week[day]?.[period]

  const setHours = (newHours: HoursOrClosed) => {
    week[day] = { ...week[day], [period]: newHours }
    redrawScreen()
  }

  const closedCheckbox = checkbox({
    id: `${id}_off`,
    label: Lang_txt[txt.closed],
    checked: !hours,
    onChange: isClosed => {
      if (isClosed) previousHours.set(id, hours)
      setHours(isClosed ? undefined : (previousHours.get(id) ?? defaultHours[period]))
    },
  })

  const openingTimes = (openHours: NonNullable<HoursOrClosed>) => {
    const timeSelect = (edge: 'from' | 'to', idSuffix: string) =>
      select({
        id: `${id}_${idSuffix}`,
        label: localized(hoursLabels)[edge],
        value: openHours[edge],
        options: optionsWithStored(openHours[edge], selectableTimes[period][edge]),
        onChange: time => setHours({ ...openHours, [edge]: time }),
      })
    const warning = hoursWarning(openHours)
    // The ids end with the Arabic words for "from" and "to".
    return html`<div class="half_day_times unnamed_fields" id=${id}>${timeSelect('from', 'min')} ${timeSelect('to', 'ila')}</div>
          ${warning && html`<p class="field_error">${liveText(warning)}</p>`}`
  }

  return html`
    <div class="half_day" role="group" aria-label=${localized(hoursLabels)[period]}>
      <strong>${localized(hoursLabels)[period]}</strong>
      ${closedCheckbox}
      ${hours ? openingTimes(hours) : nothing}
    </div>`
}

/** Writes what the user selects into `week`. */
const openingHoursForm = (week: OpeningHours) =>
  daysFromMonday.map(day =>
    card([html`<h2>${weekdayName(day)}</h2>`, halfDayView(week, day, 'morning'), halfDayView(week, day, 'afternoon')]),
  )

// ---- The sections ----

export type SectionName = keyof typeof practiceProfileRequests

interface Section {
  title: () => string
  icon: IconName
  tone: Tone
  /** With `showsErrors`, marks invalid fields. */
  form: (profile: PracticeProfile, showsErrors: boolean) => unknown
  /** Sections without this function are always valid. */
  isValid?: (profile: PracticeProfile) => boolean
}

/** Spaces around the e-mail address are allowed, because a stored address may contain them. */
const isMailValid = ({ mail }: PracticeProfile) => !mail.trim() || (validateEmail(mail) && !/\S\s+\S/.test(mail))

export const sections: Record<SectionName, Section> = {
  Presentation: {
    title: () => Lang_txt[txt.presentation],
    icon: 'smile',
    tone: 'teal',
    form: profile => [
      select({
        id: 'val_imput_YearsExperience',
        label: Lang_txt[txt.yearsOfExperience],
        value: profile.year,
        hint: localized(labels).yearHint,
        options: yearOptions(profile.year),
        onChange: year => {
          profile.year = year
          redrawScreen()
        },
      }),
      textField(profile, 'presentation', {
        id: 'val_imput_Presentation',
        label: Lang_txt[txt.presentation],
        ...longTextField,
      }),
    ],
  },
  Contactinformation: {
    title: () => Lang_txt[txt.practiceContacts],
    icon: 'phone',
    tone: 'green',
    isValid: isMailValid,
    form: (profile, showsErrors) => [
      textField(profile, 'phone', {
        id: 'val_imput_ContactPhone',
        label: Lang_txt_G[txtG.practicePhone],
        ...phoneField,
      }),
      textField(profile, 'whatsapp', {
        id: 'val_imput_ContactWhatsApp',
        label: Lang_txt_G[txtG.whatsapp],
        ...phoneField,
      }),
      textField(profile, 'site', { id: 'val_imput_ContactWebsite', label: Lang_txt_G[txtG.website], inputmode: 'url' }),
      textField(profile, 'mail', {
        id: 'val_imput_ContactMail',
        label: Lang_txt_G[txtG.emailAddress],
        inputmode: 'email',
        error: showsErrors && !isMailValid(profile) && localized(labels).mailError,
      }),
      textField(profile, 'address', { id: 'val_imput_Adresss', label: Lang_txt_G[txtG.address], ...longTextField }),
    ],
  },
  Spokenlanguages: {
    title: () => Lang_txt[txt.spokenLanguages],
    icon: 'globe',
    tone: 'blue',
    form: profile => card(practiceLanguageCodes.map(code => languageCheckbox(profile, code))),
  },
  Follow: {
    title: () => Lang_txt[txt.socialNetworks],
    icon: 'heart',
    tone: 'pink',
    form: profile => [
      textField(profile, 'twitter', { id: 'val_imput_FollowTwitter', label: 'Twitter' }),
      textField(profile, 'facebook', { id: 'val_imput_FollowFacebook', label: 'Facebook' }),
      textField(profile, 'instagram', { id: 'val_imput_FollowInstagram', label: 'Instagram' }),
      textField(profile, 'indeed', { id: 'val_imput_FollowIndeed', label: 'Indeed' }),
    ],
  },
  Soinsactions: {
    title: () => Lang_txt[txt.treatments],
    icon: 'tooth',
    tone: 'violet',
    form: profile => itemFields(profile, 'care', { label: Lang_txt[txt.treatments], maxlength: 20 }),
  },
  Diplomeformation: {
    title: () => Lang_txt[txt.diplomasAndTraining],
    icon: 'award',
    tone: 'orange',
    form: profile => itemFields(profile, 'diplomas', { label: Lang_txt[txt.diplomasAndTraining], maxlength: 100 }),
  },
  Heuresouverture: {
    title: () => Lang_txt[txt.openingHours],
    icon: 'clock',
    tone: 'olive',
    form: profile => openingHoursForm(profile.hours),
  },
}
