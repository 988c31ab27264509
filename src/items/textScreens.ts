// The screens for an item's text: the first step of a new item, and the editor for a draft.
//
// This is the way of an ad or a product from the first tap until others see it. Only drafts can be edited.
//
//   The user taps                             What happens                                  What opens next
//   "Create an ad" or, for products, "+"      `openNewItemForm`                             step 1: the text
//   "Next" on step 1                          the text is saved as a draft                  step 2: `photoScreens.ts`
//   a slot on step 2, and then the camera     the photo is added. Job ads first show a      step 2 again
//                                             card, and slots only if the user wants photos
//   "Back" on step 2                          the item stays a draft                        the draft's page: `ownPage.ts`
//   "Save" on step 2, or "Publish" on the     `submitButton` submits the draft for review   the list of items under review
//     draft's page
//   a notification from the platform          it has published the item, or refused it,     the item's page
//                                             which is then a draft again
//   "Edit" on the page of a published item    it becomes a draft, which others can't see    the draft's page
import { html, nothing } from 'lit-html'
import './items.css'
import { goBack } from '../core/back'
import type { Guard } from '../core/guards'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { redirectDelayMs } from '../core/navigation'
import { mergeChanges } from '../core/request/mergeChanges'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import {
  type ButtonWithStatusOptions,
  buttonWithStatus,
  loadingMessage,
  pageFooter,
  pageHeader,
  partOfTotalText,
} from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import {
  deselectItemAndGoBack,
  newItemId,
  openItemScreen,
  openOwnItem,
  requireItemsSectionAccess,
  requireSelectedItem,
  selectedItemId,
  selectItem,
} from './navigation'
import type { CompletePublication, ItemForm } from './publication'
import { type PublisherTab, publisherTab } from './publisherMenu'

// ---- The first step of a new item ----

export const newItemTextScreen = (publication: CompletePublication): ScreenDefinition => {
  const { createForm, requests, lifetime } = publication.kind

  const openPhotos = (draftId: string, delayMs: number) => openItemScreen(publication, 'addFoto', draftId, delayMs)

  /** `save` selects the draft. */
  const openPhotosIfTextIsSaved: Guard = () => {
    const id = selectedItemId()
    if (['', newItemId].includes(id)) return true
    openPhotos(id, redirectDelayMs)
    return false
  }

  return textScreen(publication, {
    tab: publisherTab.new,
    title: () => Lang_txt[txt.createNew],
    subtitle: () => html`<span role="img" aria-label=${partOfTotalText(1, 2)}>1/2</span>`,
    guards: [openPhotosIfTextIsSaved],
    saveLabel: () => Lang_txt_G[txtG.next],
    icon: 'chevron-right',
    loadForm: async () => createForm(),
    save: async form => {
      form.storePreview?.()
      const { outcome, id } = await sendRequest(requests.create, () => ({
        input: form.values(),
        lifetime: lifetime?.(),
      }))
      // If this screen opens again before step 2, for example because the network was lost, it must not create a second draft.
      if (outcome === outcomes.done) selectItem(publication, id)
      return outcome
    },
    afterOutcome: { [outcomes.done]: () => openPhotos(selectedItemId(), 0) },
  })
}

// ---- The editor for a draft ----

/** Colleagues can edit the same draft: if one of them changes the price while the user changes the title, both changes are saved. */
export const textEditorScreen = (publication: CompletePublication): ScreenDefinition => {
  const { kind } = publication
  const id = selectedItemId()
  const loadFormOrGoBack = async () => kind.createForm((await kind.loadOwnItem(id)) ?? (await deselectItemAndGoBack()))
  let loadedValues: ReturnType<ItemForm['values']>

  return textScreen(publication, {
    tab: publisherTab.own,
    title: () => Lang_txt[txt.editText],
    subtitle: () => `N° ${id}`,
    saveLabel: () => Lang_txt_G[txtG.save],
    icon: 'check',
    loadForm: async () => {
      const form = await loadFormOrGoBack()
      loadedValues = form.values()
      return form
    },
    save: async form => {
      const { outcome } = await sendRequest(kind.requests.editText, async () => {
        const stored = (await loadFormOrGoBack()).values()
        const edited = form.values()
        const { dependentValues = [] } = form
        const hasChangedOne = dependentValues.some(name => edited[name] !== loadedValues[name])
        const input = mergeChanges({ stored, loaded: loadedValues, edited })
        if (hasChangedOne) for (const name of dependentValues) input[name] = edited[name] ?? ''
        return { id, input }
      })
      return outcome
    },
    afterOutcome: {
      [outcomes.done]: () => openOwnItem(publication, id, 0),
      [outcomes.nothingToDo]: deselectItemAndGoBack,
    },
  })
}

// ---- What both screens have in common ----

interface TextScreenOptions extends Pick<ButtonWithStatusOptions, 'icon' | 'afterOutcome'> {
  tab: PublisherTab
  title: () => string
  subtitle: () => unknown
  guards?: Guard[]
  saveLabel: () => string
  loadForm: () => Promise<ItemForm>
  save: (form: ItemForm) => Promise<WriteOutcome>
}

const textScreen = (publication: CompletePublication, options: TextScreenOptions): ScreenDefinition => {
  let form: ItemForm | undefined
  let isSaveEnabled = false

  const setSaveEnabled = (isEnabled: boolean) => {
    isSaveEnabled = isEnabled
    redrawScreen()
  }

  const formView = (form: ItemForm) => {
    const isLongEnough = (minLength: number) => form.requiredText().trim().length >= minLength
    // Three characters enable the button, but some texts need four. A tap with three then disables it again.
    const onChange = () => setSaveEnabled(isLongEnough(3))

    /** Controls other than text fields, such as checkboxes, only update the form on `change`. */
    const onInput = ({ target }: Event) => {
      const isTextField = (target as Element).matches('textarea, input:not([type=checkbox], [type=radio])')
      if (isTextField) onChange()
    }

    const save = async () => {
      if (isLongEnough(form.minLength)) return options.save(form)
      setSaveEnabled(false)
      return undefined
    }

    const saveButton = () =>
      buttonWithStatus(options.saveLabel(), save, {
        // The platform's documentation gives the button two ids.
        id: isSaveEnabled ? 'idSaveGo' : 'idSave',
        stateId: 'STATE_Btn_idSaveGo',
        disabled: !isSaveEnabled,
        icon: options.icon,
        afterOutcome: options.afterOutcome,
      })

    return html`
      <div class="item_form" @input=${onInput} @change=${onChange}>${form.view()}</div>
      ${form.isClosed ? nothing : pageFooter(saveButton())}`
  }

  return defineScreen({
    window: 'framed',
    menu: () => publication.place.menu(options.tab),
    guards: [requireSelectedItem(publication), ...(options.guards ?? []), requireItemsSectionAccess(publication)],
    load: async () => {
      form = await options.loadForm()
    },
    view: () => html`
      ${pageHeader(options.title(), { subtitle: options.subtitle(), back: goBack })}
      ${form ? formView(form) : loadingMessage()}`,
  })
}
