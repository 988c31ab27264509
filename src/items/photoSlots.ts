// The photo slots of an item. A new item is submitted for review from here; an existing one only gets other photos.
import { html, nothing } from 'lit-html'
import './items.css'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { type PublisherTab, publisherTab } from '../core/menus'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { ask } from '../core/request/ask'
import { defineScreen, draw } from '../core/screen'
import { session } from '../core/storage/stores'
import {
  button,
  card,
  icon,
  loadingState,
  notice,
  outcomeButton,
  pageFooter,
  pageHeader,
  withLineBreaks,
} from '../core/ui'
import { photoLabel } from '../core/ui/photoLabel'
import { outcomes } from '../core/wire/codec'
import { type ItemVerbs, maxPhotos, uploadName } from '../core/wire/items'
import {
  loadForEdit,
  openItemScreen,
  ownListScreenName,
  requireItem,
  requireItemsEnabled,
  screenNameOf,
  selectedItemId,
} from './navigation'
import { newItemStepTitle } from './newItemStepTitle'
import type { Publication } from './publication'

/** What differs between adding photos to a new item and changing those of an existing one. */
interface Step {
  tab: PublisherTab
  title: () => unknown
  subtitle: unknown
  /** True for an existing item. If a colleague has submitted or deleted the item, another screen opens. */
  isOwn?: true
  /** Shown instead of the photo slots. */
  instead?: () => unknown
  /** Shown below the photo slots. `waits` is true until the photos are loaded. */
  end?: (waits: boolean) => unknown
}

const photos = (of: Publication, step: Step) => {
  const { kind, place } = of
  const id = selectedItemId()
  const count = of.slots?.() ?? maxPhotos
  /** The photos by slot. Undefined until loaded: until then no photo can be added, because its slot depends on them. */
  let taken: string[] | undefined
  let chosen: number | undefined

  const choose = (slot?: number) => {
    chosen = slot
    draw()
    document.querySelector('#div_Foto_divor, #listfoto_selcte')?.scrollIntoView({ block: 'center' })
  }

  /** Opens the camera or the photo library. An item's first photo always goes to slot 1, whichever slot was tapped. */
  const take = (slot: number, suffix: 'addFotoUP' | 'addFotoUPP') => () => {
    const target = taken?.[0] ? slot : 1
    openItemScreen(of, suffix, { id, slot: [target, uploadName(taken?.[target - 1] ?? '')], in: 'window' })
  }

  const slotOf = (slot: number) => {
    const address = taken?.[slot - 1]
    return html`
      <button type="button" class="slot" id="div_Foto_${slot}"
        aria-label="${Lang_txt[slot === 1 ? txt.defaultPhoto : txt.additionalPhotos]} ${slot}, ${photoLabel(address ? 'photo' : 'noPhoto')}" @click=${() => choose(slot)}>
        ${address ? html`<img src=${address} alt="">` : icon(slot === 1 ? 'camera' : 'plus', slot === 1 ? 40 : 24)}
      </button>`
  }

  /** The choice between camera and photo library, shown in place of what was tapped. */
  const sources = (slot: number, id: string) =>
    card(
      [
        button(photoLabel('takePhoto'), take(slot, 'addFotoUP'), { icon: 'camera' }),
        button(photoLabel('choosePhoto'), take(slot, 'addFotoUPP'), { icon: 'images' }),
        button(Lang_txt_G[txtG.cancel], () => choose(), { kind: 'quiet' }),
      ],
      { id },
    )

  const slots = () => html`
    <h2>${Lang_txt[txt.defaultPhoto]}</h2>
    ${chosen === 1 ? sources(1, 'div_Foto_divor') : slotOf(1)}
    ${count > 1 ? html`<h2>${Lang_txt[txt.additionalPhotos]}</h2>` : nothing}
    ${
      chosen && chosen > 1
        ? sources(chosen, 'listfoto_selcte')
        : html`<div class="slots" id="listfoto">${Array.from({ length: count - 1 }, (_, at) => slotOf(at + 2))}</div>`
    }`

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(step.tab),
    resultScreen: ownListScreenName(of),
    guards: [requireItem(of), requireItemsEnabled(of)],
    getCloseAction: () => (chosen ? () => choose() : undefined),
    load: async () => {
      const verb = kind.verbs.Article_addFoto_afiche as NonNullable<ItemVerbs['Article_addFoto_afiche']>
      const [{ photos }] = await Promise.all([ask(verb, () => ({ id })), step.isOwn && loadForEdit(of, id)])
      taken = photos ?? []
    },
    view: () => {
      const instead = step.instead?.()
      const waits = !instead && !taken
      return html`
        ${pageHeader(step.title(), { subtitle: step.subtitle, back: goBack })}
        ${waits ? loadingState() : (instead ?? slots())}
        ${step.end?.(waits)}`
    },
  })
}

export const newItemPhotosScreen = (of: Publication) => {
  const { kind } = of
  const id = selectedItemId()

  const finish = async () => {
    if (!id) return
    const { outcome } = await ask(kind.verbs.Article_addFin, () => ({ id }), {
      screenToCheck: screenNameOf(of, 'myarticle_n'),
    })
    if (outcome === outcomes.done) session.screenParams = ''
    if (outcome === outcomes.nothingToDo) (await import('../core/flashMessages')).showFlashMessage('gone')
    return outcome
  }

  return photos(of, {
    tab: publisherTab.new,
    ...newItemStepTitle(2),
    instead: () => kind.instead?.(draw),
    end: waits => [
      notice(withLineBreaks((kind.notes?.() ?? Lang_txt[txt.publicationRules]).trim()), 'teal', {
        title: Lang_txt[txt.remarks],
      }),
      pageFooter(
        outcomeButton(Lang_txt_G[txtG.save], finish, {
          id: 'idSaveGo',
          stateId: 'STATE_Btn_idSaveGo',
          icon: 'send',
          disabled: waits,
          afterOutcome: {
            [outcomes.done]: () => openItemScreen(of, 'myarticle_n', { after: 0 }),
            [outcomes.refused]: reloadWithMessage,
          },
        }),
      ),
    ],
  })
}

export const editPhotosScreen = (of: Publication) =>
  photos(of, {
    tab: publisherTab.own,
    title: () => Lang_txt[txt.editPhotos],
    subtitle: `N° ${selectedItemId()}`,
    isOwn: true,
  })
