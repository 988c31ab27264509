// The settings menu, with the user's profile and the buttons to log out. The servers and the user's role in the account
// decide which rows are visible.
import { html, nothing } from 'lit-html'
import { accountKindLabel, currentAccount, currentAccountIdAndRole, isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { leaveAccount, logOutUser } from '../core/account/signInState'
import { GOTO_AccountDeletion, GOTO_PrivacyPolicy } from '../core/constants'
import { openExternalPage } from '../core/device/links'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, pressEffectMs } from '../core/navigation'
import { mainWindow } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { avatar, button, card, emptyState, type IconName, row, type Tone, uiText } from '../core/ui'
import { type Decoded, optional } from '../core/wire/codec'
import type { ScreenName } from '../core/wire/screenNames'
import { menuSwitches } from '../core/wire/settings'
import { defineSettingsScreen, settingsGroupHeading, settingsHeader } from './settingsScreen'

type Switches = Decoded<typeof menuSwitches>

// ---- The rows ----

interface MenuRow {
  id: string
  icon: IconName
  title: keyof typeof Lang_txt_G
  onTap: () => void
}

/** For `Gistion_page_G3`, for example, the id of the row is `page_G3`. */
const opens = (screen: ScreenName) => ({
  id: screen.replace('Gistion_', ''),
  onTap: () => openScreen(screen, { target: 'content', delayMs: pressEffectMs }),
})

const openPrivacyPolicy = () => openExternalPage(GOTO_PrivacyPolicy)
const shareApp = () => setTimeout(() => mainWindow().shareApp(), pressEffectMs)

const rows = {
  accountInfo: { ...opens('Gistion_page_G2_Info'), icon: 'building', title: txtG.accountInformation },
  payment: { ...opens('Gistion_page_G2_Payment'), icon: 'card', title: txtG.paymentInformation },
  pictures: { ...opens('Gistion_page_G2_LogoAvatar'), icon: 'image', title: txtG.profilePicture },
  staff: { ...opens('Gistion_page_G2_Supervisors'), icon: 'users', title: txtG.supervisors },

  personalInfo: { ...opens('Gistion_page_G1_PersonalInfo'), icon: 'user', title: txtG.personalInformation },
  contactInfo: { ...opens('Gistion_page_G1_ContactInfo'), icon: 'phone', title: txtG.contactInformation },
  accountProtection: { ...opens('Gistion_page_G1_AccountProtection'), icon: 'lock', title: txtG.accountProtection },
  hideAccount: { ...opens('Gistion_page_G1_HideAccount'), icon: 'eye-off', title: txtG.hideAccount },
  accountVerification: { ...opens('Gistion_page_G1_AccountVerification'), icon: 'shield', title: txtG.verifyAccount },

  appSettings: { ...opens('Gistion_page_G3'), icon: 'sliders', title: txtG.generalSettings },
  messages: { ...opens('Gistion_page_G4'), icon: 'mail', title: txtG.messagesAndNotices },
  support: { ...opens('Gistion_page_G5'), icon: 'help', title: txtG.technicalSupport },

  privacyPolicy: { id: 'page_P2', icon: 'file', title: txtG.privacyPolicy, onTap: openPrivacyPolicy },
  aboutUs: { ...opens('Gistion_page_P3'), icon: 'info', title: txtG.aboutUs },
  followUs: { ...opens('Gistion_page_P4'), icon: 'heart', title: txtG.followUs },
  questionsAndAnswers: { ...opens('Gistion_page_P5'), icon: 'message', title: txtG.questionsAndAnswers },
  share: { id: 'page_P6', icon: 'share', title: txtG.shareApp, onTap: shareApp },
  rating: { ...opens('Gistion_page_P7'), icon: 'star', title: txtG.rateApp },
  guide: { ...opens('Gistion_page_Guide'), id: 'page_P9', icon: 'book', title: txtG.guide },
} satisfies Record<string, MenuRow>
type RowName = keyof typeof rows

const hiddenFromGuests: RowName[] = [
  'payment',
  'staff',
  'contactInfo',
  'hideAccount',
  'accountVerification',
  'messages',
  'support',
]

const renderRow = ({ id, icon, title, onTap }: MenuRow, tone: Tone) =>
  row({ id, leading: icon, tone, title: Lang_txt_G[title], onTap })

// ---- The sections ----

/** Shows the rows that the servers have switched on. */
const menuSection = (tone: Tone, switches: Partial<Record<RowName, boolean>>, heading: unknown = nothing) => {
  const isVisible = (name: RowName) => switches[name] && !(isGuest() && hiddenFromGuests.includes(name))
  const visibleRows = (Object.keys(rows) as RowName[]).filter(isVisible)
  return html`${heading} ${visibleRows.length ? card(visibleRows.map(name => renderRow(rows[name], tone))) : nothing}`
}

/** Settings of the account, which all its staff share. In patient areas, they are hidden even from administrators. */
const accountSection = ({ accountRows }: Switches) => {
  const isPatientArea = currentAccount().kind === 'patientdentiste'
  if (isPatientArea || currentAccountIdAndRole().role !== 'admin') return nothing
  const heading = settingsGroupHeading(Lang_txt_G[txtG.accountSettings], { id: 'page_G2' })
  // The servers can hide the heading and still show the rows.
  return menuSection('teal', accountRows, accountRows.heading ? heading : nothing)
}

/** Settings of the user, which are the same in all their accounts. */
const userSection = ({ userRows: { heading: hasHeading, ...switches } }: Switches) => {
  const hasEnabledRows = Object.values(switches).includes(true)
  const heading = settingsGroupHeading(Lang_txt_G[txtG.userSettings], { id: 'page_G1' })
  return menuSection('orange', switches, hasHeading && hasEnabledRows ? heading : nothing)
}

const appSection = ({ appSettings, messages, support }: Switches) =>
  menuSection('violet', { appSettings, messages, support })

const informationSection = ({ informationRows }: Switches) => menuSection('blue', { ...informationRows, guide: true })

const sections = [accountSection, userSection, appSection, informationSection]

const deleteAccountRow = () =>
  row({
    id: 'page_P8',
    leading: 'trash',
    tone: 'red',
    title: Lang_txt_G[txtG.deleteAccount],
    onTap: () => openExternalPage(GOTO_AccountDeletion),
    // Replaces the arrow that rows usually have.
    trailing: '',
  })

// ---- The user ----

const missingText = '...'

const switchAccount = { fr: 'Changer de compte', ar: 'تغيير الحساب', en: 'Switch account' }

const exitButtons = () => html`
  <div id="page_LockLogout" class="profile_exits">
    ${button(localized(switchAccount), () => leaveAccount(), { id: 'id_Logout_CompteGeneral', kind: 'secondary', icon: 'users' })}
    ${button(Lang_txt_G[txtG.logOut], () => logOutUser(), { id: 'id_Logout_user', kind: 'secondary', icon: 'log-out' })}
  </div>`

const profileCard = () => {
  const { name: accountName, kind } = currentAccount()
  const { userName, userPicture, signInTime } = persistent
  const kindLabel = kind && accountKindLabel(kind)
  return card(
    [
      html`
        <div class="profile_user">
          ${avatar(userPicture)}
          <div>
            <strong>${userName || missingText}</strong>
            <small>${signInTime || missingText}</small>
            <p>${accountName || missingText}</p>
            <small>${kindLabel || missingText}</small>
          </div>
        </div>`,
      isGuest() ? nothing : exitButtons(),
    ],
    { class: 'settings_profile' },
  )
}

export default defineSettingsScreen({
  view: () => {
    const switches = optional(menuSwitches).read(persistent.menuSwitches)
    return html`
      ${settingsHeader(Lang_txt_G[txtG.generalSettings])}
      ${profileCard()}
      ${switches ? sections.map(section => section(switches)) : nothing}
      ${card(deleteAccountRow())}
      <p class="settings_version">${Lang_txt_G[txtG.version]}${persistent.versionNumber || '0.0.0'}</p>
      ${isGuest() ? guestFooter() : nothing}`
  },
})

/** Opens for settings that the app doesn't have yet. */
export const unavailableSettingScreen = defineSettingsScreen({
  view: () => [settingsHeader(uiText('unavailable')), emptyState('')],
})
