// The screens with the form for an item's text: one for new items, and one for drafts.
import { html, nothing } from 'lit-html'
import './items.css'
import { type PublisherTab, publisherTab } from '../core/account/publisherMenu'
import { goBack } from '../core/back'
import type { Guard } from '../core/guards'
import { Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { loadOrReloadScreen, redirectDelayMs } from '../core/navigation'
import { mergeAndSave } from '../core/request/mergeAndSave'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import { session } from '../core/storage/stores'
import {
  buttonWithStatus,
  labelWithScreenReaderText,
  loadingMessage,
  notice,
  pageFooter,
  pageHeader,
  partOfTotalText,
} from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import {
  itemParams,
  loadEditableItemOrLeave,
  openItemScreen,
  ownItemPage,
  ownItemsScreenName,
  requireItemsSectionAccess,
  requireSelectedItem,
  selectedItemId,
} from './navigation'
import type { CompletePublication, ItemForm } from './publication'
import type { ItemScreenSuffix } from './screens'

const refusedText = {
  fr: 'Votre saisie n’a pas été acceptée. Vérifiez-la, ou réessayez plus tard.',
  ar: 'لم يتم قبول ما كتبته. تحقق منه، أو أعد المحاولة لاحقا.',
  en: 'This wasn’t accepted. Check what you wrote, or try again later.',
}

interface LoadedForm {
  form: ItemForm
  save: () => Promise<WriteOutcome>
}

interface TextFormOptions {
  tab: PublisherTab
  title: () => unknown
  subtitle: unknown
  saveLabel: () => string
  saveIcon: 'chevron-right' | 'check'
  nextScreen: ItemScreenSuffix
  guards?: Guard[]
  /** True if the user can save the form before changing anything, which shows the missing fields of an empty form. */
  canSaveUnchanged: boolean
  load: () => Promise<LoadedForm>
}

const textFormScreen = (publication: CompletePublication, options: TextFormOptions): ScreenDefinition => {
  /** Created in `load`, because the translations that the form needs aren't available until then. */
  let loaded: LoadedForm | undefined
  let canSave = options.canSaveUnchanged
  let isRefused = false
  let showsErrors = false

  const onFormChange = () => {
    canSave = true
    isRefused = false
    redrawScreen()
  }

  /** Controls other than text fields, such as checkboxes, only update the form on `change`. */
  const onFormInput = ({ target }: Event) => {
    const isTextField = (target as Element).matches('textarea, input:not([type=checkbox], [type=radio])')
    if (isTextField) onFormChange()
  }

  const saveOrFocusInvalidField = async () => {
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
    // `nothingToDo` is also a refusal: if the item no longer existed, `save` would have opened another screen.
    isRefused = outcome === outcomes.refused || outcome === outcomes.nothingToDo
    redrawScreen()
    return outcome
  }

  const saveButton = () => {
    const isEnabled = loaded !== undefined && canSave
    return buttonWithStatus(options.saveLabel(), saveOrFocusInvalidField, {
      // The platform's documentation gives the button two ids.
      id: isEnabled ? 'idSaveGo' : 'idSave',
      stateId: 'STATE_Btn_idSaveGo',
      disabled: !isEnabled,
      afterOutcome: { [outcomes.done]: () => openItemScreen(publication, options.nextScreen, { delayMs: 0 }) },
      icon: options.saveIcon,
    })
  }

  return defineScreen({
    window: 'framed',
    menu: () => publication.place.menu(options.tab),
    retryScreen: ownItemsScreenName(publication),
    guards: [requireSelectedItem(publication), ...(options.guards ?? []), requireItemsSectionAccess(publication)],
    load: async () => {
      loaded = await options.load()
    },
    view: () => {
      const isClosed = loaded?.form.isClosed?.()
      return html`
        ${pageHeader(options.title(), { subtitle: options.subtitle, back: goBack })}
        <div class="item_form" @input=${onFormInput} @change=${onFormChange}>
          ${loaded ? loaded.form.view(showsErrors) : loadingMessage()}
        </div>
        ${isClosed ? nothing : pageFooter([isRefused ? notice(localized(refusedText), 'red') : nothing, saveButton()])}`
    },
  })
}

// ---- A new item ----
//
//   screen        file              what happens                         what opens next
//   add           textForm.ts       saves the text as a draft            addFoto
//   addFoto       photoSlots.ts     submits the draft for review         the list of items under review
//   addFotoUP(P)  addItemPhoto.ts   adds a photo to the selected slot    addFoto again

/** Skips this step if the item already exists, for example because the connection was lost before step 2 opened. */
const skipTextIfCreated =
  (publication: CompletePublication): Guard =>
  () => {
    const id = selectedItemId()
    if (id === '' || id === 'new') return true
    openItemScreen(publication, 'addFoto', { delayMs: redirectDelayMs })
    return false
  }

export const newItemTextScreen = (publication: CompletePublication): ScreenDefinition =>
  textFormScreen(publication, {
    tab: publisherTab.new,
    title: () => labelWithScreenReaderText(Lang_txt[txt.createNew], partOfTotalText(1, 2)),
    // Screen readers already read "1 of 2" in the title.
    subtitle: html`<span aria-hidden="true">1/2</span>`,
    saveLabel: () => Lang_txt_G[txtG.next],
    saveIcon: 'chevron-right',
    nextScreen: 'addFoto',
    guards: [skipTextIfCreated(publication)],
    canSaveUnchanged: true,
    load: async () => {
      const { createForm, requests } = publication.kind
      const form = await loadOrReloadScreen(createForm())
      const save = async () => {
        form.storePreview?.()
        const { outcome, id } = await sendRequest(requests.create, () => form.toRequestValues(form.values()), {
          screenToCheck: ownItemsScreenName(publication),
        })
        // Select the new item at once, so that a reload of this screen opens the next step.
        if (outcome === outcomes.done) session.screenParams = itemParams(publication, id)
        return outcome
      }
      return { form, save }
    },
  })

// ---- A draft ----

/**
 * Colleagues can edit the same draft at the same time: if one of them changes the price while the user changes the title,
 * both changes are saved.
 */
export const textEditorScreen = (publication: CompletePublication): ScreenDefinition => {
  const id = selectedItemId()
  const loadFormOrLeave = async () => {
    const item = await loadEditableItemOrLeave(publication, id)
    return loadOrReloadScreen(publication.kind.createForm(item))
  }
  return textFormScreen(publication, {
    tab: publisherTab.own,
    title: () => Lang_txt[txt.editText],
    subtitle: `N° ${id}`,
    saveLabel: () => Lang_txt_G[txtG.save],
    saveIcon: 'check',
    nextScreen: ownItemPage,
    canSaveUnchanged: false,
    load: async () => {
      const form = await loadFormOrLeave()
      const loadedValues = form.values()
      const save = async () => {
        const { outcome } = await mergeAndSave(publication.kind.requests.editText, {
          loadedValues,
          getEditedValues: form.values,
          // Only a form can convert an item to form values, and the displayed one contains what the user has typed.
          fetchStoredValues: async () => (await loadFormOrLeave()).values(),
          toRequestValues: mergedValues => ({ id, ...form.toRequestValues(mergedValues) }),
        })
        // A colleague may have submitted or deleted the item.
        if (outcome === outcomes.nothingToDo) await loadEditableItemOrLeave(publication, id)
        return outcome
      }
      return { form, save }
    },
  })
}
