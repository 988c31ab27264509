// The settings menu, with the user's profile and the buttons to log out. The servers and the user's role in the account
// decide which rows are visible.
import { html, nothing } from 'lit-html'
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

interface Entry {
  id: string
  text: string
  icon: IconName
  /** Whether the servers have switched the row on. */
  isEnabled: boolean
  hiddenFromGuests?: true
  /** Missing if the feature isn't available yet. The row then says so. */
  onTap?: () => void
}

interface Section {
  /** The colour of the icons. */
  tone: Tone
  /** The heading above the rows. The servers can hide it and still show the rows. */
  heading?: Pick<Entry, 'id' | 'text' | 'isEnabled'>
  /** Whether only the account's administrator sees the section. In patient areas, it is hidden even from administrators. */
  isForAdmin?: true
  entries: Entry[]
}

const openSetting = (screen: ScreenName) => () => openScreen(screen, { target: 'content', delayMs: pressEffectMs })

/** Settings of the account, which all its staff share. */
const accountSection = ({ ConfigCompteGeneral: switches }: Switches): Section => ({
  tone: 'teal',
  heading: {
    id: 'page_G2',
    text: Lang_txt_G[txtG.accountSettings],
    isEnabled: switches.heading,
  },
  isForAdmin: true,
  entries: [
    {
      id: 'page_G2_Info',
      text: Lang_txt_G[txtG.accountInformation],
      icon: 'building',
      isEnabled: switches.Info,
      onTap: openSetting('Gistion_page_G2_Info'),
    },
    {
      id: 'page_G2_Payment',
      text: Lang_txt_G[txtG.paymentInformation],
      icon: 'card',
      isEnabled: switches.Payment,
      hiddenFromGuests: true,
    },
    {
      id: 'page_G2_LogoAvatar',
      text: Lang_txt_G[txtG.profilePicture],
      icon: 'image',
      isEnabled: switches.LogoAvatar,
      onTap: openSetting('Gistion_page_G2_LogoAvatar'),
    },
    {
      id: 'page_G2_Supervisors',
      text: Lang_txt_G[txtG.supervisors],
      icon: 'users',
      isEnabled: switches.Supervisors,
      hiddenFromGuests: true,
      onTap: openSetting('Gistion_page_G2_Supervisors'),
    },
  ],
})

/** Settings of the user, which are the same in all their accounts. */
const userSection = ({ ConfigCompteUser: { heading, ...switches } }: Switches): Section => ({
  tone: 'orange',
  heading: {
    id: 'page_G1',
    text: Lang_txt_G[txtG.userSettings],
    // The heading isn't displayed if all its rows are switched off.
    isEnabled: heading && Object.values(switches).includes(true),
  },
  entries: [
    {
      id: 'page_G1_PersonalInfo',
      text: Lang_txt_G[txtG.personalInformation],
      icon: 'user',
      isEnabled: switches.PersonalInfo,
      onTap: openSetting('Gistion_page_G1_PersonalInfo'),
    },
    {
      id: 'page_G1_ContactInfo',
      text: Lang_txt_G[txtG.contactInformation],
      icon: 'phone',
      isEnabled: switches.ContactInfo,
      hiddenFromGuests: true,
      onTap: openSetting('Gistion_page_G1_ContactInfo'),
    },
    {
      id: 'page_G1_AccountProtection',
      text: Lang_txt_G[txtG.accountProtection],
      icon: 'lock',
      isEnabled: switches.AccountProtection,
      onTap: openSetting('Gistion_page_G1_AccountProtection'),
    },
    {
      id: 'page_G1_HideAccount',
      text: Lang_txt_G[txtG.hideAccount],
      icon: 'eye-off',
      isEnabled: switches.HideAccount,
      hiddenFromGuests: true,
      onTap: openSetting('Gistion_page_G1_HideAccount'),
    },
    {
      id: 'page_G1_AccountVerification',
      text: Lang_txt_G[txtG.verifyAccount],
      icon: 'shield',
      isEnabled: switches.AccountVerification,
      hiddenFromGuests: true,
    },
  ],
})

const appSection = (switches: Switches): Section => ({
  tone: 'violet',
  entries: [
    {
      id: 'page_G3',
      text: Lang_txt_G[txtG.generalSettings],
      icon: 'sliders',
      isEnabled: switches.ConfigApps,
      onTap: openSetting('Gistion_page_G3'),
    },
    {
      id: 'page_G4',
      text: Lang_txt_G[txtG.messagesAndNotices],
      icon: 'mail',
      isEnabled: switches.MSG,
      hiddenFromGuests: true,
    },
    {
      id: 'page_G5',
      text: Lang_txt_G[txtG.technicalSupport],
      icon: 'help',
      isEnabled: switches.Support,
      hiddenFromGuests: true,
    },
  ],
})

const informationSection = ({ SecondaryInfo: switches }: Switches): Section => ({
  tone: 'blue',
  entries: [
    {
      id: 'page_P2',
      text: Lang_txt_G[txtG.privacyPolicy],
      icon: 'file',
      isEnabled: switches.Privacy,
      onTap: () => openExternalPage(GOTO_PrivacyPolicy),
    },
    {
      id: 'page_P3',
      text: Lang_txt_G[txtG.aboutUs],
      icon: 'info',
      isEnabled: switches.WhoAreWe,
    },
    {
      id: 'page_P4',
      text: Lang_txt_G[txtG.followUs],
      icon: 'heart',
      isEnabled: switches.Follow,
      onTap: openSetting('Gistion_page_P4'),
    },
    {
      id: 'page_P5',
      text: Lang_txt_G[txtG.questionsAndAnswers],
      icon: 'message',
      isEnabled: switches.QuestionsAnswers,
    },
    {
      id: 'page_P6',
      text: Lang_txt_G[txtG.shareApp],
      icon: 'share',
      isEnabled: switches.Share,
      onTap: () => setTimeout(() => mainWindow().socialsharing_globalfonction(), pressEffectMs),
    },
    {
      id: 'page_P7',
      text: Lang_txt_G[txtG.rateApp],
      icon: 'star',
      isEnabled: switches.Evaluation,
    },
    {
      id: 'page_P9',
      text: Lang_txt_G[txtG.guide],
      icon: 'book',
      isEnabled: true,
      onTap: openSetting('Gistion_page_Guide'),
    },
  ],
})

const sections = [accountSection, userSection, appSection, informationSection]

const entryRow = ({ id, text, icon: leading, onTap }: Entry, tone: Tone) => {
  if (onTap) return row({ id, leading, tone, title: text, onTap })
  return row({
    id,
    leading,
    tone: 'grey',
    title: html`<span class="unavailable_setting">${text}</span>`,
    text: uiText('unavailable'),
  })
}

const menuSection = ({ tone, heading, isForAdmin, entries }: Section) => {
  const isPatientArea = currentAccount().kind === 'patientdentiste'
  const canManageAccount = currentAccountIdAndRole().role === 'admin' && !isPatientArea
  if (isForAdmin && !canManageAccount) return nothing
  const visibleEntries = entries.filter(entry => entry.isEnabled && !(isGuest() && entry.hiddenFromGuests))
  return html`
    ${heading?.isEnabled ? settingsGroupHeading(heading.text, { id: heading.id }) : nothing}
    ${visibleEntries.length ? card(visibleEntries.map(entry => entryRow(entry, tone))) : nothing}`
}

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
      ${switches ? sections.map(section => menuSection(section(switches))) : nothing}
      ${card(deleteAccountRow())}
      <p class="settings_version">${Lang_txt_G[txtG.version]}${persistent.versionNumber || '0.0.0'}</p>
      ${isGuest() ? guestFooter() : nothing}`
  },
})
