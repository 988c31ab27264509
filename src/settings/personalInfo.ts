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
import {
  changePersonalInfoRequest,
  fetchPersonalInfoRequest,
  type PersonalInfo,
  personalInfoCodec,
} from '../core/wire/settings'
import { saveButton, saveSettings } from './saveSettings'
import {
  defineSettingsScreen,
  fetchSettingsOrOpenMenu,
  firstTab,
  requireAdminOrStaff,
  settingsHeader,
} from './settingsScreen'

/** As it was loaded. Undefined until then. */
let profile: PersonalInfo | undefined
/** What the user has typed or selected. */
const changes: Partial<PersonalInfo> = {}

let currentTab: 'info' | 'avatar' = 'info'

// ---- The form ----

const changeValue = (name: keyof PersonalInfo, value: string) => {
  changes[name] = value
  redrawScreen()
}

const saveProfile = async (profile: PersonalInfo) => {
  const person = { ...profile, ...changes }
  await saveSettings(changePersonalInfoRequest, () => ({ person }))
  persistent.userName = `${person.firstName} ${person.name}`
}

const requirements = profileRequirements.read(persistent.profileRequirements)
/** The servers can hide some fields, but guests always see all of them. */
const isRequested = (name: keyof typeof requirements) => {
  const isOptional = requirements[name] === requirement.optional
  const isRequired = requirements[name] === requirement.required
  return isGuest() || isOptional || isRequired
}

const informationForm = (profile: PersonalInfo) => {
  const textField = (name: 'firstName' | 'name' | 'district', id: string, label: string, hidden: boolean) =>
    field({
      id,
      label,
      hidden,
      value: changes[name] ?? profile[name],
      readonly: isGuest(),
      onInput: typed => changeValue(name, typed),
    })
  // Until the user changes a list, it shows the saved value as a placeholder, because some saved values aren't among the
  // options, for example early years of birth.
  const sexField = () =>
    sexSelect({
      id: 'input_sex',
      savedText: sexLabel(profile.sex),
      value: changes.sex ?? '',
      onChange: sex => changeValue('sex', sex),
      disabled: isGuest(),
    })
  const birthDateFields = birthDateSelects({
    selectIdPrefix: 'input_datenaissance',
    savedDate: profile,
    selectedDate: { day: '', month: '', year: '', ...changes },
    onChange: changeValue,
    hidden: !isRequested('birthDate'),
    disabled: isGuest(),
  })
  return html`
    ${textField('firstName', 'input_perinom', Lang_txt_G[txtG.firstName], !isRequested('firstName'))}
    ${textField('name', 'input_name', Lang_txt_G[txtG.lastName], !isRequested('name'))}
    ${isRequested('sex') ? sexField() : nothing}
    ${birthDateFields}
    ${field({ id: 'input_city', label: Lang_txt_G[txtG.city], value: profile.city, readonly: true, hidden: isGuest() })}
    ${textField('district', 'input_district', Lang_txt_G[txtG.district], isGuest())}
    ${saveButton(() => saveProfile(profile))}`
}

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
    // Guests have no profile, and see an empty form.
    profile = isGuest() ? personalInfoCodec.read('') : await fetchSettingsOrOpenMenu(fetchPersonalInfoRequest)
  },
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.personalInformation])}
    ${tabs()}
    ${tabContent()}`,
})
