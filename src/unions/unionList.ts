// The unions that an account can join.
import { html, nothing } from 'lit-html'
import './unions.css'
import { currentAccount, isGuest } from '../core/account'
import { guestFooter } from '../core/guest'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { longList } from '../core/lists/longList'
import { pullToRefresh } from '../core/lists/pullToRefresh'
import { function_MENU, menuTab } from '../core/menus'
import { ask } from '../core/request/ask'
import { defineScreen, draw, requireSectionAccess } from '../core/screen'
import { persistent } from '../core/storage/stores'
import {
  button,
  defaultAvatar,
  emptyState,
  type IconName,
  icon,
  liveText,
  loadingState,
  type StateIconKind,
  scrollToOpenedPart,
  stateIcon,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { notAllowedCode, successCode } from '../core/wire/responseCodes'
import {
  alreadyRequestedCode,
  joinableUnionKind,
  SYNDICATS_syndicatslist,
  SYNDICATS_syndicatslist_addAbonne,
  type Union,
} from '../core/wire/unions'
import { unionTabs } from './unionTabs'

const words = {
  fr: { join: 'Adhérer', waits: 'Demande envoyée', member: 'Vous êtes membre' },
  ar: { join: 'الانخراط', waits: 'تم إرسال الطلب', member: 'أنت عضو' },
  en: { join: 'Join', waits: 'Request sent', member: 'You are a member' },
}

const kind = joinableUnionKind(currentAccount().kind) ?? ''

let unions: Union[] | undefined

/** The ids of the unions whose cards are open. An open card can't be closed again. */
const opened = new Set<string>()

/** The membership request that is in progress, if any, and its state. */
let joining: { id: string; state: StateIconKind; text: string } | undefined

const fonction_goto = (id: string) => {
  opened.add(id)
  draw()
  scrollToOpenedPart(document.getElementById(`afiche_info_${id}`))
}

const load = async () => {
  unions = (await ask(SYNDICATS_syndicatslist, () => ({ kind }))).unions
}

/** Reloads the unions after the user has had time to read the outcome. */
const refresh = async () => {
  await load()
  joining = undefined
  draw()
}

const function_inscription = async ({ id, account }: Union) => {
  if (joining) return
  const tell = (state: StateIconKind, text: string) => {
    joining = { id, state, text }
    draw()
  }
  tell('ajax', Lang_txt[txt.requestingMembership])
  const { code, outcome } = await ask(SYNDICATS_syndicatslist_addAbonne, () => ({ kind, union: account }), {
    // A missing right, for example of guests, is left to the usual error message.
    codes: ({ code }) => code !== notAllowedCode,
  })
  if (code === alreadyRequestedCode) tell('off2', Lang_txt[txt.alreadyRequested])
  else if (code !== successCode) tell('erorr2', Lang_txt[txt.tryAgainLater])
  else if (outcome === outcomes.done) tell('on2', Lang_txt[txt.requestCompleted])
  else tell('off2', Lang_txt[txt.tryAgainLater])
  setTimeout(refresh, 1500)
}

/** The overlay on an open card: the button to join, or the state of the request. Members don't get one. */
const over = (union: Union) => {
  if (joining?.id === union.id) return html`${stateIcon(joining.state)} <p>${liveText(joining.text)}</p>`
  if (union.membership === '1') return html`${icon('clock', 28)} <p>${Lang_txt[txt.alreadyRequested]}</p>`
  return button(Lang_txt[txt.requestMembership], () => function_inscription(union), {
    id: `afiche_BTNinscription_${union.id}`,
    icon: 'user-plus',
    disabled: joining !== undefined,
  })
}

const isMember = ({ membership }: Union) => !['', '0', '1'].includes(membership)

/** Shows on each card whether the account can join the union, has asked to, or is a member. */
const mark = (union: Union) => {
  const [name, of]: [keyof typeof words.fr, IconName] = isMember(union)
    ? ['member', 'check-circle']
    : union.membership === '1'
      ? ['waits', 'clock']
      : ['join', 'user-plus']
  return html`<span class="union_mark ${name}">${icon(of, 18)} ${localized(words)[name]}</span>`
}

const unionCard = (union: Union) => {
  const { id, name, icon: picture, members } = union
  return html`
    <section id="afiche_${id}" class="union">
      <img src=${picture || defaultAvatar} alt="" loading="lazy">
      <button type="button" class="union_name" aria-expanded=${isMember(union) ? nothing : opened.has(id)} @click=${() => fonction_goto(id)}>
        <strong class="clamped">${name}</strong> ${mark(union)}
      </button>
      <span class="union_members"><span class="unseen">${Lang_txt[txt.members]}</span> ${members} ${icon('users', 18)}</span>
      ${opened.has(id) && !isMember(union) ? html`<div id="afiche_info_${id}" class="union_over">${over(union)}</div>` : nothing}
    </section>`
}

const list = () => {
  if (!unions) return loadingState()
  if (!unions.length) return emptyState(Lang_txt[txt.noResults])
  return longList(unions, unionCard, {
    dependsOn: ({ id }) => opened.has(id) && (joining ?? true),
  })
}

export default defineScreen({
  window: 'framed',
  menu: () => function_MENU(menuTab.more),
  guards: [requireSectionAccess(() => persistent.hasUnions === 'y')],
  load,
  view: () => html`
    ${unionTabs('Syndicats')}
    <div id="FORUM_list_div">${list()}</div>
    ${isGuest() ? guestFooter() : nothing}`,
  onFirstRender: pullToRefresh,
})
