// Lists the unions that the current account can join.
import { html, nothing } from 'lit-html'
import './unions.css'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { lazyCardList } from '../core/lists/longList'
import { resolveIfUserStays } from '../core/request/screenContext'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import {
  button,
  defaultAvatar,
  emptyState,
  errorOutcome,
  icon,
  iconForRequestState,
  liveText,
  loadingMessage,
  type StateIconKind,
  scrollToExpandedElement,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { notAllowedCode, successCode } from '../core/wire/responseCodes'
import { alreadyRequestedCode, askToJoinUnionRequest, listUnionsRequest, type Union } from '../core/wire/unions'
import { unionKind, unionsScreen } from './unionsScreen'

const texts = {
  fr: { notMember: 'Adhérer', requested: 'Demande envoyée', member: 'Vous êtes membre' },
  ar: { notMember: 'الانخراط', requested: 'تم إرسال الطلب', member: 'أنت عضو' },
  en: { notMember: 'Join', requested: 'Request sent', member: 'You are a member' },
}

let unions: Union[] | undefined

/** The ids of the unions whose cards are open. Cards can't be closed again. */
const openedIds = new Set<string>()

/**
 * What the union's card shows in place of the join button while a request is in progress, and for a moment afterwards.
 * Meanwhile, the user can't ask another union.
 */
let currentRequest: { unionId: string; iconKind: StateIconKind; text: string } | undefined

const loadUnions = async () => {
  const response = await sendRequest(listUnionsRequest, () => ({ kind: unionKind }))
  unions = response.unions
}

const openUnionCard = (id: string): void => {
  openedIds.add(id)
  redrawScreen()
  scrollToExpandedElement(document.getElementById(`afiche_info_${id}`))
}

// ---- Asking to join ----

/**
 * Unlike `buttonWithStatus`, explains the outcome in a sentence, and shows it for a second longer. Then only the list is loaded
 * again and not the screen, so that the other cards stay open.
 */
const askToJoinUnion = async ({ id, account }: Union) => {
  if (currentRequest) return
  const showOnCard = (iconKind: StateIconKind, text: string) => {
    currentRequest = { unionId: id, iconKind, text }
    redrawScreen()
  }
  showOnCard('busy', Lang_txt[txt.requestingMembership])
  const { code, outcome } = await sendRequest(askToJoinUnionRequest, () => ({ kind: unionKind, union: account }), {
    // The card shows the outcome of every code except this one, for which `sendRequest` shows its usual message.
    codes: response => response.code !== notAllowedCode,
  })
  const wasRequestedBefore = code === alreadyRequestedCode
  // If the app has repeated the request, the outcome is `done` even if the servers say that there was an earlier one.
  if (outcome === outcomes.done && (code === successCode || wasRequestedBefore)) {
    showOnCard(outcomes.done, Lang_txt[txt.requestCompleted])
  } else if (wasRequestedBefore) {
    showOnCard(outcomes.refused, Lang_txt[txt.alreadyRequested])
  } else {
    showOnCard(code === successCode ? outcomes.refused : errorOutcome, Lang_txt[txt.tryAgainLater])
  }
  await resolveIfUserStays(new Promise(resolve => setTimeout(resolve, 1500)))
  await loadUnions()
  currentRequest = undefined
  redrawScreen()
}

// ---- Cards ----

const membershipIcons = { notMember: 'user-plus', requested: 'clock', member: 'check-circle' } as const

const membershipLabel = ({ membership }: Union) =>
  html`<span class="union_membership ${membership}">${icon(membershipIcons[membership], 18)} ${localized(texts)[membership]}</span>`

const openCardContent = (union: Union) => {
  if (currentRequest?.unionId === union.id) {
    return html`${iconForRequestState(currentRequest.iconKind, { isWhite: true })} <p>${liveText(currentRequest.text)}</p>`
  }
  if (union.membership === 'requested') return html`${icon('clock', 28)} <p>${Lang_txt[txt.alreadyRequested]}</p>`
  const isAnotherRequestInProgress = currentRequest !== undefined
  return button(Lang_txt[txt.requestMembership], () => askToJoinUnion(union), {
    id: `afiche_BTNinscription_${union.id}`,
    icon: 'user-plus',
    disabled: isAnotherRequestInProgress,
  })
}

const unionCard = (union: Union) => {
  const { id, name, icon: picture, members } = union
  // The cards of unions that the user has joined have nothing more to show.
  const canOpen = union.membership !== 'member'
  const isOpen = canOpen && openedIds.has(id)
  const title = html`<strong class="clamped">${name}</strong> ${membershipLabel(union)}`
  const titleButton = () =>
    html`<button type="button" class="union_name" aria-expanded=${isOpen} @click=${() => openUnionCard(id)}>${title}</button>`
  return html`
    <section id="afiche_${id}" class="union">
      <img src=${picture || defaultAvatar} alt="" loading="lazy">
      ${canOpen ? titleButton() : html`<div class="union_name">${title}</div>`}
      <span class="union_members"><span class="unseen">${Lang_txt[txt.members]}</span> ${members || 0} ${icon('users', 18)}</span>
      ${isOpen ? html`<div id="afiche_info_${id}" class="union_overlay">${openCardContent(union)}</div>` : nothing}
    </section>`
}

const unionList = () => {
  if (!unions) return loadingMessage()
  if (!unions.length) return emptyState(Lang_txt[txt.noResults])
  return lazyCardList(unions, unionCard, {
    // The buttons on all open cards are disabled during a request.
    rerenderOnChangeOf: ({ id }) => (openedIds.has(id) ? currentRequest : 'closed'),
  })
}

export default unionsScreen('unions', loadUnions, unionList)

// Exported under the names that the platform's documentation uses.
export { askToJoinUnion as function_inscription, openUnionCard as fonction_goto }
