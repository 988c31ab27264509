// The user's profile: a form for the personal information, and a tab for the picture.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { Lang_txt_G, sexLabel } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, pressEffectMs } from '../core/navigation'
import { redrawScreen } from '../core/screen'
import { joinScreenParams } from '../core/screenParams'
import { persistent } from '../core/storage/stores'
import { avatar, button, card, field, loadingMessage, tabBar, tapHandlerWithPressEffect } from '../core/ui'
import { birthDateSelects, sexSelect } from '../core/ui/birthDate'
import { profileRequirements, requirement } from '../core/wire/configuration'
import { changePersonalInfoRequest, fetchPersonalInfoRequest, type PersonalInfo } from '../core/wire/settings'
import { fetchSettingsOrOpenMenu, saveSettings, settingsFooter } from './loadAndSaveSettings'
import { defineSettingsScreen, firstTab, requireAdminOrStaff, settingsHeader } from './settingsScreen'

/** Displayed to guests, who have no profile. */
const emptyProfile: PersonalInfo = {
  id: '',
  firstName: '',
  name: '',
  sex: '',
  city: '',
  district: '',
  avatar: '',
  day: '',
  month: '',
  year: '',
}

/** With the user's changes. Undefined until it has loaded. */
let profile: PersonalInfo | undefined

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
  profile: PersonalInfo,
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

const sexField = (profile: PersonalInfo) =>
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

const birthDateFields = (profile: PersonalInfo) =>
  birthDateSelects({
    selectIdPrefix: 'input_datenaissance',
    savedDate: profile,
    selectedDate: {
      day: valueIfChanged('day', profile.day),
      month: valueIfChanged('month', profile.month),
      year: valueIfChanged('year', profile.year),
    },
    onChange: (part, value) => {
      profile[part] = value
      changedSelects.add(part)
      redrawScreen()
    },
    hidden: !isRequested('birthDate'),
    disabled: isGuest(),
  })

const saveProfile = async (person: PersonalInfo) => {
  await saveSettings(changePersonalInfoRequest, () => ({ person }))
  persistent.userName = `${person.firstName} ${person.name}`
}

const informationForm = (profile: PersonalInfo) => html`
  ${textField(profile, 'firstName', { id: 'input_perinom', label: Lang_txt_G[txtG.firstName], hidden: !isRequested('firstName') })}
  ${textField(profile, 'name', { id: 'input_name', label: Lang_txt_G[txtG.lastName], hidden: !isRequested('name') })}
  ${isRequested('sex') ? sexField(profile) : nothing}
  ${birthDateFields(profile)}
  ${field({ id: 'input_city', label: Lang_txt_G[txtG.city], value: profile.city, readonly: true, hidden: isGuest() })}
  ${textField(profile, 'district', { id: 'input_district', label: Lang_txt_G[txtG.district], hidden: isGuest() })}
  ${settingsFooter(() => saveProfile(profile))}`

// ---- The picture ----

const openCamera = (userId: string) => {
  const params = joinScreenParams('PAGE_avatar', userId)
  openScreen('Gistion_page_G1_PersonalInfo-avatar', { target: 'window', delayMs: pressEffectMs, params })
}

const changePictureButton = ({ id }: PersonalInfo) =>
  button(
    Lang_txt_G[txtG.edit],
    tapHandlerWithPressEffect(() => openCamera(id)),
    { id: 'id_Btnavatar', icon: 'camera' },
  )

const pictureCard = (profile: PersonalInfo) =>
  card(
    html`
      <h2>${Lang_txt_G[txtG.profilePicture]}</h2>
      ${avatar(profile.avatar)}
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
  if (!profile) return loadingMessage()
  return currentTab === 'avatar' ? pictureCard(profile) : informationForm(profile)
}

export default defineSettingsScreen({
  guards: [requireAdminOrStaff],
  load: async () => {
    profile = isGuest() ? emptyProfile : await fetchSettingsOrOpenMenu(fetchPersonalInfoRequest)
  },
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.personalInformation])}
    ${tabs()}
    ${tabContent()}`,
})
