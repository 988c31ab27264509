// The screen with the form for an item's text. `newItem.ts` and `textEditor.ts` say what happens when the user saves it.
import { html, nothing } from 'lit-html'
import './items.css'
import { goBack } from '../core/back'
import type { Guard } from '../core/guards'
import { localized } from '../core/langjs'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import { buttonWithStatus, loadingMessage, notice, pageFooter, pageHeader } from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import { ownItemsScreenName, requireItemsSectionAccess, requireSelectedItem } from './navigation'
import type { CompletePublication, ItemForm } from './publication'
import type { PublisherTab } from './publisherMenu'

const refusedText = {
  fr: 'Votre saisie n’a pas été acceptée. Vérifiez-la, ou réessayez plus tard.',
  ar: 'لم يتم قبول ما كتبته. تحقق منه، أو أعد المحاولة لاحقا.',
  en: 'This wasn’t accepted. Check what you wrote, or try again later.',
}

interface TextFormOptions {
  tab: PublisherTab
  title: () => unknown
  subtitle: unknown
  saveLabel: () => string
  saveIcon: 'chevron-right' | 'check'
  guards?: Guard[]
  /** True if the user can save the form before changing anything, which shows the missing fields of an empty form. */
  canSaveUnchanged: boolean
  loadForm: () => Promise<ItemForm>
  save: (form: ItemForm) => Promise<WriteOutcome>
  /** Opens the next screen. */
  onSaved: () => void
}

export const textFormScreen = (publication: CompletePublication, options: TextFormOptions): ScreenDefinition => {
  /** Loaded in `load`, because the translations that the form needs aren't available until then. */
  let form: ItemForm | undefined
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
    const outcome = form && (await options.save(form))
    // `nothingToDo` is also a refusal: if the item no longer existed, `save` would have opened another screen.
    isRefused = outcome === outcomes.refused || outcome === outcomes.nothingToDo
    redrawScreen()
    return outcome
  }

  const saveButton = () => {
    const isEnabled = form !== undefined && canSave
    return buttonWithStatus(options.saveLabel(), saveOrFocusInvalidField, {
      // The platform's documentation gives the button two ids.
      id: isEnabled ? 'idSaveGo' : 'idSave',
      stateId: 'STATE_Btn_idSaveGo',
      disabled: !isEnabled,
      afterOutcome: { [outcomes.done]: options.onSaved },
      icon: options.saveIcon,
    })
  }

  return defineScreen({
    window: 'framed',
    menu: () => publication.place.menu(options.tab),
    retryScreen: ownItemsScreenName(publication),
    guards: [requireSelectedItem(publication), ...(options.guards ?? []), requireItemsSectionAccess(publication)],
    load: async () => {
      form = await options.loadForm()
    },
    view: () => {
      const isClosed = form?.isClosed?.()
      return html`
        ${pageHeader(options.title(), { subtitle: options.subtitle, back: goBack })}
        <div class="item_form" @input=${onFormInput} @change=${onFormChange}>
          ${form ? form.view(showsErrors) : loadingMessage()}
        </div>
        ${isClosed ? nothing : pageFooter([isRefused ? notice(localized(refusedText), 'red') : nothing, saveButton()])}`
    },
  })
}
