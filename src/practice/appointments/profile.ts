// What the public page says of the practice. Each of its seven sections is opened, changed and saved by itself.
import { html, nothing } from 'lit-html'
import { filter_txt2, filter_txt3, validateEmail } from '../../core/formats/filters'
import { flattenWeek, hoursWarning, unflattenWeek } from '../../core/formats/openingHours'
import { removeDialCode, tooShortHint } from '../../core/formats/phoneNumbers'
import { Function_Lang_List, Lang_txt, Lang_txt_G, localized, txt_Days_arry } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { reloadScreen, waitForNextScreen } from '../../core/navigation'
import { mergingForm } from '../../core/request/mergingForm'
import { restoredState } from '../../core/request/unsavedInput'
import { draw } from '../../core/screen'
import { readScreenParams, setScreenParams } from '../../core/screenParams'
import {
  button,
  card,
  checkbox,
  field,
  type IconName,
  liveText,
  notice,
  outcomeButton,
  pageFooter,
  row,
  select,
  showPressedThen,
  type Tone,
} from '../../core/ui'
import {
  type Half,
  LIST_information,
  type OpeningHours,
  type PracticeProfile,
  practiceLanguageCodes,
  profileVerbs,
} from '../../core/wire/appointments'
import { type Fields, outcomes } from '../../core/wire/codec'
import { nothingFoundCode } from '../../core/wire/responseCodes'
import { type Verb, writeValues } from '../../core/wire/verb'
import { appointmentsScreen, changeAppointments, fetchAppointments } from './part'
import { handedAccountId } from './screenParams'

const words = {
  fr: {
    morning: 'Matin',
    afternoon: 'Après-midi',
    from: 'De',
    to: 'À',
    since: 'L’année de vos débuts',
    mail: 'Vérifiez cette adresse e-mail.',
    unsaved: 'Ce que vous aviez saisi ici n’est pas encore enregistré.',
  },
  ar: {
    morning: 'الصباح',
    afternoon: 'بعد الزوال',
    from: 'من',
    to: 'إلى',
    since: 'السنة التي بدأت فيها',
    mail: 'تحقق من عنوان البريد الإلكتروني.',
    unsaved: 'ما كتبته هنا لم يُحفظ بعد.',
  },
  en: {
    morning: 'Morning',
    afternoon: 'Afternoon',
    from: 'From',
    to: 'To',
    since: 'The year you started',
    mail: 'Check this e-mail address.',
    unsaved: 'What you typed here isn’t saved yet.',
  },
}

/** What the form holds; every attempt to save sends it as it stands by then. */
let profile: PracticeProfile | undefined
/** What it began with. */
let stored: PracticeProfile | undefined

const fetchProfile = async () => {
  const { code, infodata } = await fetchAppointments(LIST_information)
  if (code !== nothingFoundCode) return infodata
  reloadScreen(1000)
  return waitForNextScreen()
}

/**
 * Two people may change the same section: each half of a day, each diploma and each text is changed by itself. Hours that
 * nobody has set are shown as the usual ones, and are set once they are saved.
 */
const changeable = ({ hours, care, diplomas, ...texts }: PracticeProfile) => ({
  ...texts,
  isSet: hours.length > 0,
  care: care.filter(Boolean),
  diplomas: diplomas.filter(Boolean),
  ...flattenWeek(week(hours)),
})
const edit = mergingForm({
  read: async () => changeable(await fetchProfile()),
  mine: () => changeable(profile as PracticeProfile),
})

const load = async () => {
  const fresh = await fetchProfile()
  edit.setBaseline(changeable(fresh))
  profile = { ...fresh, hours: week(fresh.hours), care: padded(fresh.care, 26), diplomas: padded(fresh.diplomas, 5) }
  stored = structuredClone(profile)
}

// ---- Texts ----

type TextName = {
  [Name in keyof PracticeProfile]: PracticeProfile[Name] extends string ? Name : never
}[keyof PracticeProfile]

const text = (
  of: PracticeProfile,
  name: TextName,
  id: string,
  label: string,
  more: Partial<Parameters<typeof field>[0]> = {},
) => {
  const { maxlength = 50, inputmode } = more
  // Keyboards put a blank behind an address that they complete.
  const address = (typed: string) => filter_txt2(typed).trim()
  const clean = inputmode === 'tel' ? removeDialCode : inputmode ? address : filter_txt2
  return field({
    id: `val_imput_${id}`,
    label,
    value: of[name],
    maxlength,
    hint: inputmode === 'tel' && tooShortHint(of[name]),
    ...more,
    onInput: typed => {
      of[name] = clean(typed).slice(0, maxlength)
      draw()
    },
  })
}

const number = { inputmode: 'tel', maxlength: 20 } as const
const long = { multiline: true, maxlength: 600 } as const

// ---- Lists ----

const boxes = (of: PracticeProfile, name: 'care' | 'diplomas', id: string, label: string, maxlength: number) => html`
  <div class="item_boxes unnamed_fields ${name}">
    ${of[name].map((value, at) =>
      field({
        id: `val_imput_${id}_${at}`,
        label: `${label} ${at + 1}`,
        value,
        maxlength,
        onInput: typed => {
          of[name][at] = filter_txt3(typed).slice(0, maxlength)
          draw()
        },
      }),
    )}
  </div>`

/** An empty box for each item that there is room for. */
const padded = (items: string[], room: number): string[] => [
  ...items,
  ...Array(Math.max(0, room - items.length)).fill(''),
]

// ---- Choices ----

/** What is stored stays among the choices, whatever it is. */
const withStored = (offered: string[], stored: string) => (offered.includes(stored) ? offered : [stored, ...offered])

const years = (stored: string) => {
  const now = new Date().getFullYear()
  const offered = Array.from({ length: now - 1979 }, (_, at) => String(1980 + at))
  return withStored(offered, stored).map(value => ({ value, label: value || '—' }))
}

const languageBox = (of: PracticeProfile, code: (typeof practiceLanguageCodes)[number]) =>
  checkbox({
    id: `val_imput_${code}`,
    label: html`<span lang=${{ sp: 'es', amz: 'ber' }[code as string] ?? code}>${Function_Lang_List(code)}</span>`,
    checked: of.languages.includes(code),
    onChange: checked => {
      of.languages = checked ? [...of.languages, code] : of.languages.filter(other => other !== code)
      draw()
    },
  })

// ---- Opening hours ----

const halves = {
  morning: { letter: 's', from: ['8:00', '9:00', '10:00', '11:00'], to: ['12:00', '13:00', '14:00'] },
  afternoon: { letter: 'm', from: ['14:00', '15:00', '16:00'], to: ['17:00', '18:00', '19:00', '20:00'] },
} as const
const usual = { morning: { from: '9:00', to: '12:00' }, afternoon: { from: '14:00', to: '18:00' } }

/** A day that nobody has set has the usual hours. */
const week = (hours: OpeningHours) => Array.from({ length: 7 }, (_, day) => hours[day] ?? usual)

/** The times of a half that is off stand ready for when it isn't. */
const closed = new Map<string, Half>()

const halfDay = (of: PracticeProfile, day: number, half: keyof typeof halves) => {
  const hours = of.hours[day]?.[half]
  const { letter, ...offered } = halves[half]
  const id = `val_imput_Heuresouverture_${day}_${letter}`
  const set = (value: Half) => {
    of.hours[day] = { ...(of.hours[day] ?? usual), [half]: value }
    draw()
  }
  const time = (end: 'from' | 'to', name: string) =>
    hours &&
    select({
      id: `${id}_${name}`,
      label: localized(words)[end],
      value: hours[end],
      options: withStored([...offered[end]], hours[end]).map(value => ({ value, label: value })),
      onChange: value => set({ ...hours, [end]: value }),
    })
  return html`
    <div class="half_day" role="group" aria-label=${localized(words)[half]}>
      <strong>${localized(words)[half]}</strong>
      ${checkbox({
        id: `${id}_off`,
        label: Lang_txt[txt.closed],
        checked: !hours,
        onChange: off => {
          if (off) closed.set(id, hours)
          set(off ? undefined : (closed.get(id) ?? usual[half]))
        },
      })}
      ${
        hours
          ? html`<div class="half_day_times unnamed_fields" id=${id}>${time('from', 'min')} ${time('to', 'ila')}</div>
          ${hoursWarning(hours) && html`<p class="field_error">${liveText(hoursWarning(hours))}</p>`}`
          : nothing
      }
    </div>`
}

// ---- The sections ----

type SectionName = keyof typeof profileVerbs

interface Section {
  title: () => string
  icon: IconName
  tone: Tone
  form: (of: PracticeProfile) => unknown
}

/** One that was stored elsewhere may have a blank behind it. */
const mailIsGood = ({ mail }: PracticeProfile) => !mail.trim() || (validateEmail(mail) && !/\S\s+\S/.test(mail))
let mailRefused = false

const sections: Record<SectionName, Section> = {
  Presentation: {
    title: () => Lang_txt[txt.presentation],
    icon: 'smile',
    tone: 'teal',
    form: of => [
      select({
        id: 'val_imput_YearsExperience',
        label: Lang_txt[txt.yearsOfExperience],
        value: of.year,
        hint: localized(words).since,
        options: years(of.year),
        onChange: year => {
          of.year = year
          draw()
        },
      }),
      text(of, 'presentation', 'Presentation', Lang_txt[txt.presentation], long),
    ],
  },
  Contactinformation: {
    title: () => Lang_txt[txt.practiceContacts],
    icon: 'phone',
    tone: 'green',
    form: of => [
      text(of, 'phone', 'ContactPhone', Lang_txt_G[txtG.practicePhone], number),
      text(of, 'whatsapp', 'ContactWhatsApp', Lang_txt_G[txtG.whatsapp], number),
      text(of, 'site', 'ContactWebsite', Lang_txt_G[txtG.website], { inputmode: 'url' }),
      text(of, 'mail', 'ContactMail', Lang_txt_G[txtG.emailAddress], {
        inputmode: 'email',
        error: mailRefused && !mailIsGood(of) && localized(words).mail,
      }),
      text(of, 'address', 'Adresss', Lang_txt_G[txtG.address], long),
    ],
  },
  Spokenlanguages: {
    title: () => Lang_txt[txt.spokenLanguages],
    icon: 'globe',
    tone: 'blue',
    form: of => card(practiceLanguageCodes.map(code => languageBox(of, code))),
  },
  Follow: {
    title: () => Lang_txt[txt.socialNetworks],
    icon: 'heart',
    tone: 'pink',
    form: of => [
      text(of, 'twitter', 'FollowTwitter', 'Twitter'),
      text(of, 'facebook', 'FollowFacebook', 'Facebook'),
      text(of, 'instagram', 'FollowInstagram', 'Instagram'),
      text(of, 'indeed', 'FollowIndeed', 'Indeed'),
    ],
  },
  Soinsactions: {
    title: () => Lang_txt[txt.treatments],
    icon: 'tooth',
    tone: 'violet',
    form: of => boxes(of, 'care', 'Soinsactions', Lang_txt[txt.treatments], 20),
  },
  Diplomeformation: {
    title: () => Lang_txt[txt.diplomasAndTraining],
    icon: 'award',
    tone: 'orange',
    form: of => boxes(of, 'diplomas', 'Diplomeformation', Lang_txt[txt.diplomasAndTraining], 100),
  },
  Heuresouverture: {
    title: () => Lang_txt[txt.openingHours],
    icon: 'clock',
    tone: 'olive',
    // The week begins on Monday, though Sunday is written first.
    form: of =>
      [1, 2, 3, 4, 5, 6, 0].map(day =>
        card([html`<h2>${txt_Days_arry[day + 1]}</h2>`, halfDay(of, day, 'morning'), halfDay(of, day, 'afternoon')]),
      ),
  },
}

const openSection = 'open_section'
/** Who looks at a day without opening hours is led to them, once. */
const [practice = '', wanted = ''] = readScreenParams()
let open = Object.hasOwn(sections, wanted) ? (wanted as SectionName) : undefined
if (open) setScreenParams('RENDEZVOUS', practice)
let saving = false

/** What a save of the section would send. */
const written = (name: SectionName, of?: PracticeProfile) =>
  writeValues(profileVerbs[name] as Verb<Fields>, { ...of, account: '' })
let isUnsaved = false

/** What was typed in a section that is closed stays, and stands there again. */
const show = (name?: SectionName) => {
  open = name
  // Each section says itself what was left in it.
  restoredState.unsent = undefined
  isUnsaved = name !== undefined && written(name, profile) !== written(name, stored)
  draw()
  window.scrollTo(0, 0)
}

const function_anullbtn = () => {
  if (!saving) show()
}

const save = async (of: PracticeProfile, name: SectionName) => {
  mailRefused = name === 'Contactinformation' && !mailIsGood(of)
  saving = !mailRefused
  draw()
  if (mailRefused) return
  return edit.save(
    (next: Record<string, unknown>) => ({ ...next, hours: unflattenWeek(of.hours, next), account: handedAccountId() }),
    values => changeAppointments(profileVerbs[name] as Verb<Fields>, values),
  )
}

const section = (of: PracticeProfile, name: SectionName) => {
  const again = () => reloadScreen(500)
  return html`
    <input type="hidden" id=${openSection} value=${name}>
    ${isUnsaved && !saving && !restoredState.unsent ? notice(localized(words).unsaved) : nothing}
    <div id="Page${name}">${sections[name].form(of)}</div>
    ${pageFooter(
      html`<div class="pair" id="btnclick_${name}">
        ${button(Lang_txt_G[txtG.cancel], function_anullbtn, { id: `anull_btn_${name}`, kind: 'secondary', disabled: saving })}
        ${outcomeButton(Lang_txt_G[txtG.save], () => save(of, name), {
          id: `save_btn_${name}`,
          icon: 'check',
          afterOutcome: { [outcomes.done]: again, [outcomes.refused]: again },
        })}
      </div>`,
    )}`
}

const list = () =>
  card(
    Object.entries(sections).map(([name, { title, icon, tone }]) =>
      row({
        id: `btn_${name}`,
        leading: icon,
        tone,
        title: title(),
        onTap: showPressedThen(() => show(name as SectionName)),
      }),
    ),
    { id: 'PageHome' },
  )

export default appointmentsScreen({
  part: 'information',
  load,
  inside: () => open && { title: sections[open].title(), close: function_anullbtn },
  reopenForm: typed => {
    open = typed[openSection]?.now as SectionName | undefined
  },
  view: () => profile && (open ? section(profile, open) : list()),
})
