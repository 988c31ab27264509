// The practice's public profile. It has seven sections, and each is edited and saved separately.
import { html, nothing } from 'lit-html'
import { replaceQuotes, replaceQuotesAndAt, validateEmail } from '../../core/formats/filters'
import { removeOwnDialCode } from '../../core/formats/phoneNumbers'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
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
import { openingHoursFields, optionsWithStored, usualHours } from './openingHours'

/** The profile as it was loaded, and with the user's changes. */
interface ProfileForm {
  loaded: PracticeProfile
  edited: PracticeProfile
}

/** Undefined until the profile is loaded. */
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

// ---- Fields ----

type TextName = {
  [Name in keyof PracticeProfile]: PracticeProfile[Name] extends string ? Name : never
}[keyof PracticeProfile]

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

interface ItemFieldsOptions {
  id: string
  /** Only read by screen readers. */
  label: string
  count: number
  maxlength: number
}

/** A list such as the practice's diplomas, with a field for each item. */
const itemFields = (items: string[], { id, label, count, maxlength }: ItemFieldsOptions) =>
  Array.from({ length: Math.max(count, items.length) }, (_, index) =>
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
  )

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
    fields: ({ care }) => {
      const id = 'val_imput_Soinsactions'
      const fields = itemFields(care, { id, label: Lang_txt[txt.treatments], count: 26, maxlength: 20 })
      return html`<div class="item_boxes unnamed_fields care">${fields}</div>`
    },
  },
  Diplomeformation: {
    title: () => Lang_txt[txt.diplomasAndTraining],
    icon: 'award',
    tone: 'orange',
    fields: ({ diplomas }) => {
      const id = 'val_imput_Diplomeformation'
      const fields = itemFields(diplomas, { id, label: Lang_txt[txt.diplomasAndTraining], count: 5, maxlength: 100 })
      return html`<div class="item_boxes unnamed_fields">${fields}</div>`
    },
  },
  Heuresouverture: {
    title: () => Lang_txt[txt.openingHours],
    icon: 'clock',
    tone: 'olive',
    fields: ({ hours }) => openingHoursFields(hours),
  },
}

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

const sectionButtons = (form: ProfileForm, name: SectionName) => {
  // The button has already shown the outcome for half a second.
  const reload = () => reloadScreen(500)
  return html`<div class="pair section_buttons" id="btnclick_${name}">
        ${button(Lang_txt_G[txtG.cancel], cancelEditing, { id: `anull_btn_${name}`, kind: 'secondary' })}
        ${buttonWithStatus(Lang_txt_G[txtG.save], () => saveSection(form, name), {
          id: `save_btn_${name}`,
          icon: 'check',
          afterOutcome: { [outcomes.done]: reload, [outcomes.refused]: reload },
        })}
      </div>`
}

// ---- The screen: the list of sections, or one of them ----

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

const profileView = (form: ProfileForm) => [
  openSection ? nothing : sectionList(),
  sectionNames.map(name => sectionPanel(form.edited, name)),
  openSection ? pageFooter(sectionButtons(form, openSection)) : nothing,
]

export default defineAppointmentsScreen({
  load: async () => {
    const loaded = await fetchProfile()
    form = { loaded, edited: JSON.parse(JSON.stringify(loaded)) }
  },
  view: () => [appointmentsHeader('information'), form ? profileView(form) : loadingMessage()],
})

// Exported under the name that the platform's documentation uses.
export { cancelEditing as function_anullbtn }
