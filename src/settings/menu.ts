// Where a person finds everything that can be set, and the ways out. Which rows there are is up to the servers, and to who
// the person is in the account.
import { html, nothing } from 'lit-html'
import { accountKindLabel, currentAccess, currentAccount, isGuest } from '../core/account'
import { GOTO_AccountDeletion, GOTO_PrivacyPolicy } from '../core/constants'
import { openExternalPage } from '../core/device/links'
import { logOutButton, switchAccountButton } from '../core/exitButtons'
import { guestFooter } from '../core/guest'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { shell } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { avatar, card, type IconName, row, showPressedThen, type Tone, uiText } from '../core/ui'
import { type Decoded, optional } from '../core/wire/codec'
import type { ScreenName } from '../core/wire/screenNames'
import { menuSwitches } from '../core/wire/settings'
import { heading, settingsHead, settingsScreen } from './settingsScreen'

type Switches = Decoded<typeof menuSwitches>

interface Entry {
  id: string
  text: string
  icon: IconName
  tone?: Tone
  shown: (on: Switches) => boolean
  guests?: false
  /** A screen, a page of the web site, or something that the shell does. What has none has no service yet. */
  opens?: ScreenName | { page: string } | (() => void)
}

interface Section {
  title?: { id: string; text: string; shown: (on: Switches) => boolean }
  /** Only the administrator sees it, and no patient. */
  ofAccount?: true
  entries: Entry[]
}

const sections = (): Section[] => [
  {
    title: { id: 'page_G2', text: Lang_txt_G[txtG.accountSettings], shown: on => on.ConfigCompteGeneral.heading },
    ofAccount: true,
    entries: [
      {
        id: 'page_G2_Info',
        text: Lang_txt_G[txtG.accountInformation],
        icon: 'building',
        shown: on => on.ConfigCompteGeneral.Info,
        opens: 'Gistion_page_G2_Info',
      },
      {
        id: 'page_G2_Payment',
        text: Lang_txt_G[txtG.paymentInformation],
        icon: 'card',
        shown: on => on.ConfigCompteGeneral.Payment,
        guests: false,
      },
      {
        id: 'page_G2_LogoAvatar',
        text: Lang_txt_G[txtG.profilePicture],
        icon: 'image',
        shown: on => on.ConfigCompteGeneral.LogoAvatar,
        opens: 'Gistion_page_G2_LogoAvatar',
      },
      {
        id: 'page_G2_Supervisors',
        text: Lang_txt_G[txtG.supervisors],
        icon: 'users',
        shown: on => on.ConfigCompteGeneral.Supervisors,
        guests: false,
        opens: 'Gistion_page_G2_Supervisors',
      },
    ],
  },
  {
    title: {
      id: 'page_G1',
      text: Lang_txt_G[txtG.userSettings],
      shown: ({ ConfigCompteUser: { heading, ...entries } }) => heading && Object.values(entries).includes(true),
    },
    entries: [
      {
        id: 'page_G1_PersonalInfo',
        text: Lang_txt_G[txtG.personalInformation],
        icon: 'user',
        shown: on => on.ConfigCompteUser.PersonalInfo,
        opens: 'Gistion_page_G1_PersonalInfo',
      },
      {
        id: 'page_G1_ContactInfo',
        text: Lang_txt_G[txtG.contactInformation],
        icon: 'phone',
        shown: on => on.ConfigCompteUser.ContactInfo,
        guests: false,
        opens: 'Gistion_page_G1_ContactInfo',
      },
      {
        id: 'page_G1_AccountProtection',
        text: Lang_txt_G[txtG.accountProtection],
        icon: 'lock',
        shown: on => on.ConfigCompteUser.AccountProtection,
        opens: 'Gistion_page_G1_AccountProtection',
      },
      {
        id: 'page_G1_HideAccount',
        text: Lang_txt_G[txtG.hideAccount],
        icon: 'eye-off',
        shown: on => on.ConfigCompteUser.HideAccount,
        guests: false,
        opens: 'Gistion_page_G1_HideAccount',
      },
      {
        id: 'page_G1_AccountVerification',
        text: Lang_txt_G[txtG.verifyAccount],
        icon: 'shield',
        shown: on => on.ConfigCompteUser.AccountVerification,
        guests: false,
      },
    ],
  },
  {
    entries: [
      {
        id: 'page_G3',
        text: Lang_txt_G[txtG.generalSettings],
        icon: 'sliders',
        shown: on => on.ConfigApps,
        opens: 'Gistion_page_G3',
      },
      {
        id: 'page_G4',
        text: Lang_txt_G[txtG.messagesAndNotices],
        icon: 'mail',
        shown: on => on.MSG,
        guests: false,
      },
      {
        id: 'page_G5',
        text: Lang_txt_G[txtG.technicalSupport],
        icon: 'help',
        shown: on => on.Support,
        guests: false,
      },
    ],
  },
  {
    entries: [
      {
        id: 'page_P2',
        text: Lang_txt_G[txtG.privacyPolicy],
        icon: 'file',
        shown: on => on.SecondaryInfo.Privacy,
        opens: { page: GOTO_PrivacyPolicy },
      },
      {
        id: 'page_P3',
        text: Lang_txt_G[txtG.aboutUs],
        icon: 'info',
        shown: on => on.SecondaryInfo.WhoAreWe,
      },
      {
        id: 'page_P4',
        text: Lang_txt_G[txtG.followUs],
        icon: 'heart',
        shown: on => on.SecondaryInfo.Follow,
        opens: 'Gistion_page_P4',
      },
      {
        id: 'page_P5',
        text: Lang_txt_G[txtG.questionsAndAnswers],
        icon: 'message',
        shown: on => on.SecondaryInfo.QuestionsAnswers,
      },
      {
        id: 'page_P6',
        text: Lang_txt_G[txtG.shareApp],
        icon: 'share',
        shown: on => on.SecondaryInfo.Share,
        opens: () => setTimeout(() => shell().socialsharing_globalfonction(), 400),
      },
      {
        id: 'page_P7',
        text: Lang_txt_G[txtG.rateApp],
        icon: 'star',
        shown: on => on.SecondaryInfo.Evaluation,
      },
      { id: 'page_P9', text: Lang_txt_G[txtG.guide], icon: 'book', shown: () => true, opens: 'Gistion_page_Guide' },
    ],
  },
]

const tap = (opens: NonNullable<Entry['opens']>) =>
  showPressedThen(() => {
    if (typeof opens === 'function') opens()
    else if (typeof opens === 'string') openScreen(opens, { target: 'content', delayMs: 400 })
    else openExternalPage(opens.page)
  })

const entryRow = ({ id, text, icon: name, tone, opens }: Omit<Entry, 'shown'>, trail?: unknown) =>
  opens
    ? row({ id, leading: name, tone, title: text, onTap: tap(opens), trailing: trail })
    : row({
        id,
        leading: name,
        tone: 'grey',
        title: html`<span class="no_service">${text}</span>`,
        text: uiText('unavailable'),
      })

const tones: Tone[] = ['teal', 'orange', 'violet', 'blue']

/** A row stands there when its own switch is on, whatever its heading does. */
const section = ({ title, ofAccount, entries }: Section, on: Switches, tone?: Tone) => {
  const { role } = currentAccess()
  if (ofAccount && (role !== 'admin' || currentAccount().kind === 'patientdentiste')) return nothing
  const shown = entries.filter(entry => entry.shown(on) && (entry.guests !== false || !isGuest()))
  return html`
    ${title?.shown(on) ? heading(title.text, { id: title.id }) : nothing}
    ${shown.length ? card(shown.map(entry => entryRow({ tone, ...entry }))) : nothing}`
}

const unknown = '...'

/** Who is signed in, and where. */
const profile = () => {
  const { name, kind } = currentAccount()
  const person = persistent.userName
  return card(
    [
      html`
        <div class="profile_person">
          ${avatar(person, persistent.userPicture)}
          <div>
            <strong>${person || unknown}</strong>
            <small>${persistent.signInTime || unknown}</small>
            <p>${name || unknown}</p>
            <small>${(kind && accountKindLabel(kind)) || unknown}</small>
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

export default settingsScreen({
  view: () => {
    const on = optional(menuSwitches).read(persistent.menuSwitches)
    return html`
      ${settingsHead(Lang_txt_G[txtG.generalSettings])}
      ${profile()}
      ${on ? sections().map((of, at) => section(of, on, tones[at])) : nothing}
      ${card(entryRow({ id: 'page_P8', text: Lang_txt_G[txtG.deleteAccount], icon: 'trash', tone: 'red', opens: { page: GOTO_AccountDeletion } }, ''))}
      <p class="settings_version">${Lang_txt_G[txtG.version]}${persistent.versionNumber || '0.0.0'}</p>
      ${isGuest() ? guestFooter() : nothing}`
  },
})
