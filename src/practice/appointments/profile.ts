// The practice's public profile. It has seven sections, and each is edited and saved separately.
import { html, nothing } from 'lit-html'
import { replaceQuotes, replaceQuotesAndAt, validateEmail } from '../../core/formats/filters'
import { buildWeekFromHalfDays, halfDaysOfWeek, hoursWarning } from '../../core/formats/openingHours'
import { removeOwnDialCode, tooShortHint } from '../../core/formats/phoneNumbers'
import { Lang_txt, Lang_txt_G, languageName, localized, txt_Days_arry } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { reloadScreen, waitUntilScreenCloses } from '../../core/navigation'
import { createEditMerger } from '../../core/request/mergingForm'
import { restoredState } from '../../core/request/unsavedInput'
import { redrawScreen } from '../../core/screen'
import { readScreenParams, setScreenParams } from '../../core/screenParams'
import {
  button,
  buttonWithStatus,
  card,
  checkbox,
  field,
  type IconName,
  liveText,
  notice,
  pageFooter,
  row,
  select,
  type Tone,
  tapHandlerWithPressEffect,
} from '../../core/ui'
import {
  fetchPracticeProfileRequest,
  type HoursOrClosed,
  type OpeningHours,
  type PracticeProfile,
  practiceLanguageCodes,
  practiceProfileRequests,
} from '../../core/wire/appointments'
import { type Fields, outcomes } from '../../core/wire/codec'
import { nothingFoundCode } from '../../core/wire/responseCodes'
import { encodeRequestValues, type Verb } from '../../core/wire/verb'
import { accountIdAtAppointmentService } from './screenParams'
import { defineAppointmentsScreen, fetchFromAppointmentService, sendToAppointmentService } from './sectionScreen'

const labels = {
  fr: {
    morning: 'Matin',
    afternoon: 'Après-midi',
    from: 'De',
    to: 'À',
    yearHint: 'L’année de vos débuts',
    mailError: 'Vérifiez cette adresse e-mail.',
    unsavedNotice: 'Ce que vous aviez saisi ici n’est pas encore enregistré.',
  },
  ar: {
    morning: 'الصباح',
    afternoon: 'بعد الزوال',
    from: 'من',
    to: 'إلى',
    yearHint: 'السنة التي بدأت فيها',
    mailError: 'تحقق من عنوان البريد الإلكتروني.',
    unsavedNotice: 'ما كتبته هنا لم يُحفظ بعد.',
  },
  en: {
    morning: 'Morning',
    afternoon: 'Afternoon',
    from: 'From',
    to: 'To',
    yearHint: 'The year you started',
    mailError: 'Check this e-mail address.',
    unsavedNotice: 'What you typed here isn’t saved yet.',
  },
}

/** The values in the form. */
let currentProfile: PracticeProfile | undefined
/** A copy of the form's original values, used to find the sections with unsaved changes. */
let unchangedProfile: PracticeProfile | undefined

/** If the service has no profile for the practice yet, reloads the screen until there is one. */
const fetchProfile = async () => {
  const { code, infodata } = await fetchFromAppointmentService(fetchPracticeProfileRequest)
  if (code !== nothingFoundCode) return infodata
  reloadScreen(1000)
  return waitUntilScreenCloses()
}

// ---- Opening hours ----

/** `letter` is part of the elements' ids. */
const selectableTimes = {
  morning: { letter: 's', from: ['8:00', '9:00', '10:00', '11:00'], to: ['12:00', '13:00', '14:00'] },
  afternoon: { letter: 'm', from: ['14:00', '15:00', '16:00'], to: ['17:00', '18:00', '19:00', '20:00'] },
} as const

const defaultHours = { morning: { from: '9:00', to: '12:00' }, afternoon: { from: '14:00', to: '18:00' } }

/** Days without stored hours get the default hours. */
const fullWeek = (hours: OpeningHours) => Array.from({ length: 7 }, (_, day) => hours[day] ?? defaultHours)

/** The hours that half-days had before the user marked them as closed, by `halfDayId`. */
const previousHours = new Map<string, HoursOrClosed>()

interface HalfDay {
  profile: PracticeProfile
  day: number
  period: 'morning' | 'afternoon'
}

const halfDayId = ({ day, period }: HalfDay) => `val_imput_Heuresouverture_${day}_${selectableTimes[period].letter}`

/** `newHours` is undefined if the half-day is closed. */
const setHours = ({ profile, day, period }: HalfDay, newHours: HoursOrClosed) => {
  profile.hours[day] = { ...(profile.hours[day] ?? defaultHours), [period]: newHours }
  redrawScreen()
}

/** The Arabic words for "from" and "to". */
const timeIdSuffixes = { from: 'min', to: 'ila' }

const timeSelect = (halfDay: HalfDay, hours: NonNullable<HoursOrClosed>, fromOrTo: 'from' | 'to') => {
  const selectedTime = hours[fromOrTo]
  const times = addIfMissing(selectableTimes[halfDay.period][fromOrTo], selectedTime)
  return select({
    id: `${halfDayId(halfDay)}_${timeIdSuffixes[fromOrTo]}`,
    label: localized(labels)[fromOrTo],
    value: selectedTime,
    options: times.map(time => ({ value: time, label: time })),
    onChange: time => setHours(halfDay, { ...hours, [fromOrTo]: time }),
  })
}

/** Unticking the checkbox restores the previous hours. */
const closedCheckbox = (halfDay: HalfDay, hours: HoursOrClosed) => {
  const id = halfDayId(halfDay)
  return checkbox({
    id: `${id}_off`,
    label: Lang_txt[txt.closed],
    checked: !hours,
    onChange: isClosed => {
      if (isClosed) previousHours.set(id, hours)
      setHours(halfDay, isClosed ? undefined : (previousHours.get(id) ?? defaultHours[halfDay.period]))
    },
  })
}

const openingTimes = (halfDay: HalfDay, hours: NonNullable<HoursOrClosed>) => {
  const warning = hoursWarning(hours)
  return html`<div class="half_day_times unnamed_fields" id=${halfDayId(halfDay)}>${timeSelect(halfDay, hours, 'from')} ${timeSelect(halfDay, hours, 'to')}</div>
          ${warning && html`<p class="field_error">${liveText(warning)}</p>`}`
}

const halfDayView = (halfDay: HalfDay) => {
  const { profile, day, period } = halfDay
  // Undefined if the practice is closed.
  const hours = profile.hours[day]?.[period]
  return html`
    <div class="half_day" role="group" aria-label=${localized(labels)[period]}>
      <strong>${localized(labels)[period]}</strong>
      ${closedCheckbox(halfDay, hours)}
      ${hours ? openingTimes(halfDay, hours) : nothing}
    </div>`
}

// ---- Saving ----

/** Splits the profile into parts, so that changes by two users can be merged. */
const toMergeableParts = ({ hours, care, diplomas, ...otherParts }: PracticeProfile) => ({
  ...otherParts,
  // False if no hours are stored, but always true in the form, which then shows default hours. Because of this difference, the
  // user can save the default hours without changing them.
  hasHours: hours.length > 0,
  care: care.filter(Boolean),
  diplomas: diplomas.filter(Boolean),
  ...halfDaysOfWeek(fullWeek(hours)),
})

const sharedForm = createEditMerger({
  fetchStoredValues: async () => toMergeableParts(await fetchProfile()),
  getFormValues: () => toMergeableParts(currentProfile as PracticeProfile),
})

/** The form shows a field for each item, so empty items are added until the list has this length. */
const padWithEmptyItems = (items: string[], length: number): string[] => [
  ...items,
  ...Array(Math.max(0, length - items.length)).fill(''),
]

const load = async () => {
  const storedProfile = await fetchProfile()
  // Remember the stored profile, so that saving only changes what the user has edited.
  sharedForm.setBaseline(toMergeableParts(storedProfile))
  currentProfile = {
    ...storedProfile,
    hours: fullWeek(storedProfile.hours),
    // The form has 26 fields for treatments, and 5 for diplomas.
    care: padWithEmptyItems(storedProfile.care, 26),
    diplomas: padWithEmptyItems(storedProfile.diplomas, 5),
  }
  unchangedProfile = structuredClone(currentProfile)
}

// ---- Fields ----

type TextName = {
  [Name in keyof PracticeProfile]: PracticeProfile[Name] extends string ? Name : never
}[keyof PracticeProfile]

interface TextField extends Pick<Parameters<typeof field>[0], 'inputmode' | 'maxlength' | 'multiline' | 'error'> {
  name: TextName
  idSuffix: string
  label: string
}

const phoneField = { inputmode: 'tel', maxlength: 20 } as const
const longTextField = { multiline: true, maxlength: 600 } as const

const normalizerFor = (inputmode: TextField['inputmode']) => {
  if (inputmode === 'tel') return removeOwnDialCode
  // Keyboards add a space after an autocompleted web or e-mail address, so remove it.
  if (inputmode) return (typed: string) => replaceQuotes(typed).trim()
  return replaceQuotes
}

const textField = (profile: PracticeProfile, options: TextField) => {
  const { name, idSuffix, label, inputmode, multiline, error, maxlength = 50 } = options
  const normalize = normalizerFor(inputmode)
  return field({
    id: `val_imput_${idSuffix}`,
    label,
    value: profile[name],
    inputmode,
    multiline,
    maxlength,
    hint: inputmode === 'tel' && tooShortHint(profile[name]),
    error,
    onInput: typed => {
      profile[name] = normalize(typed).slice(0, maxlength)
      redrawScreen()
    },
  })
}

interface ItemFields {
  /** Treatments are called "care" in the profile. */
  listName: 'care' | 'diplomas'
  idSuffix: string
  label: string
  maxlength: number
}

/** The labels are only for screen readers. "@" is replaced in the typed text, because it separates the stored items. */
const itemFields = (profile: PracticeProfile, { listName, idSuffix, label, maxlength }: ItemFields) => html`
  <div class="item_boxes unnamed_fields ${listName}">
    ${profile[listName].map((value, index) =>
      field({
        id: `val_imput_${idSuffix}_${index}`,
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

/** A select can only display its options, so the stored value is added if the form doesn't offer it. */
const addIfMissing = (options: readonly string[], storedValue: string) =>
  options.includes(storedValue) ? options : [storedValue, ...options]

const yearOptions = (storedYear: string) => {
  const firstYear = 1980
  const currentYear = new Date().getFullYear()
  const years = Array.from({ length: currentYear - firstYear + 1 }, (_, index) => String(firstYear + index))
  return addIfMissing(years, storedYear).map(value => ({ value, label: value || '—' }))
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

// ---- The sections ----

type SectionName = keyof typeof practiceProfileRequests

interface Section {
  title: () => string
  icon: IconName
  tone: Tone
  form: (profile: PracticeProfile) => unknown
}

/** Spaces around the e-mail address are allowed, because a stored address may contain them. */
const isMailValid = ({ mail }: PracticeProfile) => !mail.trim() || (validateEmail(mail) && !/\S\s+\S/.test(mail))
/** Whether the user has tried to save an invalid e-mail address. The field shows no error before that. */
let showsMailError = false

const sections: Record<SectionName, Section> = {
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
      textField(profile, {
        name: 'presentation',
        idSuffix: 'Presentation',
        label: Lang_txt[txt.presentation],
        ...longTextField,
      }),
    ],
  },
  Contactinformation: {
    title: () => Lang_txt[txt.practiceContacts],
    icon: 'phone',
    tone: 'green',
    form: profile => [
      textField(profile, {
        name: 'phone',
        idSuffix: 'ContactPhone',
        label: Lang_txt_G[txtG.practicePhone],
        ...phoneField,
      }),
      textField(profile, {
        name: 'whatsapp',
        idSuffix: 'ContactWhatsApp',
        label: Lang_txt_G[txtG.whatsapp],
        ...phoneField,
      }),
      textField(profile, {
        name: 'site',
        idSuffix: 'ContactWebsite',
        label: Lang_txt_G[txtG.website],
        inputmode: 'url',
      }),
      textField(profile, {
        name: 'mail',
        idSuffix: 'ContactMail',
        label: Lang_txt_G[txtG.emailAddress],
        inputmode: 'email',
        error: showsMailError && !isMailValid(profile) && localized(labels).mailError,
      }),
      textField(profile, { name: 'address', idSuffix: 'Adresss', label: Lang_txt_G[txtG.address], ...longTextField }),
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
      textField(profile, { name: 'twitter', idSuffix: 'FollowTwitter', label: 'Twitter' }),
      textField(profile, { name: 'facebook', idSuffix: 'FollowFacebook', label: 'Facebook' }),
      textField(profile, { name: 'instagram', idSuffix: 'FollowInstagram', label: 'Instagram' }),
      textField(profile, { name: 'indeed', idSuffix: 'FollowIndeed', label: 'Indeed' }),
    ],
  },
  Soinsactions: {
    title: () => Lang_txt[txt.treatments],
    icon: 'tooth',
    tone: 'violet',
    form: profile =>
      itemFields(profile, {
        listName: 'care',
        idSuffix: 'Soinsactions',
        label: Lang_txt[txt.treatments],
        maxlength: 20,
      }),
  },
  Diplomeformation: {
    title: () => Lang_txt[txt.diplomasAndTraining],
    icon: 'award',
    tone: 'orange',
    form: profile =>
      itemFields(profile, {
        listName: 'diplomas',
        idSuffix: 'Diplomeformation',
        label: Lang_txt[txt.diplomasAndTraining],
        maxlength: 100,
      }),
  },
  Heuresouverture: {
    title: () => Lang_txt[txt.openingHours],
    icon: 'clock',
    tone: 'olive',
    form: profile => {
      const daysFromMonday = [1, 2, 3, 4, 5, 6, 0]
      return daysFromMonday.map(day =>
        card([
          // The list of names begins with an empty name, so Sunday (0) has the index 1.
          html`<h2>${txt_Days_arry[day + 1]}</h2>`,
          halfDayView({ profile, day, period: 'morning' }),
          halfDayView({ profile, day, period: 'afternoon' }),
        ]),
      )
    },
  },
}

// ---- Opening and closing a section ----

/** The id of a hidden input that stores which section is open, so that the same section opens again after a reload. */
const openSectionFieldId = 'open_section'

/** The screen's second parameter is the section to open right away, for example the opening hours if they are missing. */
const [accountId = '', requestedSection = ''] = readScreenParams()
let openSection = Object.hasOwn(sections, requestedSection) ? (requestedSection as SectionName) : undefined
// Open the section only once, not again when the screen reloads.
if (openSection) setScreenParams('RENDEZVOUS', accountId)

/** True from the moment when the user saves a section until the screen reloads. */
let isSaving = false
/** Whether the open section already had unsaved changes when the user opened it. If so, the screen shows a notice. */
let needsUnsavedChangesNotice = false

/** Returns the values in the format in which they are saved. */
const sectionAsText = (name: SectionName, profile?: PracticeProfile) =>
  encodeRequestValues(practiceProfileRequests[name] as Verb<Fields>, { ...profile, account: '' })

const hasUnsavedChanges = (name: SectionName) =>
  sectionAsText(name, currentProfile) !== sectionAsText(name, unchangedProfile)

/** Returns to the list of sections if `name` is missing. A closed section keeps its unsaved changes. */
const showSection = (name?: SectionName) => {
  openSection = name
  // Hide the notice that unsaved input was restored after a reload. Each section has a notice of its own.
  restoredState.inputNotice = undefined
  needsUnsavedChangesNotice = name !== undefined && hasUnsavedChanges(name)
  redrawScreen()
  window.scrollTo(0, 0)
}

const closeSection = (): void => {
  if (!isSaving) showSection()
}

// ---- The view ----

/** Each section's request only sends its own values. */
const toRequestValues = (profileParts: Record<string, unknown>) => ({
  ...profileParts,
  // The default week only says which half-days there are. Its hours aren't used.
  hours: buildWeekFromHalfDays(fullWeek([]), profileParts),
  account: accountIdAtAppointmentService(),
})

/** Returns undefined if the e-mail address is invalid. The form then shows an error. */
const saveSection = async (profile: PracticeProfile, name: SectionName) => {
  showsMailError = name === 'Contactinformation' && !isMailValid(profile)
  // Not reset after saving, because the screen reloads.
  isSaving = !showsMailError
  redrawScreen()
  if (showsMailError) return undefined
  // Merges the user's changes with those that other users have saved meanwhile.
  return sharedForm.save(toRequestValues, getValues =>
    sendToAppointmentService(practiceProfileRequests[name] as Verb<Fields>, getValues),
  )
}

const unsavedChangesNotice = () => {
  // After a reload, `defineScreen` already shows a notice that unsaved input was restored.
  const hasOtherNotice = restoredState.inputNotice !== undefined
  return needsUnsavedChangesNotice && !isSaving && !hasOtherNotice ? notice(localized(labels).unsavedNotice) : nothing
}

const sectionButtons = (profile: PracticeProfile, name: SectionName) => {
  // The button first shows the outcome for a moment. Reload even if the servers refuse to save: saving has disabled
  // "Cancel", and the reload enables it again.
  const reload = () => reloadScreen(500)
  return html`<div class="pair" id="btnclick_${name}">
        ${button(Lang_txt_G[txtG.cancel], closeSection, { id: `anull_btn_${name}`, kind: 'secondary', disabled: isSaving })}
        ${buttonWithStatus(Lang_txt_G[txtG.save], () => saveSection(profile, name), {
          id: `save_btn_${name}`,
          icon: 'check',
          afterOutcome: { [outcomes.done]: reload, [outcomes.refused]: reload },
        })}
      </div>`
}

const sectionForm = (profile: PracticeProfile, name: SectionName) => html`
    <input type="hidden" id=${openSectionFieldId} value=${name}>
    ${unsavedChangesNotice()}
    <div id="Page${name}">${sections[name].form(profile)}</div>
    ${pageFooter(sectionButtons(profile, name))}`

const sectionList = () =>
  card(
    (Object.entries(sections) as [SectionName, Section][]).map(([name, { title, icon, tone }]) =>
      row({
        id: `btn_${name}`,
        leading: icon,
        tone,
        title: title(),
        onTap: tapHandlerWithPressEffect(() => showSection(name)),
      }),
    ),
    { id: 'PageHome' },
  )

export default defineAppointmentsScreen({
  name: 'information',
  load,
  getOpenPanel: () => openSection && { title: sections[openSection].title(), close: closeSection },
  reopenForm: typed => {
    openSection = typed[openSectionFieldId]?.now as SectionName | undefined
  },
  view: () => currentProfile && (openSection ? sectionForm(currentProfile, openSection) : sectionList()),
})

// Exported under the name that the platform's documentation uses.
export { closeSection as function_anullbtn }
