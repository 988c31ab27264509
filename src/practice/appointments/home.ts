// The start screen of the appointments section. Its tiles appear once the practice is linked to an account of the appointment
// service. An administrator links it here.
import { html, nothing, type TemplateResult } from 'lit-html'
import './appointments.css'
import { currentAccount, currentAccountIdAndRole } from '../../core/account/currentAccount'
import { hasAnyRight } from '../../core/account/rights'
import { menuTab, sectionMenu } from '../../core/account/sectionMenu'
import { goBack, openShell } from '../../core/back'
import { joinNonEmpty } from '../../core/formats/strings'
import { requireSectionAccess } from '../../core/guards'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { openScreen, pressEffectMs, reloadScreen } from '../../core/navigation'
import { sendRequest } from '../../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../../core/screen'
import { joinScreenParams } from '../../core/screenParams'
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
import {
  appointmentAccountCodes,
  detailsOfExistingAccount,
  fetchAppointmentAccountRequest,
  linkAccountCodes,
  linkAppointmentAccountRequest,
} from '../../core/wire/appointments'
import { appointmentRights } from '../../core/wire/rights'
import type { ResponseOf } from '../../core/wire/verb'
import { type AppointmentsScreen, appointmentScreenTitles } from './appointmentsSection'

const { account: practiceId, role } = currentAccountIdAndRole()
const isAllowed = hasAnyRight(appointmentRights.enter)

/** If the practice has no account at the appointment service yet, `content` lists the accounts that may belong to it. */
let serviceAccount: ResponseOf<typeof fetchAppointmentAccountRequest> | undefined

const loadAppointmentAccount = async (): Promise<void> => {
  serviceAccount = await sendRequest(
    fetchAppointmentAccountRequest,
    () => ({ practiceId, language: persistent.language, name: currentAccount().name }),
    { codes: [appointmentAccountCodes.linked, appointmentAccountCodes.notLinked] },
  )
  // If there are accounts to select from, the administrator first has ten seconds to look for the practice among them.
  if (role === 'admin' && serviceAccount.content.length > 0) setTimeout(offerNewAccount, 10_000)
}

// ---- The tiles that open the other screens ----

const administratorScreens: AppointmentsScreen[] = ['comments', 'settings', 'information', 'websitelink']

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

/** The list of appointments opens with today's appointments ("dateday"). */
const openAppointmentsScreen = (name: AppointmentsScreen): void => {
  const day = name === 'appointmentlist' ? ['dateday'] : []
  const params = joinScreenParams('RENDEZVOUS', serviceAccount?.account ?? '', ...day)
  const target = name === 'qrlogin' ? 'window' : 'content'
  openScreen(`HomeAplication_p5-${name}`, { target, delayMs: pressEffectMs, params })
}

// ---- Linking the practice to an account ----

/** An account of the appointment service that may belong to the practice. */
type Candidate = ResponseOf<typeof fetchAppointmentAccountRequest>['content'][number]

let isNewAccountOffered = false
/** Replaces the accounts as soon as the administrator has selected one. */
let linkStatus: TemplateResult | undefined

const offerNewAccount = () => {
  isNewAccountOffered = true
  redrawScreen()
}

const notLinkedNotice = () => notice(lineBreaksToHtml(Lang_txt[txt.noLinkedAccount]))

const accountSelection = (candidates: Candidate[]) => html`
  ${notLinkedNotice()}
  ${candidates.length > 0 ? candidates.map(candidateCard) : notice(Lang_txt[txt.noMatchingAccount], 'orange')}
  ${isNewAccountOffered || candidates.length === 0 ? newAccountOffer() : nothing}`

const candidateCard = ({ id, name, city, district }: Candidate) =>
  card(
    row({
      leading: avatar(),
      title: name,
      text: html`${joinNonEmpty(' / ', city, district)}<br><span class="candidate_choice">${Lang_txt[txt.pressToSelect]}</span>`,
      onTap: () => linkPracticeToAccount(id),
    }),
    { id: `afichePro_${id}` },
  )

const newAccountOffer = () => html`
  <p class="new_account">${Lang_txt[txt.orCreateAccount]}</p>
  ${button(Lang_txt[txt.createAndConnect], () => linkPracticeToAccount(newAccountId), {
    id: 'popupmsgRendezvous_btn',
    icon: 'plus',
  })}`

/** Sent in place of an account's id to create a new account. */
const newAccountId = 'new'

/** The link is permanent. */
const linkPracticeToAccount = async (serviceAccountId: string): Promise<void> => {
  if (linkStatus) return
  linkStatus = loadingMessage()
  redrawScreen()
  const { name, kind } = currentAccount()
  const details = serviceAccountId === newAccountId ? { name, kind, city: persistent.city } : detailsOfExistingAccount
  const { code } = await sendRequest(
    linkAppointmentAccountRequest,
    () => ({ practiceId, serviceAccountId, ...details }),
    {
      codes: [linkAccountCodes.linked, linkAccountCodes.failed],
      // The shell opens this screen again, so that the administrator sees whether the practice is linked.
      fallback: openShell,
    },
  )
  const isLinked = code === linkAccountCodes.linked
  linkStatus = emptyState(uiText(isLinked ? 'done' : 'refused'), isLinked ? 'img/svg/check3.svg' : 'img/svg/Close1.svg')
  redrawScreen()
  // Then the screen shows the tiles or, if the link has failed, the accounts again.
  reloadScreen(2000)
}

// ---- The screen ----

const content = () => {
  if (!isAllowed) return nothing
  if (!serviceAccount) return loadingMessage()
  if (serviceAccount.code === appointmentAccountCodes.linked)
    return tileGrid(screenTiles(serviceAccount.counts), { id: 'page_HomeRendezvous' })
  return role === 'admin' ? (linkStatus ?? accountSelection(serviceAccount.content)) : notLinkedNotice()
}

export default defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.more),
  guards: [requireSectionAccess(() => persistent.hasAppointments)],
  load: async () => {
    if (isAllowed) await loadAppointmentAccount()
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
