// The form for an item's text, used to create a new item or to edit an existing one.
import { html, nothing } from 'lit-html'
import './items.css'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { redirectDelayMs } from '../core/navigation'
import { type PublisherTab, publisherTab } from '../core/publisherMenu'
import { createEditMerger } from '../core/request/mergingForm'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, type Guard, redrawScreen, type ScreenDefinition } from '../core/screen'
import { buttonWithStatus, loadingMessage, notice, pageFooter, pageHeader } from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import type { ItemVerbs } from '../core/wire/items'
import { requireItemsSectionAccess, requireSelectedItem } from './guards'
import { loadItemForEditing } from './loadItemForEditing'
import { openItemScreen, ownItemPage, ownItemsScreenName, selectedItemId, selectItemForNextScreen } from './navigation'
import { newItemStepTitle } from './newItemStepTitle'
import type { ItemForm, OwnItem, Publication } from './publication'
import type { ItemScreenSuffix } from './screens'

const refusedText = {
  fr: 'Votre saisie n’a pas été acceptée. Vérifiez-la, ou réessayez plus tard.',
  ar: 'لم يتم قبول ما كتبته. تحقق منه، أو أعد المحاولة لاحقا.',
  en: 'This wasn’t accepted. Check what you wrote, or try again later.',
}

type Form = ItemForm<OwnItem>

/** Every kind of item with a text form defines `createForm` and the requests for saving it. */
const createForm = ({ kind }: Publication) => (kind.createForm as () => Promise<Form>)()
const requests = ({ kind }: Publication) => kind.verbs as Required<ItemVerbs>

interface LoadedForm {
  form: Form
  save: () => Promise<WriteOutcome>
}

/** What differs between creating an item and editing one. */
interface FormStep {
  tab: PublisherTab
  title: () => unknown
  subtitle: unknown
  submitLabel: () => string
  submitIcon: 'chevron-right' | 'check'
  nextScreen: ItemScreenSuffix
  guards?: Guard[]
  /** True if the user can submit the form before changing anything, which shows the missing fields of an empty form. */
  canSubmitUnchanged: boolean
  load: () => Promise<LoadedForm>
}

const textFormScreen = (publication: Publication, step: FormStep) => {
  /** Created in `load`, because the translations that the form needs aren't available until then. */
  let loaded: LoadedForm | undefined
  let canSubmit = step.canSubmitUnchanged
  let isRefused = false
  let showsErrors = false

  /** Saves the form, or moves the focus to the first invalid field. */
  const submit = async () => {
    showsErrors = true
    // Marks the invalid fields.
    redrawScreen()
    const invalidField = document.querySelector<HTMLElement>('.item_form [aria-invalid]')
    if (invalidField) {
      invalidField.focus()
      // Returning undefined makes the button ready again.
      return undefined
    }
    const outcome = await loaded?.save()
    // If the item could no longer be edited, `save` would have opened its page. So `nothingToDo` also means a refusal.
    isRefused = outcome === outcomes.refused || outcome === outcomes.nothingToDo
    redrawScreen()
    return outcome
  }

  const onFormChange = () => {
    canSubmit = true
    isRefused = false
    redrawScreen()
  }

  /** Controls other than text fields, such as checkboxes, only update the form on `change`. */
  const onFormInput = ({ target }: Event) => {
    const isTextField = (target as Element).matches('textarea, input:not([type=checkbox], [type=radio])')
    if (isTextField) onFormChange()
  }

  const submitButton = () => {
    const isEnabled = loaded !== undefined && canSubmit
    return buttonWithStatus(step.submitLabel(), submit, {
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
    resultScreen: ownItemsScreenName(publication),
    guards: [requireSelectedItem(publication), ...(step.guards ?? []), requireItemsSectionAccess(publication)],
    load: async () => {
      loaded = await step.load()
    },
    view: () => {
      const isClosed = loaded?.form.isClosed?.()
      return html`
        ${pageHeader(step.title(), { subtitle: step.subtitle, back: goBack })}
        <div class="item_form" @input=${onFormInput} @change=${onFormChange}>
          ${loaded ? loaded.form.view(showsErrors) : loadingMessage()}
        </div>
        ${isClosed ? nothing : pageFooter([isRefused ? notice(localized(refusedText), 'red') : nothing, submitButton()])}`
    },
  })
}

/** Skips the text step if the item already exists, for example because the connection was lost before step 2 opened. */
const skipTextStepIfCreated =
  (publication: Publication): Guard =>
  () => {
    const id = selectedItemId()
    if (id === '' || id === 'new') return true
    openItemScreen(publication, 'addFoto', { delayMs: redirectDelayMs })
    return false
  }

export const textScreenForNewItem = (publication: Publication): ScreenDefinition =>
  textFormScreen(publication, {
    tab: publisherTab.new,
    ...newItemStepTitle(1),
    submitLabel: () => Lang_txt_G[txtG.next],
    submitIcon: 'chevron-right',
    nextScreen: 'addFoto',
    guards: [skipTextStepIfCreated(publication)],
    canSubmitUnchanged: true,
    load: async () => {
      const form = await createForm(publication)
      await form.prepareNewItem?.()
      const save = async () => {
        form.beforeCreate?.()
        const { outcome, id } = await sendRequest(
          requests(publication).create,
          () => form.toRequestValues(form.values()),
          { screenToCheck: ownItemsScreenName(publication) },
        )
        // Select the new item for the next step.
        if (outcome === outcomes.done) selectItemForNextScreen(publication, id)
        return outcome
      }
      return { form, save }
    },
  })

const loadFilledForm = async (publication: Publication, id: string) => {
  const form = await createForm(publication)
  form.fill(await loadItemForEditing(publication, id))
  return form
}

export const itemTextEditorScreen = (publication: Publication): ScreenDefinition => {
  const id = selectedItemId()
  return textFormScreen(publication, {
    tab: publisherTab.own,
    title: () => Lang_txt[txt.editText],
    subtitle: `N° ${id}`,
    submitLabel: () => Lang_txt_G[txtG.save],
    submitIcon: 'check',
    nextScreen: ownItemPage,
    canSubmitUnchanged: false,
    load: async () => {
      const form = await loadFilledForm(publication, id)
      const merger = createEditMerger({
        // Only a form can convert an item to form values. The displayed form contains what the user has typed, so fill
        // another one, which is never displayed.
        fetchStoredValues: async () => (await loadFilledForm(publication, id)).values(),
        getFormValues: () => form.values(),
      })
      // Read these values from the form and not from the item, because the form may display a value in another format.
      merger.setBaseline(form.values())
      const save = async () => {
        const outcome = await merger.save(
          mergedValues => ({ id, ...form.toRequestValues(mergedValues) }),
          getValues => sendRequest(requests(publication).editText, getValues),
        )
        // A colleague may have submitted or deleted the item. If so, its page opens, and this function never resolves.
        if (outcome === outcomes.nothingToDo) await loadItemForEditing(publication, id)
        return outcome
      }
      return { form, save }
    },
  })
}
