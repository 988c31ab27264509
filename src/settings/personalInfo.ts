// The user's profile: a form for the personal information, and a tab for the picture.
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
import { fetchSettings, requireAdminOrStaff, saveButton, settingsHeader, settingsScreen } from './settingsScreen'

// The parts of the birth date are grouped, because `mergingForm` merges each value as a whole.
const groupBirthDate = ({ day, month, year, ...user }: PersonalInfo) => ({ ...user, birth: { day, month, year } })
type Profile = ReturnType<typeof groupBirthDate>

const emptyProfile: Profile = {
  id: '',
  perinom: '',
  name: '',
  sex: '',
  city: '',
  district: '',
  avatar: '',
  birth: { day: '', month: '', year: '' },
}

/** The values that the form displays. Undefined until they are loaded. */
let loadedProfile: Profile | undefined
const fetchProfile = async () => groupBirthDate(await fetchSettings(Gistion_G1_PersonalInfo_AutoLoding))
const form = mergingForm({ fetchStored: fetchProfile, getFormValues: () => loadedProfile as Profile })

let currentTab: 'info' | 'avatar' = 'info'

// ---- The form ----

const requirements = profileRequirements.read(persistent.profileRequirements)
/** Whether the form displays this field. For guests always, but they can't edit it. */
const isRequested = (name: keyof typeof requirements) => isGuest() || ['1', '2'].includes(requirements[name])

type SelectName = 'sex' | 'day' | 'month' | 'year'
const changedSelects = new Set<SelectName>()
/** Until the user changes a select, its value is empty, and its placeholder is the stored value as the servers sent it. */
const selectedValue = (name: SelectName, value: string) => (changedSelects.has(name) ? value : '')

const textField = (
  profile: Profile,
  name: 'perinom' | 'name' | 'district',
  { label, hidden }: { label: string; hidden: boolean },
) =>
  field({
    id: `input_${name}`,
    label,
    value: profile[name],
    readonly: isGuest(),
    onInput: typed => {
      profile[name] = typed
    },
    hidden,
  })

const sexField = (profile: Profile) =>
  sexSelect({
    id: 'input_sex',
    savedText: Function_Lang_sex(profile.sex),
    value: selectedValue('sex', profile.sex),
    onChange: sex => {
      profile.sex = sex
      changedSelects.add('sex')
      draw()
    },
    disabled: isGuest(),
  })

const birthDateFields = (profile: Profile) =>
  birthDateSelects({
    selectIdPrefix: 'input_datenaissance',
    savedDate: profile.birth,
    value: {
      day: selectedValue('day', profile.birth.day),
      month: selectedValue('month', profile.birth.month),
      year: selectedValue('year', profile.birth.year),
    },
    onChange: (part, value) => {
      profile.birth[part] = value
      changedSelects.add(part)
      draw()
    },
    hidden: !isRequested('datenaissance'),
    disabled: isGuest(),
  })

const informationForm = (profile: Profile) => html`
  ${textField(profile, 'perinom', { label: Lang_txt_G[txtG.firstName], hidden: !isRequested('perinom') })}
  ${textField(profile, 'name', { label: Lang_txt_G[txtG.lastName], hidden: !isRequested('name') })}
  ${isRequested('sex') ? sexField(profile) : nothing}
  ${birthDateFields(profile)}
  ${field({ id: 'input_city', label: Lang_txt_G[txtG.city], value: profile.city, readonly: true, hidden: isGuest() })}
  ${textField(profile, 'district', { label: Lang_txt_G[txtG.district], hidden: isGuest() })}`

const saveProfileButton = (profile: Profile) =>
  saveButton({
    verb: Gistion_G1_PersonalInfo_edit,
    save: send => form.save(({ birth, ...user }) => ({ person: { ...user, ...birth } }), send),
    onSaved: () => {
      persistent.userName = `${profile.perinom} ${profile.name}`
    },
  })

// ---- The picture ----

const openCamera = (userId: string) => {
  setScreenParams('PAGE_avatar', userId)
  openScreen('Gistion_page_G1_PersonalInfo-avatar', { target: 'window', delayMs: 400 })
}

const changePictureButton = ({ id }: Profile) =>
  button(
    Lang_txt_G[txtG.edit],
    showPressedThen(() => openCamera(id)),
    { id: 'id_Btnavatar', icon: 'camera' },
  )

const pictureCard = (profile: Profile) =>
  card(
    html`
      <h2>${Lang_txt_G[txtG.profilePicture]}</h2>
      ${avatar('', profile.avatar)}
      ${isGuest() ? nothing : changePictureButton(profile)}`,
    { id: 'PAGE_avatar', class: 'settings_picture' },
  )

// ---- The screen ----

const tabs = () =>
  tabBar(
    [
      {
        id: 'idgoto_p1',
        icon: 'id',
        label: Lang_txt_G[txtG.generalInformation],
        active: currentTab === 'info',
        onTap: () => runAfterTapFeedback(reloadScreen),
      },
      {
        id: 'idgoto_p2',
        icon: 'user',
        label: Lang_txt_G[txtG.profilePicture],
        active: currentTab === 'avatar',
        onTap: () => {
          currentTab = 'avatar'
          draw()
        },
      },
    ],
    { label: Lang_txt_G[txtG.personalInformation], labelsBelow: true },
  )

const tabContent = () => {
  if (!loadedProfile) return loadingState()
  return currentTab === 'avatar' ? pictureCard(loadedProfile) : informationForm(loadedProfile)
}

const footer = () => {
  if (!loadedProfile || currentTab !== 'info' || isGuest()) return nothing
  return pageFooter(saveProfileButton(loadedProfile), { id: 'PAGE_edit' })
}

export default settingsScreen({
  guards: [requireAdminOrStaff],
  load: async () => {
    loadedProfile = isGuest() ? emptyProfile : await fetchProfile()
    form.setBaseline(loadedProfile)
  },
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.personalInformation])}
    ${tabs()}
    ${tabContent()}
    ${footer()}`,
})
