// What the servers know of the signed-in person, to be kept up to date by them. Their picture has a side of its own.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import { hand } from '../core/handOver'
import { Function_Lang_sex, Lang_txt_G } from '../core/langjs'
import { openScreen, reopen } from '../core/navigation'
import { edited } from '../core/request/edited'
import { draw } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { avatar, busyState, button, card, field, foot, pressed, tabBar } from '../core/ui'
import { birthDate, sexChoice } from '../core/ui/birthDate'
import {
  Gistion_G1_PersonalInfo_AutoLoding,
  Gistion_G1_PersonalInfo_edit,
  type PersonalInfo,
} from '../core/wire/settings'
import { profileFields } from '../core/wire/shell'
import { everybody, fetchRecord, saveButton, settingsHead, settingsScreen } from './settingsScreen'

const nobody: PersonalInfo = {
  id: '',
  perinom: '',
  name: '',
  sex: '',
  city: '',
  district: '',
  avatar: '',
  day: '',
  month: '',
  year: '',
}

let person: PersonalInfo | undefined
/** What was chosen in place of what is known. */
const chosen = { sex: '', day: '', month: '', year: '' }
let tab: 'info' | 'avatar' = 'info'

const asked = profileFields.read(persistent.LSL_GISTION__CompteUserinfoprincipe)
const isAsked = (name: keyof typeof asked) => isGuest() || ['1', '2'].includes(asked[name])

const choose = (part: keyof typeof chosen, value: string) => {
  chosen[part] = value
  draw()
}

const entry = (of: PersonalInfo, name: 'perinom' | 'name' | 'district', label: string, hidden: boolean) =>
  field({
    id: `input_${name}`,
    label,
    value: of[name],
    onInput: typed => {
      of[name] = typed
    },
    hidden,
  })

const form = (of: PersonalInfo) => html`
  ${entry(of, 'perinom', Lang_txt_G[54], !isAsked('perinom'))}
  ${entry(of, 'name', Lang_txt_G[55], !isAsked('name'))}
  ${
    isAsked('sex')
      ? sexChoice({
          id: 'input_sex',
          known: Function_Lang_sex(of.sex),
          value: chosen.sex,
          onChange: value => choose('sex', value),
        })
      : nothing
  }
  ${birthDate({
    choicesId: 'input_datenaissance',
    known: of,
    value: chosen,
    onChange: choose,
    hidden: !isAsked('datenaissance'),
  })}
  ${field({ id: 'input_city', label: Lang_txt_G[8], value: of.city, readonly: true, hidden: isGuest() })}
  ${entry(of, 'district', Lang_txt_G[97], isGuest())}`

const saved = ({ id, perinom, name, district, sex, day, month, year }: PersonalInfo) => ({
  id,
  perinom,
  name,
  district,
  sex,
  birth: { day, month, year },
})
const edit = edited(async () => saved(await fetchRecord(Gistion_G1_PersonalInfo_AutoLoding)))

/** The name on its way to the servers: the person may go on writing meanwhile. */
let sentName = ''

const save = (of: PersonalInfo) =>
  saveButton(
    Gistion_G1_PersonalInfo_edit,
    async again => {
      const { sex, day, month, year } = chosen
      const next = await edit.changes(
        saved({ ...of, sex: sex || of.sex, day: day || of.day, month: month || of.month, year: year || of.year }),
        again,
      )
      if (!next) return
      const { birth, ...person } = next
      sentName = `${person.perinom} ${person.name}`
      return { person: { ...person, ...birth } }
    },
    {
      onSaved: () => {
        edit.goesOn()
        if (sentName) persistent.LS_CompteUser_ID_PROFILE_perinomname = sentName
      },
    },
  )

const takePicture = (id: string) => () => {
  hand('PAGE_avatar', id)
  openScreen('Gistion_page_G1_PersonalInfo-avatar', { in: 'window', after: 400 })
}

const picture = (of: PersonalInfo) =>
  card(
    html`
      <h2>${Lang_txt_G[137]}</h2>
      ${avatar('', of.avatar)}
      ${isGuest() ? nothing : button(Lang_txt_G[99], pressed(takePicture(of.id)), { id: 'id_Btnavatar', icon: 'camera' })}`,
    { id: 'PAGE_avatar', class: 'settings_picture' },
  )

export default settingsScreen({
  checks: [everybody],
  load: async () => {
    person = isGuest() ? nobody : await fetchRecord(Gistion_G1_PersonalInfo_AutoLoding)
    edit.begins(saved(person))
  },
  view: () => html`
    ${settingsHead(Lang_txt_G[138])}
    ${tabBar(
      [
        { id: 'idgoto_p1', icon: 'id', label: Lang_txt_G[180], active: tab === 'info', onTap: () => reopen(400) },
        {
          id: 'idgoto_p2',
          icon: 'user',
          label: Lang_txt_G[137],
          active: tab === 'avatar',
          onTap: () => {
            tab = 'avatar'
            draw()
          },
        },
      ],
      { label: Lang_txt_G[138], below: true },
    )}
    ${!person ? busyState() : tab === 'avatar' ? picture(person) : form(person)}
    ${person && tab === 'info' && !isGuest() ? foot(save(person), { id: 'PAGE_edit' }) : nothing}`,
})
