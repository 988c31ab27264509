// The text form of an item: the first of two steps for a new item, or an edit of an existing one.
import { html, nothing } from 'lit-html'
import './items.css'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { type PublisherTab, publisherTab } from '../core/menus'
import { mergingForm } from '../core/request/mergingForm'
import { defineScreen, draw, type Guard } from '../core/screen'
import { loadingState, notice, outcomeButton, pageFooter, pageHeader } from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import {
  handItem,
  type ItemScreenSuffix,
  loadForEdit,
  openItemScreen,
  ownListScreenName,
  requireItem,
  requireItemsEnabled,
  screenNameOf,
  selectedItemId,
} from './navigation'
import { newItemStepTitle } from './newItemStepTitle'
import type { ItemForm, OwnItem, Publication } from './publication'

const refusal = {
  fr: 'Votre saisie n’a pas été acceptée. Vérifiez-la, ou réessayez plus tard.',
  ar: 'لم يتم قبول ما كتبته. تحقق منه، أو أعد المحاولة لاحقا.',
  en: 'This wasn’t accepted. Check what you wrote, or try again later.',
}

/** If the new item has already been created, continues with its photos. */
const stillNew =
  (of: Publication): Guard =>
  () => {
    const id = selectedItemId()
    if (!id || id === 'new') return true
    openItemScreen(of, 'addFoto', { after: 100 })
    return false
  }

/** What differs between creating an item and editing one. */
interface Step {
  tab: PublisherTab
  title: () => unknown
  subtitle: unknown
  /** The label and icon of the submit button, and the screen that opens next. */
  label: () => string
  icon: 'chevron-right' | 'check'
  next: ItemScreenSuffix
  guards?: Guard[]
  /** True from the start for a new item. An edit can only be saved once something has been changed. */
  changed: boolean
  load: (form: ItemForm<OwnItem>) => unknown
  write: (form: ItemForm<OwnItem>) => Promise<WriteOutcome>
}

const words = (of: Publication, step: Step) => {
  const { kind, place } = of
  /** Created in `load`, because forms use the translated texts, which aren't loaded before. */
  let form: ItemForm<OwnItem>
  let loaded = false
  let { changed } = step
  let refused = false
  let tried = false

  const send = async () => {
    tried = true
    draw()
    const wrong = document.querySelector<HTMLElement>('.item_form [aria-invalid]')
    wrong?.focus()
    if (wrong) return
    const outcome = await step.write(form)
    refused = outcome === outcomes.refused || outcome === outcomes.nothingToDo
    draw()
    return outcome
  }

  const touched = () => {
    changed = true
    refused = false
    draw()
  }
  /** Ignores checkboxes, radio buttons and selects, because they update the form only at their `change` event. */
  const typed = ({ target }: Event) => {
    if ((target as Element).matches('textarea, input:not([type=checkbox], [type=radio])')) touched()
  }

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(step.tab),
    resultScreen: ownListScreenName(of),
    guards: [requireItem(of), ...(step.guards ?? []), requireItemsEnabled(of)],
    load: async () => {
      form = await (kind.form as () => Promise<ItemForm<OwnItem>>)()
      await step.load(form)
      loaded = true
    },
    view: () => {
      const ready = loaded && changed
      return html`
        ${pageHeader(step.title(), { subtitle: step.subtitle, back: goBack })}
        <div class="item_form" @input=${typed} @change=${touched}>
          ${loaded ? form.view(tried) : loadingState()}
        </div>
        ${
          loaded && form.closed?.()
            ? nothing
            : pageFooter([
                refused ? notice(localized(refusal), 'red') : nothing,
                outcomeButton(step.label(), send, {
                  id: ready ? 'idSaveGo' : 'idSave',
                  stateId: 'STATE_Btn_idSaveGo',
                  disabled: !ready,
                  afterOutcome: { [outcomes.done]: () => openItemScreen(of, step.next, { after: 0 }) },
                  icon: step.icon,
                }),
              ])
        }`
    },
  })
}

export const newItemScreen = (of: Publication) =>
  words(of, {
    tab: publisherTab.new,
    ...newItemStepTitle(1),
    label: () => Lang_txt_G[txtG.next],
    icon: 'chevron-right',
    next: 'addFoto',
    guards: [stillNew(of)],
    changed: true,
    load: form => form.load?.(),
    write: async form => {
      const sent = await form.add({ screenToCheck: screenNameOf(of, 'myarticle_e') })
      if (sent.outcome === outcomes.done) handItem(of, sent.id)
      return sent.outcome
    },
  })

export const editItemScreen = (of: Publication) => {
  const id = selectedItemId()
  let form: ItemForm<OwnItem>
  const edit = mergingForm({
    fetchStored: async () => {
      const now = await (of.kind.form as () => Promise<ItemForm<OwnItem>>)()
      now.fill(await loadForEdit(of, id))
      return now.values()
    },
    getFormValues: () => form.values(),
  })
  return words(of, {
    tab: publisherTab.own,
    title: () => Lang_txt[txt.editText],
    subtitle: `N° ${id}`,
    label: () => Lang_txt_G[txtG.save],
    icon: 'check',
    next: 'myarticle_afiche',
    changed: false,
    load: async filled => {
      form = filled
      form.fill(await loadForEdit(of, id))
      edit.setBaseline(form.values())
    },
    write: async () => {
      const outcome = await form.edit(id, edit.save)
      if (outcome === outcomes.nothingToDo) await loadForEdit(of, id)
      return outcome
    },
  })
}
