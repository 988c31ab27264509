// The practice's public profile. It has seven sections, and each is edited and saved separately.
import { html, nothing } from 'lit-html'
import { replaceQuotes, replaceQuotesAndAt, validateEmail } from '../../core/formats/filters'
import { removeOwnDialCode } from '../../core/formats/phoneNumbers'
import { daysFromMonday, Lang_txt, Lang_txt_G, localized, weekdayName } from '../../core/langjs'
import { languageName } from '../../core/langjs/languageName'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { reloadScreen, waitUntilScreenCloses } from '../../core/navigation'
import { mergeChanges } from '../../core/request/mergeChanges'
import { redrawScreen } from '../../core/screen'
import {
  button,
  buttonWithStatus,
  card,
  checkbox,
  field,
  type IconName,
  pageFooter,
  row,
  select,
  type Tone,
} from '../../core/ui'
import type { FieldOptions } from '../../core/ui/field'
import { type Fields, outcomes } from '../../core/wire/codec'
import {
  fetchPracticeProfileRequest,
  type HoursOrClosed,
  type PracticeProfile,
  practiceLanguageCodes,
  practiceProfileRequests,
} from '../../core/wire/practiceProfile'
import { nothingFoundCode } from '../../core/wire/responseCodes'
import type { Verb } from '../../core/wire/verb'
import {
  defineAppointmentsScreen,
  fetchFromAppointmentService,
  optionsWithStored,
  saveChange,
  serviceAccountId,
} from './appointmentsSection'

// ---- Loading the profile ----

type Period = 'morning' | 'afternoon'

/** Closed half-days have hours, too, which appear if the user opens them. */
type HalfDay = { isClosed: boolean; from: string; to: string }

/** The week begins with Sunday. */
type FormValues = Omit<PracticeProfile, 'hours'> & { week: Record<Period, HalfDay>[] }

/** The profile as it was loaded, and with the user's changes. */
type ProfileForm = { loaded: FormValues; edited: FormValues }

/** Undefined until the profile is loaded. */
let form: ProfileForm | undefined

const years = Array.from({ length: 45 }, (_, index) => String(1980 + index))

const defaultHours = { morning: { from: '9:00', to: '12:00' }, afternoon: { from: '14:00', to: '18:00' } }

const fetchProfile = async () => {
  const { code, content } = await fetchFromAppointmentService(fetchPracticeProfileRequest)
  if (code !== nothingFoundCode) return content
  // The service is still creating the profile.
  reloadScreen(1000)
  return waitUntilScreenCloses()
}

const toFormValues = ({ hours, ...profile }: PracticeProfile): FormValues => {
  const toHalfDay = (day: number, period: Period) => {
    // Days without stored hours get the default hours.
    const stored = hours[day] ? hours[day][period] : defaultHours[period]
    return { ...defaultHours[period], ...stored, isClosed: !stored }
  }
  return {
    ...profile,
    care: fillWithEmptyItems(profile.care, 26),
    diplomas: fillWithEmptyItems(profile.diplomas, 5),
    week: Array.from({ length: 7 }, (_, day) => ({
      morning: toHalfDay(day, 'morning'),
      afternoon: toHalfDay(day, 'afternoon'),
    })),
  }
}

/** The form has a field for each item. */
const fillWithEmptyItems = (items: string[], length: number): string[] =>
  Array.from({ length: Math.max(items.length, length) }, (_, index) => items[index] ?? '')

// ---- Fields ----

type TextName = {
  [Name in keyof PracticeProfile]: PracticeProfile[Name] extends string ? Name : never
}[keyof PracticeProfile]

const phoneField = { inputmode: 'tel', maxlength: 20 } as const
const longTextField = { multiline: true, maxlength: 600 } as const

const textField = (profile: FormValues, name: TextName, { maxlength = 50, ...options }: FieldOptions) => {
  const clean = options.inputmode === 'tel' ? removeOwnDialCode : replaceQuotes
  return field({
    ...options,
    value: profile[name],
    maxlength,
    onInput: typed => {
      profile[name] = clean(typed).slice(0, maxlength)
      redrawScreen()
    },
  })
}

/** The labels are only for screen readers. "@" is replaced in the typed text, because it separates the stored items. */
const itemFields = (items: string[], id: string, { label, maxlength }: { label: string; maxlength: number }) =>
  items.map((value, index) =>
    field({
      id: `${id}_${index}`,
      label: `${label} ${index + 1}`,
      value,
      maxlength,
      onInput: typed => {
        items[index] = replaceQuotesAndAt(typed).slice(0, maxlength)
        redrawScreen()
      },
    }),
  )

/** Maps the platform's own codes for some languages to the standard codes. */
const standardLanguageCodes: Record<string, string> = { sp: 'es', amz: 'ber' }

const languageCheckbox = (profile: FormValues, code: (typeof practiceLanguageCodes)[number]) =>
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

const halfDayView = (day: number, period: Period, halfDay: HalfDay) => {
  const id = `val_imput_Heuresouverture_${day}_${period === 'morning' ? 's' : 'm'}`
  const labels = localized(hoursLabels)

  const change = (changes: Partial<HalfDay>) => {
    Object.assign(halfDay, changes)
    redrawScreen()
  }

  const timeSelect = (edge: 'from' | 'to', idSuffix: string) =>
    select({
      id: `${id}_${idSuffix}`,
      label: labels[edge],
      value: halfDay[edge],
      options: optionsWithStored(halfDay[edge], selectableTimes[period][edge]),
      onChange: time => change({ [edge]: time }),
    })

  // The ids end with the Arabic words for "from" and "to".
  return html`
    <div class="half_day" role="group" aria-label=${labels[period]}>
      <strong>${labels[period]}</strong>
      ${checkbox({ id: `${id}_off`, label: Lang_txt[txt.closed], checked: halfDay.isClosed, onChange: isClosed => change({ isClosed }) })}
      <div class="half_day_times unnamed_fields" id=${id} ?hidden=${halfDay.isClosed}>
        ${timeSelect('from', 'min')} ${timeSelect('to', 'ila')}
      </div>
    </div>`
}

const dayCard = ({ week }: FormValues, day: number) =>
  card([
    html`<h2>${weekdayName(day)}</h2>`,
    Object.entries(week[day]!).map(([period, halfDay]) => halfDayView(day, period as Period, halfDay)),
  ])

// ---- The sections ----

type SectionName = keyof typeof practiceProfileRequests

interface Section {
  title: () => string
  icon: IconName
  tone: Tone
  fields: (profile: FormValues) => unknown
}

const sections: Record<SectionName, Section> = {
  Presentation: {
    title: () => Lang_txt[txt.presentation],
    icon: 'smile',
    tone: 'teal',
    fields: profile => [
      select({
        id: 'val_imput_YearsExperience',
        label: Lang_txt[txt.yearsOfExperience],
        value: profile.year,
        options: optionsWithStored(profile.year, years, year => year || '—'),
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
    fields: profile => [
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
        hint: saveState === 'invalid' && !isMailValid(profile) && Lang_txt_G[txtG.enterEmail],
      }),
      textField(profile, 'address', { id: 'val_imput_Adresss', label: Lang_txt_G[txtG.address], ...longTextField }),
    ],
  },
  Spokenlanguages: {
    title: () => Lang_txt[txt.spokenLanguages],
    icon: 'globe',
    tone: 'blue',
    fields: profile => card(practiceLanguageCodes.map(code => languageCheckbox(profile, code))),
  },
  Follow: {
    title: () => Lang_txt[txt.socialNetworks],
    icon: 'heart',
    tone: 'pink',
    fields: profile => [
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
    fields: ({ care }) => {
      const label = Lang_txt[txt.treatments]
      return html`
        <div class="item_boxes unnamed_fields care">${itemFields(care, 'val_imput_Soinsactions', { label, maxlength: 20 })}</div>`
    },
  },
  Diplomeformation: {
    title: () => Lang_txt[txt.diplomasAndTraining],
    icon: 'award',
    tone: 'orange',
    fields: ({ diplomas }) => {
      const label = Lang_txt[txt.diplomasAndTraining]
      return html`
        <div class="item_boxes unnamed_fields">${itemFields(diplomas, 'val_imput_Diplomeformation', { label, maxlength: 100 })}</div>`
    },
  },
  Heuresouverture: {
    title: () => Lang_txt[txt.openingHours],
    icon: 'clock',
    tone: 'olive',
    fields: profile => daysFromMonday.map(day => dayCard(profile, day)),
  },
}

/** Undefined while the list of sections is displayed. */
let openSection: SectionName | undefined

const showSection = (name: SectionName | undefined) => {
  openSection = name
  redrawScreen()
}

const cancelEditing = (): void => showSection(undefined)

const sectionList = () =>
  card(
    (Object.keys(sections) as SectionName[]).map(name => {
      const { icon, tone, title } = sections[name]
      return row({ id: `btn_${name}`, leading: icon, tone, title: title(), onTap: () => showSection(name) })
    }),
    { id: 'PageHome' },
  )

/** All sections are rendered, so that typed text can be restored in each of them. */
const sectionPanel = (profile: FormValues, name: SectionName) => html`
  <section id="Page${name}" ?hidden=${name !== openSection}>
    <h2 class="profile_heading">${sections[name].title()}</h2>
    ${sections[name].fields(profile)}
  </section>`

// ---- Saving a section ----

/** `saving` ends when the screen reloads. */
let saveState: 'none' | 'invalid' | 'saving' = 'none'

const isMailValid = ({ mail }: FormValues) => mail === '' || validateEmail(mail)

const toRequestValues = ({ week, care, diplomas, ...profile }: FormValues) => {
  const toStoredHours = ({ isClosed, from, to }: HalfDay): HoursOrClosed => (isClosed ? undefined : { from, to })
  return {
    ...profile,
    account: serviceAccountId,
    care: care.filter(Boolean),
    diplomas: diplomas.filter(Boolean),
    hours: week.map(({ morning, afternoon }) => ({
      morning: toStoredHours(morning),
      afternoon: toStoredHours(afternoon),
    })),
  }
}

const saveSection = async ({ loaded, edited }: ProfileForm, name: SectionName) => {
  const isValid = name !== 'Contactinformation' || isMailValid(edited)
  saveState = isValid ? 'saving' : 'invalid'
  redrawScreen()
  if (!isValid) {
    document.getElementById('val_imput_ContactMail')?.focus()
    return undefined
  }
  // The request only sends the values of its section.
  return saveChange(practiceProfileRequests[name] as Verb<Fields>, async () => {
    const stored = toFormValues(await fetchProfile())
    return toRequestValues(mergeChanges({ stored, loaded, edited }))
  })
}

const sectionButtons = (profile: ProfileForm, name: SectionName) => {
  // The button has already shown the outcome for half a second.
  const reload = () => reloadScreen(500)
  return html`<div class="pair" id="btnclick_${name}">
        ${button(Lang_txt_G[txtG.cancel], cancelEditing, {
          id: `anull_btn_${name}`,
          kind: 'secondary',
          disabled: saveState === 'saving',
        })}
        ${buttonWithStatus(Lang_txt_G[txtG.save], () => saveSection(profile, name), {
          id: `save_btn_${name}`,
          icon: 'check',
          afterOutcome: { [outcomes.done]: reload, [outcomes.refused]: reload },
        })}
      </div>`
}

export default defineAppointmentsScreen({
  name: 'information',
  load: async () => {
    const profile = await fetchProfile()
    form = { loaded: toFormValues(profile), edited: toFormValues(profile) }
  },
  view: () => {
    if (!form) return undefined
    const { edited } = form
    return [
      openSection ? nothing : sectionList(),
      (Object.keys(sections) as SectionName[]).map(name => sectionPanel(edited, name)),
      openSection ? pageFooter(sectionButtons(form, openSection)) : nothing,
    ]
  },
})

// Exported under the name that the platform's documentation uses.
export { cancelEditing as function_anullbtn }
