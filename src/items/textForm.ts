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
  type ItemScreenSuffix,
  itemScreenName,
  loadForEdit,
  openItemScreen,
  ownListScreenName,
  requireItem,
  requireItemsEnabled,
  selectedItemId,
  setItemParams,
} from './navigation'
import { newItemStepTitle } from './newItemStepTitle'
import type { ItemForm, OwnItem, Publication } from './publication'

const refusedText = {
  fr: 'Votre saisie n’a pas été acceptée. Vérifiez-la, ou réessayez plus tard.',
  ar: 'لم يتم قبول ما كتبته. تحقق منه، أو أعد المحاولة لاحقا.',
  en: 'This wasn’t accepted. Check what you wrote, or try again later.',
}

type Form = ItemForm<OwnItem>

const createForm = ({ kind }: Publication) => (kind.createForm as () => Promise<Form>)()

/** What differs between creating an item and editing one. */
interface FormStep {
  tab: PublisherTab
  title: () => unknown
  subtitle: unknown
  submitLabel: () => string
  submitIcon: 'chevron-right' | 'check'
  nextScreen: ItemScreenSuffix
  guards?: Guard[]
  /** True if the form can be submitted before the user has changed anything. */
  canSubmitUnchanged: boolean
  load: (form: Form) => unknown
  save: (form: Form) => Promise<WriteOutcome>
}

const textFormScreen = (publication: Publication, step: FormStep) => {
  /** Created in `load`, because forms use the translated texts, which aren't loaded before. */
  let form: Form
  let isLoaded = false
  let canSubmit = step.canSubmitUnchanged
  let isRefused = false
  let showsErrors = false

  const load = async () => {
    form = await createForm(publication)
    await step.load(form)
    isLoaded = true
  }

  const submit = async () => {
    showsErrors = true
    draw()
    const invalidField = document.querySelector<HTMLElement>('.item_form [aria-invalid]')
    if (invalidField) {
      invalidField.focus()
      return
    }
    const outcome = await step.save(form)
    isRefused = outcome === outcomes.refused || outcome === outcomes.nothingToDo
    draw()
    return outcome
  }

  const onFormChange = () => {
    canSubmit = true
    isRefused = false
    draw()
  }

  /** Ignores checkboxes, radio buttons and selects, because they update the form only at their `change` event. */
  const onFormInput = ({ target }: Event) => {
    const isTextField = (target as Element).matches('textarea, input:not([type=checkbox], [type=radio])')
    if (isTextField) onFormChange()
  }

  const submitButton = () => {
    const isEnabled = isLoaded && canSubmit
    return outcomeButton(step.submitLabel(), submit, {
      id: isEnabled ? 'idSaveGo' : 'idSave',
      stateId: 'STATE_Btn_idSaveGo',
      disabled: !isEnabled,
      afterOutcome: { [outcomes.done]: () => openItemScreen(publication, step.nextScreen, { delayMs: 0 }) },
      icon: step.submitIcon,
    })
  }

  return defineScreen({
    window: 'framed',
    menu: () => publication.place.menu(step.tab),
    resultScreen: ownListScreenName(publication),
    guards: [requireItem(publication), ...(step.guards ?? []), requireItemsEnabled(publication)],
    load,
    view: () => {
      const isClosed = isLoaded && form.isClosed?.()
      return html`
        ${pageHeader(step.title(), { subtitle: step.subtitle, back: goBack })}
        <div class="item_form" @input=${onFormInput} @change=${onFormChange}>
          ${isLoaded ? form.view(showsErrors) : loadingState()}
        </div>
        ${isClosed ? nothing : pageFooter([isRefused ? notice(localized(refusedText), 'red') : nothing, submitButton()])}`
    },
  })
}

/** If the new item has already been created, continues with its photos. */
const requireUncreatedItem =
  (publication: Publication): Guard =>
  () => {
    const id = selectedItemId()
    if (!id || id === 'new') return true
    openItemScreen(publication, 'addFoto', { delayMs: 100 })
    return false
  }

export const newItemScreen = (publication: Publication) =>
  textFormScreen(publication, {
    tab: publisherTab.new,
    ...newItemStepTitle(1),
    submitLabel: () => Lang_txt_G[txtG.next],
    submitIcon: 'chevron-right',
    nextScreen: 'addFoto',
    guards: [requireUncreatedItem(publication)],
    canSubmitUnchanged: true,
    load: form => form.loadForNewItem?.(),
    save: async form => {
      const { outcome, id } = await form.create({ screenToCheck: itemScreenName(publication, 'myarticle_e') })
      if (outcome === outcomes.done) setItemParams(publication, id)
      return outcome
    },
  })

export const editItemScreen = (publication: Publication) => {
  const id = selectedItemId()
  let displayedForm: Form

  const fillWithStoredItem = async (form: Form) => {
    form.fill(await loadForEdit(publication, id))
    return form.values()
  }

  const merging = mergingForm({
    // A second form converts the stored item into the values to save, and leaves the displayed form as it is.
    fetchStored: async () => fillWithStoredItem(await createForm(publication)),
    getFormValues: () => displayedForm.values(),
  })

  return textFormScreen(publication, {
    tab: publisherTab.own,
    title: () => Lang_txt[txt.editText],
    subtitle: `N° ${id}`,
    submitLabel: () => Lang_txt_G[txtG.save],
    submitIcon: 'check',
    nextScreen: 'myarticle_afiche',
    canSubmitUnchanged: false,
    load: async form => {
      displayedForm = form
      merging.setBaseline(await fillWithStoredItem(form))
    },
    save: async form => {
      const outcome = await form.update(id, merging.save)
      // If a colleague has submitted or deleted the item, opens its page, which says so.
      if (outcome === outcomes.nothingToDo) await loadForEdit(publication, id)
      return outcome
    },
  })
}
