// The user's profile: a form for the personal information, and a tab for the picture.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { Lang_txt_G, sexLabel } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, pressEffectMs } from '../core/navigation'
import { mergeAndSave } from '../core/request/mergeAndSave'
import { redrawScreen } from '../core/screen'
import { joinScreenParams } from '../core/screenParams'
import { persistent } from '../core/storage/stores'
import { avatar, button, card, field, loadingMessage, tabBar, tapHandlerWithPressEffect } from '../core/ui'
import { birthDateSelects, sexSelect } from '../core/ui/birthDate'
import { profileRequirements, requirement } from '../core/wire/configuration'
import { changePersonalInfoRequest, fetchPersonalInfoRequest, type PersonalInfo } from '../core/wire/settings'
import { fetchSettingsOrOpenMenu, settingsChangeOptions, settingsFooter } from './loadAndSaveSettings'
import { defineSettingsScreen, firstTab, requireAdminOrStaff, settingsHeader } from './settingsScreen'

/** Groups the day, month and year, so that the birth date is merged as a whole if it was changed on two phones. */
const groupBirthDate = ({ day, month, year, ...user }: PersonalInfo) => ({ ...user, birth: { day, month, year } })
type Profile = ReturnType<typeof groupBirthDate>

/** Displayed to guests, who have no profile. */
const emptyProfile: Profile = {
  id: '',
  firstName: '',
  name: '',
  sex: '',
  city: '',
  district: '',
  avatar: '',
  birth: { day: '', month: '', year: '' },
}

/** The profile as it was loaded, and with the user's changes. Undefined until it has loaded. */
let form: { loaded: Profile; edited: Profile } | undefined

const fetchProfile = async () => groupBirthDate(await fetchSettingsOrOpenMenu(fetchPersonalInfoRequest))

const editProfile = (loaded: Profile) => {
  form = { loaded, edited: { ...loaded, birth: { ...loaded.birth } } }
}

let currentTab: 'info' | 'avatar' = 'info'

// ---- The form ----

const requirements = profileRequirements.read(persistent.profileRequirements)
/** The servers can hide some fields, but guests always see all of them. */
const isRequested = (name: keyof typeof requirements) => {
  const isOptional = requirements[name] === requirement.optional
  const isRequired = requirements[name] === requirement.required
  return isGuest() || isOptional || isRequired
}

type SelectName = 'sex' | 'day' | 'month' | 'year'
const changedSelects = new Set<SelectName>()
/**
 * Until the user changes a list, it shows the saved value as a placeholder, because some saved values aren't among the options,
 * for example early years of birth.
 */
const valueIfChanged = (name: SelectName, value: string) => (changedSelects.has(name) ? value : '')

const textField = (
  profile: Profile,
  name: 'firstName' | 'name' | 'district',
  options: { id: string; label: string; hidden: boolean },
) =>
  field({
    ...options,
    value: profile[name],
    readonly: isGuest(),
    onInput: typed => {
      profile[name] = typed
    },
  })

const sexField = (profile: Profile) =>
  sexSelect({
    id: 'input_sex',
    savedText: sexLabel(profile.sex),
    value: valueIfChanged('sex', profile.sex),
    onChange: sex => {
      profile.sex = sex
      changedSelects.add('sex')
      redrawScreen()
    },
    disabled: isGuest(),
  })

const birthDateFields = (profile: Profile) =>
  birthDateSelects({
    selectIdPrefix: 'input_datenaissance',
    savedDate: profile.birth,
    selectedDate: {
      day: valueIfChanged('day', profile.birth.day),
      month: valueIfChanged('month', profile.birth.month),
      year: valueIfChanged('year', profile.birth.year),
    },
    onChange: (part, value) => {
      profile.birth[part] = value
      changedSelects.add(part)
      redrawScreen()
    },
    hidden: !isRequested('birthDate'),
    disabled: isGuest(),
  })

const saveProfile = async (editedProfile: Profile, loadedValues: Profile) => {
  const { mergedValues } = await mergeAndSave(changePersonalInfoRequest, {
    loadedValues,
    getEditedValues: () => editedProfile,
    fetchStoredValues: fetchProfile,
    toRequestValues: ({ birth, ...user }) => ({ person: { ...user, ...birth } }),
    options: settingsChangeOptions(),
  })
  // The user may have changed other fields on another phone.
  editProfile(mergedValues)
  redrawScreen()
  persistent.userName = `${mergedValues.firstName} ${mergedValues.name}`
}

const informationForm = (profile: Profile, loadedProfile: Profile) => html`
  ${textField(profile, 'firstName', { id: 'input_perinom', label: Lang_txt_G[txtG.firstName], hidden: !isRequested('firstName') })}
  ${textField(profile, 'name', { id: 'input_name', label: Lang_txt_G[txtG.lastName], hidden: !isRequested('name') })}
  ${isRequested('sex') ? sexField(profile) : nothing}
  ${birthDateFields(profile)}
  ${field({ id: 'input_city', label: Lang_txt_G[txtG.city], value: profile.city, readonly: true, hidden: isGuest() })}
  ${textField(profile, 'district', { id: 'input_district', label: Lang_txt_G[txtG.district], hidden: isGuest() })}
  ${settingsFooter(() => saveProfile(profile, loadedProfile))}`

// ---- The picture ----

const openCamera = (userId: string) => {
  const params = joinScreenParams('PAGE_avatar', userId)
  openScreen('Gistion_page_G1_PersonalInfo-avatar', { target: 'window', delayMs: pressEffectMs, params })
}

const changePictureButton = ({ id }: Profile) =>
  button(
    Lang_txt_G[txtG.edit],
    tapHandlerWithPressEffect(() => openCamera(id)),
    { id: 'id_Btnavatar', icon: 'camera' },
  )

/** `avatar` gets no name, so that users without a picture see the default picture instead of their initials. */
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
      firstTab({ icon: 'id', label: Lang_txt_G[txtG.generalInformation], active: currentTab === 'info' }),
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
  if (!form) return loadingMessage()
  return currentTab === 'avatar' ? pictureCard(form.edited) : informationForm(form.edited, form.loaded)
}

export default defineSettingsScreen({
  guards: [requireAdminOrStaff],
  load: async () => {
    editProfile(isGuest() ? emptyProfile : await fetchProfile())
  },
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.personalInformation])}
    ${tabs()}
    ${tabContent()}`,
})
