// The start screen of the appointments section.
import { html } from 'lit-html'
import './appointments.css'
import { currentAccount, currentAccountIdAndRole } from '../../core/account/currentAccount'
import { hasAnyRight, missingRightsMessageWithAccountOffer } from '../../core/account/rights'
import { menuTab, sectionMenu } from '../../core/account/sectionMenu'
import { goBack } from '../../core/back'
import { requireSectionAccess } from '../../core/guards'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { openScreen, pressEffectMs } from '../../core/navigation'
import { refreshOnResume } from '../../core/request/refresh'
import { sendRequest } from '../../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../../core/screen'
import { joinScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { loadingMessage, pageHeader, tile, tileGrid } from '../../core/ui'
import { appointmentAccountCodes, fetchAppointmentAccountRequest } from '../../core/wire/appointments'
import { appointmentRights } from '../../core/wire/rights'
import type { ResponseOf } from '../../core/wire/verb'
import { accountSelection, notLinkedNotice, offerNewAccount } from './accountLink'
import { type AppointmentsScreen, appointmentScreenTitles } from './sectionScreen'

const administratorScreens: AppointmentsScreen[] = ['comments', 'settings', 'information', 'websitelink']

const { account: practiceId, role } = currentAccountIdAndRole()
const isAllowed = hasAnyRight(appointmentRights.enter)

/** If the practice has no account at the appointment service yet, `content` lists the accounts that may belong to it. */
let serviceAccount: ResponseOf<typeof fetchAppointmentAccountRequest> | undefined

const isLinked = () => serviceAccount?.code === appointmentAccountCodes.linked

/** If all attempts fail, `onFailure` replaces the usual error handling, and the promise never resolves. */
const loadAppointmentAccount = async (onFailure?: () => void): Promise<void> => {
  serviceAccount = await sendRequest(
    fetchAppointmentAccountRequest,
    () => ({ practiceId, language: persistent.language, name: currentAccount().name }),
    { codes: [appointmentAccountCodes.linked, appointmentAccountCodes.notLinked], fallback: onFailure },
  )
  redrawScreen()
  if (!isLinked()) offerNewAccount(serviceAccount.content)
}

/** The list of appointments opens with today's appointments ("dateday"). */
const openAppointmentsScreen = (name: AppointmentsScreen): void => {
  const accountId = serviceAccount?.account ?? ''
  const day = name === 'appointmentlist' ? ['dateday'] : []
  const params = joinScreenParams('RENDEZVOUS', accountId, ...day)
  const target = name === 'qrlogin' ? 'window' : 'content'
  openScreen(`HomeAplication_p5-${name}`, { target, delayMs: pressEffectMs, params })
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

const content = () => {
  if (!isAllowed) return missingRightsMessageWithAccountOffer()
  if (!serviceAccount) return loadingMessage()
  if (isLinked()) return tileGrid(screenTiles(serviceAccount.counts), { id: 'page_HomeRendezvous' })
  return role === 'admin' ? accountSelection(serviceAccount.content) : notLinkedNotice()
}

export default defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.more),
  guards: [requireSectionAccess(() => persistent.hasAppointments)],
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
export { loadAppointmentAccount as function_AutoLoding, openAppointmentsScreen as fonction_gotopage }
