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
import type { ItemForm, OwnItem, Publication, SaveChanges } from './publication'

const refusedText = {
  fr: 'Votre saisie n’a pas été acceptée. Vérifiez-la, ou réessayez plus tard.',
  ar: 'لم يتم قبول ما كتبته. تحقق منه، أو أعد المحاولة لاحقا.',
  en: 'This wasn’t accepted. Check what you wrote, or try again later.',
}

type Form = ItemForm<OwnItem>

/** Creates an empty form. All kinds that have these screens have a form. */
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

/** A screen with the form for an item's text. Once the text is saved, it opens the next screen. */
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

  /** Saves the form, or moves the focus to the first invalid field. */
  const submit = async () => {
    showsErrors = true
    draw()
    // The fields have marked themselves as invalid in `draw`.
    const invalidField = document.querySelector<HTMLElement>('.item_form [aria-invalid]')
    if (invalidField) {
      invalidField.focus()
      // Without an outcome, the button becomes ready again.
      return undefined
    }
    const outcome = await step.save(form)
    isRefused = outcome === outcomes.refused || outcome === outcomes.nothingToDo
    draw()
    return outcome
  }

  /** Enables the submit button, hides the message about refused text, and re-renders the screen. */
  const onFormChange = () => {
    canSubmit = true
    isRefused = false
    draw()
  }

  /** Re-renders the screen while the user types. Other controls update the form only at their `change` event. */
  const onFormInput = ({ target }: Event) => {
    const isTextField = (target as Element).matches('textarea, input:not([type=checkbox], [type=radio])')
    if (isTextField) onFormChange()
  }

  /**
   * The button that saves the form and opens the next screen. For an existing item, it's disabled until the user has
   * changed something.
   */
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

/**
 * Returns a guard for the first step of a new item. If the item has already been created, for example when the user
 * goes back, the guard opens the second step instead: the item's photos.
 */
const openPhotosIfCreated =
  (publication: Publication): Guard =>
  () => {
    const id = selectedItemId()
    if (!id || id === 'new') return true
    openItemScreen(publication, 'addFoto', { delayMs: 100 })
    return false
  }

/** The first step of creating an item: its text. */
export const newItemScreen = (publication: Publication) =>
  textFormScreen(publication, {
    tab: publisherTab.new,
    ...newItemStepTitle(1),
    submitLabel: () => Lang_txt_G[txtG.next],
    submitIcon: 'chevron-right',
    nextScreen: 'addFoto',
    guards: [openPhotosIfCreated(publication)],
    canSubmitUnchanged: true,
    load: form => form.loadForNewItem?.(),
    save: async form => {
      // If there is no response, the user can check in the list of drafts whether the item was created.
      const { outcome, id } = await form.create({ screenToCheck: itemScreenName(publication, 'myarticle_e') })
      // Select the new item for the next step.
      if (outcome === outcomes.done) setItemParams(publication, id)
      return outcome
    },
  })

/** The screen for editing an item's text. Saving keeps what colleagues have changed meanwhile. */
export const editItemScreen = (publication: Publication) => {
  const id = selectedItemId()
  /** Saves the user's changes, merged with those of colleagues. Defined once the item has loaded. */
  let saveChanges: SaveChanges

  /** Fills the form with the item that the servers have now, and returns the form's values. */
  const fillWithStoredItem = async (form: Form) => {
    form.fill(await loadForEdit(publication, id))
    return form.values()
  }

  /** Returns the values that the servers have now. Fills a new form, so that the displayed one keeps the typed text. */
  const fetchStoredValues = async () => fillWithStoredItem(await createForm(publication))

  /** Opens the item's page, which says what has happened, if a colleague has submitted or deleted the item. */
  const leaveIfNotEditable = () => loadForEdit(publication, id)

  return textFormScreen(publication, {
    tab: publisherTab.own,
    title: () => Lang_txt[txt.editText],
    subtitle: `N° ${id}`,
    submitLabel: () => Lang_txt_G[txtG.save],
    submitIcon: 'check',
    nextScreen: 'myarticle_afiche',
    canSubmitUnchanged: false,
    load: async form => {
      const merging = mergingForm({ fetchStored: fetchStoredValues, getFormValues: () => form.values() })
      merging.setBaseline(await fillWithStoredItem(form))
      saveChanges = merging.save
    },
    save: async form => {
      const outcome = await form.update(id, saveChanges)
      if (outcome === outcomes.nothingToDo) await leaveIfNotEditable()
      return outcome
    },
  })
}
