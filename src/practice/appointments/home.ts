// The appointments of a practice: what is to do in each part of them, or the link to the practice's account there.
import { html, nothing } from 'lit-html'
import './appointments.css'
import { currentAccess, currentAccount } from '../../core/account'
import { goBack, onBackKeyDown3 } from '../../core/back'
import { joinNonEmpty } from '../../core/formats/joinNonEmpty'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { function_MENU, menuTab } from '../../core/menus'
import { openScreen, reloadScreen } from '../../core/navigation'
import { notAllowedState } from '../../core/notAllowedState'
import { ask } from '../../core/request/ask'
import { refreshOnResume } from '../../core/request/refresh'
import { hasAnyRight, permissions } from '../../core/rights'
import { defineScreen, draw, requireSectionAccess } from '../../core/screen'
import { setScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import {
  avatar,
  button,
  card,
  emptyState,
  loadingState,
  notice,
  pageHeader,
  row,
  tile,
  tileGrid,
  uiText,
  withLineBreaks,
} from '../../core/ui'
import { finalChoiceText } from '../../core/ui/finalChoiceText'
import {
  appointmentAccountCodes,
  linkAccountCodes,
  RENDEZVOUS,
  RENDEZVOUS_selectcompte,
} from '../../core/wire/appointments'
import { outcomes, type WriteOutcome } from '../../core/wire/codec'
import { appointmentRights } from '../../core/wire/rights'
import type { ResponseOf } from '../../core/wire/verb'
import { type AppointmentsPart, appointmentsParts } from './part'

/** These are the administrator's. */
const administrators: AppointmentsPart[] = ['comments', 'settings', 'information', 'websitelink']

const { account: practice, role } = currentAccess()
const allowed = hasAnyRight(permissions(), appointmentRights.enter)

let answer: ResponseOf<typeof RENDEZVOUS> | undefined
/** A new account is offered once the person had time to find their own among the others. */
let offersNew = false
let linking: 'no' | 'busy' | WriteOutcome = 'no'

const function_AutoLoding = async (fallback?: () => void) => {
  answer = await ask(
    RENDEZVOUS,
    () => ({ account: practice, language: persistent.language, name: currentAccount().name }),
    { codes: [appointmentAccountCodes.linked, appointmentAccountCodes.notLinked], fallback },
  )
  draw()
  if (answer.code !== appointmentAccountCodes.notLinked) return
  const offer = () => {
    offersNew = true
    draw()
  }
  if (answer.infodata.length) setTimeout(offer, 10_000)
  else offer()
}

// ---- The parts ----

const fonction_gotopage = (part: AppointmentsPart) => {
  const browserLogin = part === 'qrlogin'
  const day = part === 'appointmentlist' ? ['dateday'] : []
  setScreenParams('RENDEZVOUS', answer?.account ?? '', ...day)
  openScreen(`HomeAplication_p5-${part}`, { target: browserLogin ? 'window' : 'content', delayMs: 400 })
}

const partTiles = (counts: Record<string, string>) =>
  Object.entries(appointmentsParts())
    .filter(([part]) => role === 'admin' || !administrators.includes(part as AppointmentsPart))
    .map(([part, label]) =>
      tile({
        id: `pageclick_${part}`,
        icon: `photo/rendezvous/${part}.png`,
        label,
        labelId: `pageclick_${part}_t`,
        badge: counts[part] === '0' ? '' : counts[part],
        onTap: () => fonction_gotopage(part as AppointmentsPart),
      }),
    )

// ---- The link ----

const none = { name: 'vide', kind: 'vide', city: 'vide', more: 'vide' }

const fonction_selectcompte = async (chosen: string) => {
  if (linking !== 'no') return
  linking = 'busy'
  draw()
  const { name, kind } = currentAccount()
  const { code } = await ask(
    RENDEZVOUS_selectcompte,
    () => ({
      account: practice,
      chosen,
      ...(chosen === 'new' ? { name, kind, city: persistent.city, more: undefined } : none),
    }),
    { codes: [linkAccountCodes.linked, linkAccountCodes.failed], fallback: onBackKeyDown3 },
  )
  linking = code === linkAccountCodes.linked ? outcomes.done : outcomes.refused
  draw()
  reloadScreen(2000)
}

const candidate = ({ id, name, city, district }: NonNullable<typeof answer>['infodata'][number]) =>
  card(
    row({
      leading: avatar(name),
      title: name,
      text: html`${joinNonEmpty(' / ', city, district)}<br><span class="candidate_choice">${Lang_txt[txt.pressToSelect]}</span>`,
      onTap: () => fonction_selectcompte(id),
    }),
    { id: `afichePro_${id}` },
  )

/** The lines that follow ask to choose one of the accounts below. */
const unlinked = () => notice(withLineBreaks(Lang_txt[txt.noLinkedAccount])[0])

const linkPage = (candidates: NonNullable<typeof answer>['infodata']) => {
  if (linking === 'busy') return loadingState()
  if (linking === outcomes.done) return emptyState(uiText('done'), 'img/svg/check3.svg')
  if (linking === outcomes.refused) return emptyState(uiText('refused'), 'img/svg/Close1.svg')
  return html`
    ${candidates.length ? notice([withLineBreaks(Lang_txt[txt.noLinkedAccount]), html`<br><strong>${finalChoiceText()}</strong>`]) : unlinked()}
    ${candidates.length ? candidates.map(candidate) : notice(Lang_txt[txt.noMatchingAccount], 'orange')}
    ${
      offersNew
        ? html`
          ${candidates.length ? html`<p class="new_account">${Lang_txt[txt.orCreateAccount]}</p>` : nothing}
          ${button(Lang_txt[txt.createAndConnect], () => fonction_selectcompte('new'), { id: 'popupmsgRendezvous_btn', icon: 'plus' })}`
        : nothing
    }`
}

const content = () => {
  if (!allowed) return notAllowedState()
  if (!answer) return loadingState()
  if (answer.code === appointmentAccountCodes.linked)
    return tileGrid(partTiles(answer.counts), { id: 'page_HomeRendezvous' })
  return role === 'admin' ? linkPage(answer.infodata) : unlinked()
}

export default defineScreen({
  window: 'framed',
  menu: () => function_MENU(menuTab.more),
  guards: [requireSectionAccess(() => persistent.hasAppointments === 'y')],
  load: async () => {
    if (!allowed) return
    await function_AutoLoding()
    // Nobody's choice among the accounts changes under their hand.
    refreshOnResume(fallback => answer?.code === appointmentAccountCodes.linked && function_AutoLoding(fallback))
  },
  view: () => html`
    ${pageHeader(Lang_txt[txt.appointments], { back: goBack })}
    ${content()}`,
})
