// The page where the owner of an item sees its state, with the actions that are possible in that state.
import { html, nothing } from 'lit-html'
import './items.css'
import { currentAccess } from '../core/account'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { publisherTab } from '../core/menus'
import { reloadScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { ask } from '../core/request/ask'
import { removeScreensToCheck } from '../core/request/unanswered'
import { defineScreen } from '../core/screen'
import { shell } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import {
  button,
  card,
  factList,
  loadingState,
  notice,
  type Outcome,
  outcomeButton,
  pageFooter,
  uiText,
} from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import { type ItemState, itemStates } from '../core/wire/items'
import {
  leaveItem,
  openItemScreen,
  ownListScreenName,
  requireItem,
  requireItemsEnabled,
  screenNameOf,
  selectedItemId,
} from './navigation'
import { ownItemsNav } from './ownItemsNav'
import type { OwnItem, Publication } from './publication'
import { publicationStates } from './states'
import { leaveUnavailableItem } from './unavailableItem'

const words = {
  fr: {
    unseen: 'Personne d’autre ne le voit avant sa publication.',
    refused: 'Corrigez, puis publiez de nouveau.',
    waits: 'Modification possible après l’examen.',
    textStays:
      'Le texte ne peut pas être modifié dans l’application. Changez les photos et publiez de nouveau, ou supprimez l’annonce.',
    offline: 'Ne sera plus visible avant la prochaine publication',
  },
  ar: {
    unseen: 'لن يراه الآخرون قبل أن تنشره.',
    refused: 'صحّحه ثم انشره من جديد.',
    waits: 'ستتمكن من تعديله بعد المراجعة.',
    textStays: 'لا يمكن تعديل نصه في التطبيق. غيّر صوره وانشره من جديد، أو احذفه.',
    offline: 'لن يظهر للآخرين حتى تنشره من جديد',
  },
  en: {
    unseen: 'Nobody else sees this until you publish it.',
    refused: 'Correct it, then publish it again.',
    waits: 'You can change it once the review is over.',
    textStays: 'Its text can’t be changed in the app. Change its photos and publish it again, or delete it.',
    offline: 'Won’t be visible until you publish it again',
  },
}

const tones = { e: 'orange', n: 'teal', y: 'green' } as const

/** Undefined for a state that the app doesn't know. */
const stateOf = (item?: OwnItem) => itemStates.find(state => state === item?.state)

/** A notice with the item's state. Users who may change the item also read what they can do next. */
const standing = (item: OwnItem, mayChange: boolean, textStays: boolean) => {
  const state = stateOf(item)
  if (!state) return nothing
  const texts = localized(words)
  const textOf = { e: texts.unseen, n: textStays ? nothing : texts.waits, y: nothing }
  const [text, tone, title] =
    item.refused && state === 'e'
      ? ([texts[textStays ? 'textStays' : 'refused'], 'red', uiText('refused')] as const)
      : ([textOf[state], tones[state], publicationStates()[state].title] as const)
  const id = state === 'e' ? 'unpublished' : undefined
  return notice(mayChange ? text : nothing, tone, { id, title, needsAttention: false })
}

/** True for the item's author and the administrator, while they work in the account that the item belongs to. */
const isOwner = ({ ownerAccount, ownerUser }: OwnItem) => {
  const { account, role } = currentAccess()
  return ownerAccount === account && (role === 'admin' || ownerUser === persistent.userId)
}

/** The button stays as it is: the screen is about to change. */
const stay = () => {}

export const ownItemScreen = (of: Publication) => {
  const { kind, place } = of
  const { verbs, own } = kind
  const id = selectedItemId()
  let item: OwnItem | undefined
  const listOf = (state?: ItemState) => (state && own.list ? screenNameOf(of, `myarticle_${state}`) : undefined)
  removeScreensToCheck(itemStates.map(listOf))

  interface Action {
    request: () => Promise<{ outcome: WriteOutcome }>
    /** What to do after certain outcomes. After any other outcome, the page is reloaded. */
    follows: Partial<Record<WriteOutcome, () => unknown>>
  }

  const act =
    ({ request, follows }: Action) =>
    async (): Promise<Outcome | undefined> => {
      if (!id) return
      const { outcome } = await request()
      follows[outcome]?.()
      return outcome
    }

  const actionButton = (
    name: string,
    label: unknown,
    action: Action,
    style: Pick<NonNullable<Parameters<typeof outcomeButton>[2]>, 'kind' | 'icon'>,
  ) =>
    outcomeButton(html`${label}`, act(action), {
      id: name,
      stateId: `STATE_Btn_${name}`,
      afterOutcome: {
        [outcomes.refused]: reloadWithMessage,
        [outcomes.nothingToDo]: reloadScreen,
        ...Object.fromEntries(Object.keys(action.follows).map(key => [key, stay])),
      },
      ...style,
    })

  const publish: Action = {
    request: () => ask(verbs.Article_addFin, () => ({ id }), { screenToCheck: listOf('n') }),
    follows: {
      [outcomes.done]: () => {
        session.screenParams = ''
        if (own.list) openItemScreen(of, 'myarticle_n')
        else leaveItem()
      },
      [outcomes.nothingToDo]: leaveUnavailableItem,
    },
  }
  const remove: Action = {
    request: () => ask(verbs.myarticle_Dell, () => ({ id }), { screenToCheck: listOf(stateOf(item)) }),
    follows: { [outcomes.done]: leaveItem, [outcomes.nothingToDo]: leaveItem },
  }
  const change: Action = {
    request: () => ask(verbs.myarticle_Modifier, () => ({ id }), { screenToCheck: listOf('e') }),
    follows: {
      [outcomes.done]: () => {
        session.returnScreen = ''
        openItemScreen(of, 'myarticle_afiche', { id })
      },
    },
  }
  const again = () => reloadScreen(1000)

  const actions = ({ state, photo, renewable, end }: OwnItem) => html`
    <div class="own_actions">
      ${
        state === 'e'
          ? (own.editors?.() ??
            html`<div class="pair">
              ${button(Lang_txt[txt.editPhotos], () => openItemScreen(of, 'myarticle_EditFoto', { id }), {
                id: 'idEditFoto',
                kind: 'secondary',
                icon: 'images',
                // Where photos are optional, an item that was created without any can't get them later.
                hidden: kind.instead !== undefined && !photo,
              })}
              ${button(Lang_txt[txt.editText], () => openItemScreen(of, 'myarticle_EditTxt', { id }), {
                kind: 'secondary',
                icon: 'pencil',
              })}
            </div>`)
          : nothing
      }
      ${
        renewable && own.extend
          ? actionButton(
              'idADDTIMEGo',
              html`${Lang_txt[txt.extendAd]}<br><small>${Lang_txt[txt.adEndDate]} <span id="txt_dateDell">${end}</span></small>`,
              {
                request: () => own.extend?.(id) as Promise<{ outcome: WriteOutcome }>,
                follows: { [outcomes.done]: again, [outcomes.refused]: again, [outcomes.nothingToDo]: again },
              },
              { kind: 'secondary', icon: 'clock' },
            )
          : nothing
      }
      ${
        state === 'y'
          ? actionButton(
              'idModifierGo',
              html`${own.texts?.().change ?? Lang_txt[txt.editAd]}<br><small>${localized(words).offline}</small>`,
              change,
              { kind: 'secondary', icon: 'pencil' },
            )
          : nothing
      }
      ${actionButton('idDellGo', own.texts?.().remove ?? Lang_txt[txt.deleteAd], remove, { kind: 'danger', icon: 'trash' })}
    </div>
    ${state === 'e' ? pageFooter(actionButton('idSaveGo', Lang_txt[txt.publishAd], publish, { icon: 'send' })) : nothing}`

  const page = (item: OwnItem) => {
    const mayChange = isOwner(item)
    return [
      own.head?.(item),
      standing(item, mayChange, own.editors !== undefined),
      own.body(item, mayChange),
      item.end && !item.renewable
        ? card(factList([{ id: 'txt_dateDell', label: Lang_txt[txt.adEndDate], value: item.end }]))
        : nothing,
      mayChange ? actions(item) : nothing,
    ]
  }

  /** The state to mark in the navigation. With `around: 'states'`, its buttons only link to lists: none is marked. */
  const marked = () => (place.around === 'all' ? stateOf(item) : undefined)

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.own),
    resultScreen: ownListScreenName(of),
    guards: [of.notified === false ? requireItem(of) : requireItem(of, 'NOTIFICATION'), requireItemsEnabled(of)],
    parentScreen: () => listOf(stateOf(item)),
    load: async () => {
      item = await own.load(id, 'page')
      if (!item) await leaveUnavailableItem()
      else if (item.ownerAccount !== currentAccess().account) shell().offerOtherAccount?.()
    },
    view: () => html`
      ${ownItemsNav(of, { here: screenNameOf(of, 'myarticle_afiche'), state: marked() })}
      ${item ? page(item) : loadingState()}`,
  })
}
