// The start screen of the appointments section. If the practice isn't linked to an account of the appointment service yet,
// the administrator selects an existing account or creates one.
import { html, nothing } from 'lit-html'
import './appointments.css'
import { currentAccount, currentAccountIdAndRole } from '../../core/account'
import { goBack } from '../../core/back'
import { joinNonEmpty } from '../../core/formats/joinNonEmpty'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { menuTab, sectionMenu } from '../../core/menus'
import { missingRightsMessage } from '../../core/missingRightsMessage'
import { openScreen, pressEffectMs, reloadScreen } from '../../core/navigation'
import { refreshOnResume } from '../../core/request/refresh'
import { sendRequest } from '../../core/request/sendRequest'
import { currentUserRights, hasAnyRight } from '../../core/rights'
import { defineScreen, redrawScreen, requireSectionAccess } from '../../core/screen'
import { setScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import {
  avatar,
  button,
  card,
  emptyState,
  lineBreaksToHtml,
  loadingMessage,
  notice,
  pageHeader,
  row,
  tile,
  tileGrid,
  uiText,
} from '../../core/ui'
import { permanentChoiceHint } from '../../core/ui/permanentChoiceHint'
import {
  appointmentAccountCodes,
  fetchAppointmentAccountRequest,
  linkAccountCodes,
  linkAppointmentAccountRequest,
} from '../../core/wire/appointments'
import { appointmentRights } from '../../core/wire/rights'
import type { ResponseOf } from '../../core/wire/verb'
import { type AppointmentsScreen, appointmentScreenTitles, reloadShellAndScreen } from './sectionScreen'

/** The screens that only the administrator can open. */
const administratorScreens: AppointmentsScreen[] = ['comments', 'settings', 'information', 'websitelink']

const { account: practiceId, role } = currentAccountIdAndRole()
const isAllowed = hasAnyRight(currentUserRights(), appointmentRights.enter)

type AccountResponse = ResponseOf<typeof fetchAppointmentAccountRequest>
/** An account of the appointment service that may belong to the practice. */
type Candidate = AccountResponse['infodata'][number]

let response: AccountResponse | undefined
let canCreateAccount = false
/** The state of the request that links the practice to an account. */
let linkState: 'none' | 'sending' | 'linked' | 'failed' = 'none'

/** How long the button for creating an account stays hidden, so that the administrator first looks at the existing accounts. */
const candidateReadingMs = 10_000
/** How long the result of linking the practice to an account is displayed, before the screen reloads. */
const linkResultMs = 2000

const isLinked = () => response?.code === appointmentAccountCodes.linked

/** Shows the button for creating an account, below the existing accounts if there are any. */
const showNewAccountButton = () => {
  canCreateAccount = true
  redrawScreen()
}

/**
 * Shows the button for creating an account. If there are existing accounts, the button appears later, so that the
 * administrator first looks for the practice among them.
 */
const offerNewAccountBelow = (existingAccounts: Candidate[]) => {
  if (existingAccounts.length > 0) setTimeout(showNewAccountButton, candidateReadingMs)
  else showNewAccountButton()
}

/**
 * Requests the practice's account at the appointment service or, if there is none yet, the accounts that may belong to the
 * practice. If all attempts fail, `onFailure` replaces the usual error handling, and the promise never resolves.
 */
const fetchAppointmentAccount = (onFailure?: () => void) =>
  sendRequest(
    fetchAppointmentAccountRequest,
    () => ({ account: practiceId, language: persistent.language, name: currentAccount().name }),
    { codes: [appointmentAccountCodes.linked, appointmentAccountCodes.notLinked], fallback: onFailure },
  )

/**
 * Loads the practice's account at the appointment service, and shows the section's screens. If there is no account yet, lets
 * the administrator select or create one.
 */
const loadAppointmentAccount = async (onFailure?: () => void): Promise<void> => {
  response = await fetchAppointmentAccount(onFailure)
  redrawScreen()
  const { infodata: existingAccounts } = response
  if (!isLinked()) offerNewAccountBelow(existingAccounts)
}

// ---- The section's screens ----

/** Opens a screen of the section. The list of appointments opens with today's appointments ("dateday"). */
const openAppointmentsScreen = (name: AppointmentsScreen): void => {
  const accountId = response?.account ?? ''
  if (name === 'appointmentlist') setScreenParams('RENDEZVOUS', accountId, 'dateday')
  else setScreenParams('RENDEZVOUS', accountId)
  const isQrScanner = name === 'qrlogin'
  openScreen(`HomeAplication_p5-${name}`, { target: isQrScanner ? 'window' : 'content', delayMs: pressEffectMs })
}

/** Returns a tile for each screen that the user can open, with the number of items on that screen. */
const screenTiles = (counts: Record<string, string>) =>
  (Object.entries(appointmentScreenTitles()) as [AppointmentsScreen, string][])
    .filter(([name]) => role === 'admin' || !administratorScreens.includes(name))
    .map(([name, title]) =>
      tile({
        id: `pageclick_${name}`,
        icon: `photo/rendezvous/${name}.png`,
        label: title,
        labelId: `pageclick_${name}_t`,
        badge: counts[name] === '0' ? '' : counts[name],
        onTap: () => openAppointmentsScreen(name),
      }),
    )

// ---- Linking the practice to an account ----

/** Sent in place of an account's id to create a new account. */
const newAccountId = 'new'

/** Sent if the practice selects an existing account, which already has its details. "vide" stands for an empty value. */
const noDetails = { name: 'vide', kind: 'vide', city: 'vide', more: 'vide' }

/** Returns the details that the servers need to create a new account. */
const detailsOfNewAccount = () => {
  const { name, kind } = currentAccount()
  // The field `more` is only sent for existing accounts.
  return { name, kind, city: persistent.city, more: undefined }
}

/**
 * Links the practice permanently to an account of the appointment service. Shows the result for a moment, and then
 * reloads the screen.
 */
const linkPracticeToAccount = async (serviceAccountId: string): Promise<void> => {
  if (linkState !== 'none') return
  linkState = 'sending'
  redrawScreen()
  // If the id is `newAccountId`, the servers first create an account with these details.
  const details = serviceAccountId === newAccountId ? detailsOfNewAccount() : noDetails
  const getValues = () => ({ practiceId, serviceAccountId, ...details })
  const { code } = await sendRequest(linkAppointmentAccountRequest, getValues, {
    codes: [linkAccountCodes.linked, linkAccountCodes.failed],
    fallback: reloadShellAndScreen,
  })
  linkState = code === linkAccountCodes.linked ? 'linked' : 'failed'
  redrawScreen()
  reloadScreen(linkResultMs)
}

/** Returns a card for an account that may belong to the practice. Tapping the card links the practice to this account. */
const candidateCard = ({ id, name, city, district }: Candidate) =>
  card(
    row({
      leading: avatar(name),
      title: name,
      text: html`${joinNonEmpty(' / ', city, district)}<br><span class="candidate_choice">${Lang_txt[txt.pressToSelect]}</span>`,
      onTap: () => linkPracticeToAccount(id),
    }),
    { id: `afichePro_${id}` },
  )

/**
 * Returns a notice that the practice has no account. Only shows the first line of the text, because the other lines ask the
 * user to select an account.
 */
const notLinkedNotice = () => notice(lineBreaksToHtml(Lang_txt[txt.noLinkedAccount])[0])

const selectionNotice = () =>
  notice([lineBreaksToHtml(Lang_txt[txt.noLinkedAccount]), html`<br><strong>${permanentChoiceHint()}</strong>`])

const newAccountButton = () => {
  const createAccount = () => linkPracticeToAccount(newAccountId)
  return button(Lang_txt[txt.createAndConnect], createAccount, { id: 'popupmsgRendezvous_btn', icon: 'plus' })
}

/** Renders the accounts that may belong to the practice, or a notice that there are none. */
const candidateList = (candidates: Candidate[]) =>
  candidates.length > 0 ? candidates.map(candidateCard) : notice(Lang_txt[txt.noMatchingAccount], 'orange')

/**
 * Returns the button that creates an account. If existing accounts are listed above the button, a line of text says
 * that the user can also create a new one.
 */
const newAccountOffer = (isBelowCandidates: boolean) => html`
  ${isBelowCandidates ? html`<p class="new_account">${Lang_txt[txt.orCreateAccount]}</p>` : nothing}
  ${newAccountButton()}`

/**
 * Lets the administrator link the practice to an account of the appointment service: to one of the candidates, or to a new
 * account. Then shows whether this was successful.
 */
const accountSelection = (candidates: Candidate[]) => {
  if (linkState === 'sending') return loadingMessage()
  if (linkState === 'linked') return emptyState(uiText('done'), 'img/svg/check3.svg')
  if (linkState === 'failed') return emptyState(uiText('refused'), 'img/svg/Close1.svg')
  const hasCandidates = candidates.length > 0
  return html`
    ${hasCandidates ? selectionNotice() : notLinkedNotice()}
    ${candidateList(candidates)}
    ${canCreateAccount ? newAccountOffer(hasCandidates) : nothing}`
}

/**
 * Returns the tiles for the section's screens. If the practice has no account at the appointment service yet, the
 * administrator can select one, and other users see a notice.
 */
const content = () => {
  if (!isAllowed) return missingRightsMessage()
  if (!response) return loadingMessage()
  const { counts, infodata: accountsToSelect } = response
  if (isLinked()) return tileGrid(screenTiles(counts), { id: 'page_HomeRendezvous' })
  return role === 'admin' ? accountSelection(accountsToSelect) : notLinkedNotice()
}

export default defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.more),
  guards: [requireSectionAccess(() => persistent.hasAppointments === 'y')],
  load: async () => {
    if (!isAllowed) return
    await loadAppointmentAccount()
    // The tiles show how many items are waiting on each screen. These numbers may have changed when the app resumes.
    refreshOnResume(onFailure => {
      // Don't change the list of accounts while the administrator is selecting one.
      if (isLinked()) return loadAppointmentAccount(onFailure)
    })
  },
  view: () => html`
    ${pageHeader(Lang_txt[txt.appointments], { back: goBack })}
    ${content()}`,
})

// Exported under the names that the platform's documentation uses.
export {
  linkPracticeToAccount as fonction_selectcompte,
  loadAppointmentAccount as function_AutoLoding,
  openAppointmentsScreen as fonction_gotopage,
}
