// The settings menu, with the user's profile and the buttons to log out. The servers and the user's role in the account
// decide which rows are visible.
import { html, nothing, type TemplateResult } from 'lit-html'
import { accountKindLabel, currentAccount, currentAccountIdAndRole, isGuest } from '../core/account'
import { GOTO_AccountDeletion, GOTO_PrivacyPolicy } from '../core/constants'
import { openExternalPage } from '../core/device/links'
import { logOutButton, switchAccountButton } from '../core/exitButtons'
import { guestFooter } from '../core/guest'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, pressEffectMs } from '../core/navigation'
import { mainWindow } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { avatar, card, type IconName, row, type Tone, uiText } from '../core/ui'
import { type Decoded, optional } from '../core/wire/codec'
import type { ScreenName } from '../core/wire/screenNames'
import { menuSwitches } from '../core/wire/settings'
import { defineSettingsScreen, settingsGroupHeading, settingsHeader } from './settingsScreen'

type Switches = Decoded<typeof menuSwitches>
type TextNumber = keyof typeof Lang_txt_G

// ---- The rows ----

const menuRow = (id: string, leading: IconName, tone: Tone, title: TextNumber, onTap: () => void) =>
  row({ id, leading, tone, title: Lang_txt_G[title], onTap })

const openSetting = (screen: ScreenName) => openScreen(screen, { target: 'content', delayMs: pressEffectMs })

/** For `Gistion_page_G3`, for example, the id of the row is `page_G3`. */
const screenRow = (screen: ScreenName, icon: IconName, tone: Tone, title: TextNumber) =>
  menuRow(screen.replace('Gistion_', ''), icon, tone, title, () => openSetting(screen))

/** For features that don't exist yet. */
const unavailableRow = (id: string, leading: IconName, title: TextNumber) =>
  row({
    id,
    leading,
    tone: 'grey',
    title: html`<span class="unavailable_setting">${Lang_txt_G[title]}</span>`,
    text: uiText('unavailable'),
  })

// ---- The sections ----

const menuSection = (rows: (TemplateResult | false)[], heading: unknown = nothing) => {
  const visibleRows = rows.filter(Boolean)
  return html`${heading} ${visibleRows.length ? card(visibleRows) : nothing}`
}

/** Settings of the account, which all its staff share. In patient areas, they are hidden even from administrators. */
const accountSection = ({ accountRows }: Switches) => {
  const isPatientArea = currentAccount().kind === 'patientdentiste'
  if (isPatientArea || currentAccountIdAndRole().role !== 'admin') return nothing
  const { heading, accountInfo, payment, pictures, staff } = accountRows
  return menuSection(
    [
      accountInfo && screenRow('Gistion_page_G2_Info', 'building', 'teal', txtG.accountInformation),
      payment && !isGuest() && unavailableRow('page_G2_Payment', 'card', txtG.paymentInformation),
      pictures && screenRow('Gistion_page_G2_LogoAvatar', 'image', 'teal', txtG.profilePicture),
      staff && !isGuest() && screenRow('Gistion_page_G2_Supervisors', 'users', 'teal', txtG.supervisors),
    ],
    // The servers can hide the heading and still show the rows.
    heading ? settingsGroupHeading(Lang_txt_G[txtG.accountSettings], { id: 'page_G2' }) : nothing,
  )
}

/** Settings of the user, which are the same in all their accounts. */
const userSection = ({ userRows: { heading, ...switches } }: Switches) => {
  const { personalInfo, contactInfo, accountProtection, hideAccount, accountVerification } = switches
  const hasEnabledRows = Object.values(switches).includes(true)
  return menuSection(
    [
      personalInfo && screenRow('Gistion_page_G1_PersonalInfo', 'user', 'orange', txtG.personalInformation),
      contactInfo && !isGuest() && screenRow('Gistion_page_G1_ContactInfo', 'phone', 'orange', txtG.contactInformation),
      accountProtection && screenRow('Gistion_page_G1_AccountProtection', 'lock', 'orange', txtG.accountProtection),
      hideAccount && !isGuest() && screenRow('Gistion_page_G1_HideAccount', 'eye-off', 'orange', txtG.hideAccount),
      accountVerification && !isGuest() && unavailableRow('page_G1_AccountVerification', 'shield', txtG.verifyAccount),
    ],
    heading && hasEnabledRows ? settingsGroupHeading(Lang_txt_G[txtG.userSettings], { id: 'page_G1' }) : nothing,
  )
}

const appSection = ({ appSettings, messages, support }: Switches) =>
  menuSection([
    appSettings && screenRow('Gistion_page_G3', 'sliders', 'violet', txtG.generalSettings),
    messages && !isGuest() && unavailableRow('page_G4', 'mail', txtG.messagesAndNotices),
    support && !isGuest() && unavailableRow('page_G5', 'help', txtG.technicalSupport),
  ])

const openPrivacyPolicy = () => openExternalPage(GOTO_PrivacyPolicy)
const shareApp = () => setTimeout(() => mainWindow().socialsharing_globalfonction(), pressEffectMs)

const informationSection = ({ informationRows }: Switches) => {
  const { privacyPolicy, aboutUs, followUs, questionsAndAnswers, share, rating } = informationRows
  return menuSection([
    privacyPolicy && menuRow('page_P2', 'file', 'blue', txtG.privacyPolicy, openPrivacyPolicy),
    aboutUs && unavailableRow('page_P3', 'info', txtG.aboutUs),
    followUs && screenRow('Gistion_page_P4', 'heart', 'blue', txtG.followUs),
    questionsAndAnswers && unavailableRow('page_P5', 'message', txtG.questionsAndAnswers),
    share && menuRow('page_P6', 'share', 'blue', txtG.shareApp, shareApp),
    rating && unavailableRow('page_P7', 'star', txtG.rateApp),
    menuRow('page_P9', 'book', 'blue', txtG.guide, () => openSetting('Gistion_page_Guide')),
  ])
}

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

const profileCard = () => {
  const { name: accountName, kind } = currentAccount()
  const { userName, userPicture, signInTime } = persistent
  const kindLabel = kind && accountKindLabel(kind)
  return card(
    [
      html`
        <div class="profile_user">
          ${avatar(userName, userPicture)}
          <div>
            <strong>${userName || missingText}</strong>
            <small>${signInTime || missingText}</small>
            <p>${accountName || missingText}</p>
            <small>${kindLabel || missingText}</small>
          </div>
        </div>`,
      isGuest()
        ? nothing
        : html`
            <div id="page_LockLogout" class="profile_exits">
              ${switchAccountButton()} ${logOutButton()}
            </div>`,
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
