// What the servers know of the signed-in person, to be kept up to date by them. Their picture has a side of its own.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import { Function_Lang_sex, Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, runAfterTapFeedback } from '../core/navigation'
import { mergingForm } from '../core/request/mergingForm'
import { draw } from '../core/screen'
import { setScreenParams } from '../core/screenParams'
import { persistent } from '../core/storage/stores'
import { avatar, button, card, field, loadingState, pageFooter, showPressedThen, tabBar } from '../core/ui'
import { birthDateSelects, sexSelect } from '../core/ui/birthDate'
import { profileRequirements } from '../core/wire/configuration'
import {
  Gistion_G1_PersonalInfo_AutoLoding,
  Gistion_G1_PersonalInfo_edit,
  type PersonalInfo,
} from '../core/wire/settings'
import { fetchRecord, requireStaffRole, saveButton, settingsHead, settingsScreen } from './settingsScreen'

/** The parts of a birth date belong together. */
const whole = ({ day, month, year, ...person }: PersonalInfo) => ({ ...person, birth: { day, month, year } })
type Person = ReturnType<typeof whole>

const nobody: Person = {
  id: '',
  perinom: '',
  name: '',
  sex: '',
  city: '',
  district: '',
  avatar: '',
  birth: { day: '', month: '', year: '' },
}

let person: Person | undefined
const fetchPerson = async () => whole(await fetchRecord(Gistion_G1_PersonalInfo_AutoLoding))
const edit = mergingForm({ fetchStored: fetchPerson, getFormValues: () => person as Person })

/** What was chosen here stands there by its name; what was known before, as it was given. */
const chosen = new Set<string>()
const choice = (part: string, value: string) => (chosen.has(part) ? value : '')
let tab: 'info' | 'avatar' = 'info'

const requirements = profileRequirements.read(persistent.profileRequirements)
const isAsked = (name: keyof typeof requirements) => isGuest() || ['1', '2'].includes(requirements[name])

const entry = (of: Person, name: 'perinom' | 'name' | 'district', label: string, hidden: boolean) =>
  field({
    id: `input_${name}`,
    label,
    value: of[name],
    readonly: isGuest(),
    onInput: typed => {
      of[name] = typed
    },
    hidden,
  })

const form = (of: Person) => html`
  ${entry(of, 'perinom', Lang_txt_G[txtG.firstName], !isAsked('perinom'))}
  ${entry(of, 'name', Lang_txt_G[txtG.lastName], !isAsked('name'))}
  ${
    isAsked('sex')
      ? sexSelect({
          id: 'input_sex',
          savedText: Function_Lang_sex(of.sex),
          value: choice('sex', of.sex),
          onChange: sex => {
            of.sex = sex
            chosen.add('sex')
            draw()
          },
          disabled: isGuest(),
        })
      : nothing
  }
  ${birthDateSelects({
    selectIdPrefix: 'input_datenaissance',
    savedDate: of.birth,
    value: {
      day: choice('day', of.birth.day),
      month: choice('month', of.birth.month),
      year: choice('year', of.birth.year),
    },
    onChange: (part, value) => {
      of.birth[part] = value
      chosen.add(part)
      draw()
    },
    hidden: !isAsked('datenaissance'),
    disabled: isGuest(),
  })}
  ${field({ id: 'input_city', label: Lang_txt_G[txtG.city], value: of.city, readonly: true, hidden: isGuest() })}
  ${entry(of, 'district', Lang_txt_G[txtG.district], isGuest())}`

const save = (of: Person) =>
  saveButton(
    Gistion_G1_PersonalInfo_edit,
    send => edit.save(({ birth, ...person }) => ({ person: { ...person, ...birth } }), send),
    {
      onSaved: () => {
        persistent.userName = `${of.perinom} ${of.name}`
      },
    },
  )

const takePicture = (id: string) => () => {
  setScreenParams('PAGE_avatar', id)
  openScreen('Gistion_page_G1_PersonalInfo-avatar', { target: 'window', delayMs: 400 })
}

const picture = (of: Person) =>
  card(
    html`
      <h2>${Lang_txt_G[txtG.profilePicture]}</h2>
      ${avatar('', of.avatar)}
      ${isGuest() ? nothing : button(Lang_txt_G[txtG.edit], showPressedThen(takePicture(of.id)), { id: 'id_Btnavatar', icon: 'camera' })}`,
    { id: 'PAGE_avatar', class: 'settings_picture' },
  )

export default settingsScreen({
  guards: [requireStaffRole],
  load: async () => {
    person = isGuest() ? nobody : await fetchPerson()
    edit.setBaseline(person)
  },
  view: () => html`
    ${settingsHead(Lang_txt_G[txtG.personalInformation])}
    ${tabBar(
      [
        {
          id: 'idgoto_p1',
          icon: 'id',
          label: Lang_txt_G[txtG.generalInformation],
          active: tab === 'info',
          onTap: () => runAfterTapFeedback(reloadScreen),
        },
        {
          id: 'idgoto_p2',
          icon: 'user',
          label: Lang_txt_G[txtG.profilePicture],
          active: tab === 'avatar',
          onTap: () => {
            tab = 'avatar'
            draw()
          },
        },
      ],
      { label: Lang_txt_G[txtG.personalInformation], labelsBelow: true },
    )}
    ${!person ? loadingState() : tab === 'avatar' ? picture(person) : form(person)}
    ${person && tab === 'info' && !isGuest() ? pageFooter(save(person), { id: 'PAGE_edit' }) : nothing}`,
})
