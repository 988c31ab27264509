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
  loadingMessage,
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
  type OpeningHours,
  type PracticeProfile,
  practiceLanguageCodes,
  practiceProfileRequests,
} from '../../core/wire/practiceProfile'
import { nothingFoundCode } from '../../core/wire/responseCodes'
import type { Verb } from '../../core/wire/verb'
import {
  appointmentsHeader,
  defineAppointmentsScreen,
  fetchFromAppointmentService,
  saveChange,
  serviceAccountId,
} from './appointmentsSection'

type ProfileForm = Record<'loaded' | 'edited', PracticeProfile>

/** The profile as it was loaded, and with the user's changes. */
let form: ProfileForm | undefined

const fetchProfile = async (): Promise<PracticeProfile> => {
  const { code, content } = await fetchFromAppointmentService(fetchPracticeProfileRequest)
  if (code === nothingFoundCode) {
    // The service is still creating the profile.
    reloadScreen(1000)
    return waitUntilScreenCloses()
  }
  return { ...content, hours: Array.from({ length: 7 }, (_, day) => content.hours[day] ?? usualHours) }
}

// ---- The sections ----

const years = Array.from({ length: 45 }, (_, index) => String(1980 + index))

const isMailValid = ({ mail }: PracticeProfile) => mail === '' || validateEmail(mail)

type SectionName = keyof typeof practiceProfileRequests

interface Section {
  title: () => string
  icon: IconName
  tone: Tone
  fields: (profile: PracticeProfile) => unknown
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
        options: optionsWithStored(profile.year, years),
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
      phoneField(profile, 'phone', { id: 'val_imput_ContactPhone', label: Lang_txt_G[txtG.practicePhone] }),
      phoneField(profile, 'whatsapp', { id: 'val_imput_ContactWhatsApp', label: Lang_txt_G[txtG.whatsapp] }),
      textField(profile, 'site', { id: 'val_imput_ContactWebsite', label: Lang_txt_G[txtG.website], inputmode: 'url' }),
      textField(profile, 'mail', {
        id: 'val_imput_ContactMail',
        label: Lang_txt_G[txtG.emailAddress],
        inputmode: 'email',
        hint: !isMailValid(profile) && Lang_txt_G[txtG.enterEmail],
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
    fields: ({ care }) =>
      itemFields('val_imput_Soinsactions', care, Lang_txt[txt.treatments], { count: 26, maxlength: 20 }),
  },
  Diplomeformation: {
    title: () => Lang_txt[txt.diplomasAndTraining],
    icon: 'award',
    tone: 'orange',
    fields: ({ diplomas }) =>
      itemFields('val_imput_Diplomeformation', diplomas, Lang_txt[txt.diplomasAndTraining], {
        count: 5,
        maxlength: 100,
      }),
  },
  Heuresouverture: {
    title: () => Lang_txt[txt.openingHours],
    icon: 'clock',
    tone: 'olive',
    fields: ({ hours }) => daysFromMonday.map(day => dayFields(hours[day]!, day)),
  },
}

// ---- Their fields ----

type TextName = Exclude<keyof PracticeProfile, 'hours' | 'care' | 'diplomas' | 'languages'>

const longTextField = { multiline: true, maxlength: 600 } as const

const textField = (
  profile: PracticeProfile,
  name: TextName,
  { maxlength = 50, ...options }: FieldOptions,
  correct = replaceQuotes,
) =>
  field({
    ...options,
    value: profile[name],
    maxlength,
    onInput: typed => {
      profile[name] = correct(typed).slice(0, maxlength)
      redrawScreen()
    },
  })

const phoneField = (profile: PracticeProfile, name: TextName, options: FieldOptions) =>
  textField(profile, name, { ...options, inputmode: 'tel', maxlength: 20 }, removeOwnDialCode)

/** A list such as the practice's diplomas, with a field for each item. Only screen readers read the label. */
const itemFields = (
  id: string,
  items: string[],
  label: string,
  { count, maxlength }: Record<'count' | 'maxlength', number>,
) => html`
  <div class="item_boxes unnamed_fields">
    ${Array.from({ length: Math.max(count, items.length) }, (_, index) =>
      field({
        id: `${id}_${index}`,
        label: `${label} ${index + 1}`,
        value: items[index] ?? '',
        maxlength,
        onInput: typed => {
          // "@" separates the stored items.
          items[index] = replaceQuotesAndAt(typed).slice(0, maxlength)
          redrawScreen()
        },
      }),
    )}
  </div>`

/** A select can only display its options, so the stored value is added if it isn't one of them. */
const optionsWithStored = (storedValue: string, values: readonly string[]) =>
  (values.includes(storedValue) ? values : [storedValue, ...values]).map(value => ({ value, label: value || '—' }))

const languageCheckbox = (profile: PracticeProfile, code: (typeof practiceLanguageCodes)[number]) =>
  checkbox({
    id: `val_imput_${code}`,
    label: languageName(code),
    checked: profile.languages.includes(code),
    onChange: isChecked => {
      const otherLanguages = profile.languages.filter(other => other !== code)
      profile.languages = isChecked ? [...otherLanguages, code] : otherLanguages
      redrawScreen()
    },
  })

// ---- Opening hours ----

/** For days without stored hours, and for half-days that the user opens. */
const usualHours = { morning: { from: '9:00', to: '12:00' }, afternoon: { from: '14:00', to: '18:00' } }

const selectableTimes = {
  morning: { from: ['8:00', '9:00', '10:00', '11:00'], to: ['12:00', '13:00', '14:00'] },
  afternoon: { from: ['14:00', '15:00', '16:00'], to: ['17:00', '18:00', '19:00', '20:00'] },
}

const hoursLabels = {
  fr: { morning: 'Matin', afternoon: 'Après-midi', from: 'De', to: 'À' },
  ar: { morning: 'الصباح', afternoon: 'بعد الزوال', from: 'من', to: 'إلى' },
  en: { morning: 'Morning', afternoon: 'Afternoon', from: 'From', to: 'To' },
}

const dayFields = (hours: OpeningHours[number], day: number) => {
  const id = `val_imput_Heuresouverture_${day}`
  return card([
    html`<h2>${weekdayName(day)}</h2>`,
    halfDayFields(hours, 'morning', `${id}_s`),
    halfDayFields(hours, 'afternoon', `${id}_m`),
  ])
}

/** By the id of their fields, the hours of half-days that the user has closed. They return if the user opens the half-day again. */
const hoursBeforeClosing: Record<string, HoursOrClosed> = {}

const halfDayFields = (day: OpeningHours[number], period: 'morning' | 'afternoon', id: string) => {
  const labels = localized(hoursLabels)
  const hours = day[period]

  const change = (newHours: HoursOrClosed) => {
    day[period] = newHours
    redrawScreen()
  }

  const closeOrOpen = (isClosed: boolean) => {
    if (isClosed) hoursBeforeClosing[id] = hours
    change(isClosed ? undefined : (hoursBeforeClosing[id] ?? usualHours[period]))
  }

  const timeSelect = (edge: 'from' | 'to', idSuffix: string) =>
    hours &&
    select({
      id: `${id}_${idSuffix}`,
      label: labels[edge],
      value: hours[edge],
      options: optionsWithStored(hours[edge], selectableTimes[period][edge]),
      onChange: time => change({ ...hours, [edge]: time }),
    })

  // The ids of the selects end with the Arabic words for "from" and "to".
  return html`
    <div class="half_day" role="group" aria-label=${labels[period]}>
      <strong>${labels[period]}</strong>
      ${checkbox({ id: `${id}_off`, label: Lang_txt[txt.closed], checked: !hours, onChange: closeOrOpen })}
      <div class="half_day_times unnamed_fields" id=${id}>${timeSelect('from', 'min')} ${timeSelect('to', 'ila')}</div>
    </div>`
}

// ---- The list of sections, or one of them ----

/** Undefined while the list of sections is displayed. */
let openSection: SectionName | undefined

const showSection = (name: SectionName | undefined) => {
  openSection = name
  redrawScreen()
}

const cancelEditing = (): void => showSection(undefined)

const sectionNames = Object.keys(sections) as SectionName[]

const sectionList = () =>
  card(
    sectionNames.map(name => {
      const { icon, tone, title } = sections[name]
      return row({ id: `btn_${name}`, leading: icon, tone, title: title(), onTap: () => showSection(name) })
    }),
    { id: 'PageHome' },
  )

/** All sections are rendered, so that unsaved input can be restored in each of them. */
const sectionPanel = (profile: PracticeProfile, name: SectionName) => html`
  <section id="Page${name}" ?hidden=${name !== openSection}>
    <h2 class="profile_heading">${sections[name].title()}</h2>
    ${sections[name].fields(profile)}
  </section>`

const sectionButtons = (form: ProfileForm, name: SectionName) => {
  // The button has already shown the outcome for half a second.
  const reload = () => reloadScreen(500)
  return html`
    <div class="pair section_buttons" id="btnclick_${name}">
      ${button(Lang_txt_G[txtG.cancel], cancelEditing, { id: `anull_btn_${name}`, kind: 'secondary' })}
      ${buttonWithStatus(Lang_txt_G[txtG.save], () => saveSection(form, name), {
        id: `save_btn_${name}`,
        icon: 'check',
        afterOutcome: { [outcomes.done]: reload, [outcomes.refused]: reload },
      })}
    </div>`
}

const profileView = (form: ProfileForm) => [
  openSection ? nothing : sectionList(),
  sectionNames.map(name => sectionPanel(form.edited, name)),
  openSection ? pageFooter(sectionButtons(form, openSection)) : nothing,
]

// ---- Saving a section ----

const saveSection = async ({ loaded, edited }: ProfileForm, name: SectionName) => {
  if (name === 'Contactinformation' && !isMailValid(edited)) {
    document.getElementById('val_imput_ContactMail')?.focus()
    return undefined
  }
  // The request only sends the values of its section.
  return saveChange(practiceProfileRequests[name] as Verb<Fields>, async () => {
    const stored = await fetchProfile()
    // Merged day by day, because a colleague may have changed other days.
    const hours = mergeChanges({ stored: stored.hours, loaded: loaded.hours, edited: edited.hours })
    return { ...mergeChanges({ stored, loaded, edited }), hours, account: serviceAccountId }
  })
}

// ---- The screen ----

export default defineAppointmentsScreen({
  load: async () => {
    const loaded = await fetchProfile()
    form = { loaded, edited: JSON.parse(JSON.stringify(loaded)) }
  },
  view: () => [appointmentsHeader('information'), form ? profileView(form) : loadingMessage()],
})

// Exported under the name that the platform's documentation uses.
export { cancelEditing as function_anullbtn }
