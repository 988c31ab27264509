// The start screen of the appointments section. If the practice isn't linked to an account of the appointment service yet,
// the administrator selects an existing account or creates one.
import { html, nothing } from 'lit-html'
import './appointments.css'
import { currentAccount, currentAccountIdAndRole } from '../../core/account'
import { goBack, openShell } from '../../core/back'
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
import { type AppointmentsScreen, appointmentScreenTitles } from './sectionScreen'

const administratorScreens: AppointmentsScreen[] = ['comments', 'settings', 'information', 'websitelink']

const { account: practiceId, role } = currentAccountIdAndRole()
const isAllowed = hasAnyRight(currentUserRights(), appointmentRights.enter)

type AccountResponse = ResponseOf<typeof fetchAppointmentAccountRequest>
/** An account of the appointment service that may belong to the practice. */
type Candidate = AccountResponse['content'][number]

let response: AccountResponse | undefined
let canCreateAccount = false
let linkState: 'none' | 'sending' | 'linked' | 'failed' = 'none'

const isLinked = () => response?.code === appointmentAccountCodes.linked

const showNewAccountButton = () => {
  canCreateAccount = true
  redrawScreen()
}

/**
 * If the practice has no account at the appointment service yet, the response contains the accounts that may belong to
 * it. If all attempts fail, `onFailure` replaces the usual error handling, and the promise never resolves.
 */
const fetchAppointmentAccount = (onFailure?: () => void) =>
  sendRequest(
    fetchAppointmentAccountRequest,
    () => ({ practiceId, language: persistent.language, name: currentAccount().name }),
    { codes: [appointmentAccountCodes.linked, appointmentAccountCodes.notLinked], fallback: onFailure },
  )

const loadAppointmentAccount = async (onFailure?: () => void): Promise<void> => {
  response = await fetchAppointmentAccount(onFailure)
  redrawScreen()
  if (isLinked()) return
  // Give the administrator ten seconds to look for the practice among the existing accounts, if there are any.
  if (response.content.length > 0) setTimeout(showNewAccountButton, 10_000)
  else showNewAccountButton()
}

// ---- The section's screens ----

/** The list of appointments opens with today's appointments ("dateday"). */
const openAppointmentsScreen = (name: AppointmentsScreen): void => {
  const accountId = response?.account ?? ''
  if (name === 'appointmentlist') setScreenParams('RENDEZVOUS', accountId, 'dateday')
  else setScreenParams('RENDEZVOUS', accountId)
  const isQrScanner = name === 'qrlogin'
  openScreen(`HomeAplication_p5-${name}`, { target: isQrScanner ? 'window' : 'content', delayMs: pressEffectMs })
}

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

/** Links the practice permanently to an account of the appointment service. */
const linkPracticeToAccount = async (serviceAccountId: string): Promise<void> => {
  if (linkState !== 'none') return
  linkState = 'sending'
  redrawScreen()
  const { name, kind } = currentAccount()
  // The servers create a new account with these details. `more` is only sent for existing accounts.
  const newAccountDetails = { name, kind, city: persistent.city, more: undefined }
  const details = serviceAccountId === newAccountId ? newAccountDetails : noDetails
  const getValues = () => ({ practiceId, serviceAccountId, ...details })
  const { code } = await sendRequest(linkAppointmentAccountRequest, getValues, {
    codes: [linkAccountCodes.linked, linkAccountCodes.failed],
    // The shell opens this screen again, so that the administrator sees whether the practice is linked.
    fallback: openShell,
  })
  linkState = code === linkAccountCodes.linked ? 'linked' : 'failed'
  redrawScreen()
  // Show the result for two seconds.
  reloadScreen(2000)
}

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

/** Only shows the first line of the text, because the other lines ask the user to select an account. */
const notLinkedNotice = () => notice(lineBreaksToHtml(Lang_txt[txt.noLinkedAccount])[0])

const selectionNotice = () =>
  notice([lineBreaksToHtml(Lang_txt[txt.noLinkedAccount]), html`<br><strong>${permanentChoiceHint()}</strong>`])

const newAccountOffer = (isBelowCandidates: boolean) => html`
  ${isBelowCandidates ? html`<p class="new_account">${Lang_txt[txt.orCreateAccount]}</p>` : nothing}
  ${button(Lang_txt[txt.createAndConnect], () => linkPracticeToAccount(newAccountId), { id: 'popupmsgRendezvous_btn', icon: 'plus' })}`

const accountSelection = (candidates: Candidate[]) => {
  if (linkState === 'sending') return loadingMessage()
  if (linkState === 'linked') return emptyState(uiText('done'), 'img/svg/check3.svg')
  if (linkState === 'failed') return emptyState(uiText('refused'), 'img/svg/Close1.svg')
  const hasCandidates = candidates.length > 0
  return html`
    ${hasCandidates ? selectionNotice() : notLinkedNotice()}
    ${hasCandidates ? candidates.map(candidateCard) : notice(Lang_txt[txt.noMatchingAccount], 'orange')}
    ${canCreateAccount ? newAccountOffer(hasCandidates) : nothing}`
}

const content = () => {
  if (!isAllowed) return missingRightsMessage()
  if (!response) return loadingMessage()
  if (isLinked()) return tileGrid(screenTiles(response.counts), { id: 'page_HomeRendezvous' })
  return role === 'admin' ? accountSelection(response.content) : notLinkedNotice()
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
