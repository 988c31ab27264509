// The user's profile: a form for the personal information, and a tab for the picture.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import { Lang_txt_G, sexLabel } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, pressEffectMs } from '../core/navigation'
import { createEditMerger } from '../core/request/mergingForm'
import { redrawScreen } from '../core/screen'
import { setScreenParams } from '../core/screenParams'
import { persistent } from '../core/storage/stores'
import { avatar, button, card, field, loadingMessage, pageFooter, tabBar, tapHandlerWithPressEffect } from '../core/ui'
import { birthDateSelects, sexSelect } from '../core/ui/birthDate'
import { profileRequirements } from '../core/wire/configuration'
import { changePersonalInfoRequest, fetchPersonalInfoRequest, type PersonalInfo } from '../core/wire/settings'
import {
  defineSettingsScreen,
  fetchSettings,
  requireAdminOrStaff,
  returnToFirstTab,
  saveMergedForm,
  settingsHeader,
  settingsSaveButton,
} from './settingsScreen'

/** Groups the day, month and year, so that the birth date is merged as a whole if it was changed on two phones. */
const groupBirthDate = ({ day, month, year, ...user }: PersonalInfo) => ({ ...user, birth: { day, month, year } })
type Profile = ReturnType<typeof groupBirthDate>

/** Displayed to guests, who have no profile. */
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
const fetchProfile = async () => groupBirthDate(await fetchSettings(fetchPersonalInfoRequest))
const form = createEditMerger({ fetchStoredValues: fetchProfile, getFormValues: () => loadedProfile as Profile })

let currentTab: 'info' | 'avatar' = 'info'

// ---- The form ----

const requirements = profileRequirements.read(persistent.profileRequirements)
/** Whether the form displays this field. The servers can hide some fields, but guests always see all fields. */
const isRequested = (name: keyof typeof requirements) => {
  const isOptional = requirements[name] === '1'
  const isRequired = requirements[name] === '2'
  return isGuest() || isOptional || isRequired
}

type SelectName = 'sex' | 'day' | 'month' | 'year'
/** The lists in which the user has selected a value since the screen opened. */
const changedSelects = new Set<SelectName>()
/**
 * Returns the selected value of a list, or '' if the user hasn't changed the list. An unchanged list shows the saved value as
 * a placeholder, because some saved values aren't among the options, for example early years of birth.
 */
const valueIfChanged = (name: SelectName, value: string) => (changedSelects.has(name) ? value : '')

/** Returns a field for the first name (`perinom`), the last name (`name`) or the district. Guests can't edit it. */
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

const selectSex = (profile: Profile, sex: string) => {
  profile.sex = sex
  changedSelects.add('sex')
  redrawScreen()
}

/** Returns the list from which the user selects their sex. */
const sexField = (profile: Profile) =>
  sexSelect({
    id: 'input_sex',
    // Displayed as a placeholder until the user selects an option.
    savedText: sexLabel(profile.sex),
    // Empty until the user selects an option, because the options may not contain the saved value.
    value: valueIfChanged('sex', profile.sex),
    onChange: sex => selectSex(profile, sex),
    disabled: isGuest(),
  })

const selectBirthDatePart = (profile: Profile, part: keyof Profile['birth'], value: string) => {
  profile.birth[part] = value
  changedSelects.add(part)
  redrawScreen()
}

const selectedBirthDate = ({ birth }: Profile) => ({
  day: valueIfChanged('day', birth.day),
  month: valueIfChanged('month', birth.month),
  year: valueIfChanged('year', birth.year),
})

/** Returns the three lists from which the user selects the day, month and year of their birth date. */
const birthDateFields = (profile: Profile) =>
  birthDateSelects({
    selectIdPrefix: 'input_datenaissance',
    savedDate: profile.birth,
    selectedDate: selectedBirthDate(profile),
    onChange: (part, value) => selectBirthDatePart(profile, part, value),
    hidden: !isRequested('datenaissance'),
    disabled: isGuest(),
  })

/** Returns the form for the personal information. Nobody can edit the city, and guests can't edit anything. */
const informationForm = (profile: Profile) => html`
  ${textField(profile, 'perinom', { label: Lang_txt_G[txtG.firstName], hidden: !isRequested('perinom') })}
  ${textField(profile, 'name', { label: Lang_txt_G[txtG.lastName], hidden: !isRequested('name') })}
  ${isRequested('sex') ? sexField(profile) : nothing}
  ${birthDateFields(profile)}
  ${field({ id: 'input_city', label: Lang_txt_G[txtG.city], value: profile.city, readonly: true, hidden: isGuest() })}
  ${textField(profile, 'district', { label: Lang_txt_G[txtG.district], hidden: isGuest() })}`

/** Returns the values for the request, which has separate fields for the day, month and year of the birth date. */
const toRequestValues = ({ birth, ...user }: Profile) => ({ person: { ...user, ...birth } })

/** Saves the personal information, and stores the user's name, which other screens display. */
const saveProfile = async (profile: Profile) => {
  // Also updates `profile`, because the user may have changed other fields on another phone. If the profile can't be saved,
  // `saveMergedForm` never resolves, so the stored name stays the same.
  await saveMergedForm(form, toRequestValues, changePersonalInfoRequest)
  persistent.userName = `${profile.perinom} ${profile.name}`
}

// ---- The picture ----

/** Opens the screen where the user takes a new profile picture. */
const openCamera = (userId: string) => {
  setScreenParams('PAGE_avatar', userId)
  openScreen('Gistion_page_G1_PersonalInfo-avatar', { target: 'window', delayMs: pressEffectMs })
}

const changePictureButton = ({ id }: Profile) =>
  button(
    Lang_txt_G[txtG.edit],
    tapHandlerWithPressEffect(() => openCamera(id)),
    { id: 'id_Btnavatar', icon: 'camera' },
  )

/**
 * Displays the user's picture and, except for guests, a button to replace it. `avatar` gets no name, so that users without a
 * picture see the default picture instead of their initials.
 */
const pictureCard = (profile: Profile) =>
  card(
    html`
      <h2>${Lang_txt_G[txtG.profilePicture]}</h2>
      ${avatar('', profile.avatar)}
      ${isGuest() ? nothing : changePictureButton(profile)}`,
    { id: 'PAGE_avatar', class: 'settings_picture' },
  )

// ---- The screen ----

/**
 * Returns the tabs for the personal information and for the picture. Tapping the first tab reloads the screen to show the
 * saved values.
 */
const tabs = () =>
  tabBar(
    [
      {
        id: 'idgoto_p1',
        icon: 'id',
        label: Lang_txt_G[txtG.generalInformation],
        active: currentTab === 'info',
        onTap: returnToFirstTab,
      },
      {
        id: 'idgoto_p2',
        icon: 'user',
        label: Lang_txt_G[txtG.profilePicture],
        active: currentTab === 'avatar',
        onTap: () => {
          currentTab = 'avatar'
          redrawScreen()
        },
      },
    ],
    { label: Lang_txt_G[txtG.personalInformation], labelsBelow: true },
  )

const tabContent = () => {
  if (!loadedProfile) return loadingMessage()
  return currentTab === 'avatar' ? pictureCard(loadedProfile) : informationForm(loadedProfile)
}

/** Returns the button that saves the form. The picture tab has no such button, because a new picture is saved at once. */
const footer = () => {
  const profile = loadedProfile
  const canSave = currentTab === 'info' && !isGuest()
  if (!profile || !canSave) return nothing
  const formButton = settingsSaveButton(() => saveProfile(profile))
  return pageFooter(formButton, { id: 'PAGE_edit' })
}

export default defineSettingsScreen({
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
