// The screen with the form for an item's text. `newItem.ts` and `textEditor.ts` say what happens when the user saves it.
import { html, nothing } from 'lit-html'
import './items.css'
import { goBack } from '../core/back'
import type { Guard } from '../core/guards'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import { type ButtonWithStatusOptions, buttonWithStatus, loadingMessage, pageFooter, pageHeader } from '../core/ui'
import type { WriteOutcome } from '../core/wire/codec'
import { requireItemsSectionAccess, requireSelectedItem } from './navigation'
import type { CompletePublication, ItemForm } from './publication'
import type { PublisherTab } from './publisherMenu'

interface TextFormOptions extends Pick<ButtonWithStatusOptions, 'icon' | 'afterOutcome'> {
  tab: PublisherTab
  title: () => unknown
  subtitle: unknown
  saveLabel: () => string
  guards?: Guard[]
  loadForm: () => Promise<ItemForm>
  save: (form: ItemForm) => Promise<WriteOutcome>
}

export const textFormScreen = (publication: CompletePublication, options: TextFormOptions): ScreenDefinition => {
  /** Loaded in `load`, because the translations that the form needs aren't available until then. */
  let form: ItemForm | undefined
  let isSaveEnabled = false

  const setSaveEnabled = (isEnabled = false) => {
    isSaveEnabled = isEnabled
    redrawScreen()
  }

  const onFormChange = () => setSaveEnabled(form?.enablesSave())

  /** Controls other than text fields, such as checkboxes, only update the form on `change`. */
  const onFormInput = ({ target }: Event) => {
    const isTextField = (target as Element).matches('textarea, input:not([type=checkbox], [type=radio])')
    if (isTextField) onFormChange()
  }

  const save = async () => {
    if (form?.canSave()) return options.save(form)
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

  return defineScreen({
    window: 'framed',
    menu: () => publication.place.menu(options.tab),
    guards: [requireSelectedItem(publication), ...(options.guards ?? []), requireItemsSectionAccess(publication)],
    load: async () => {
      form = await options.loadForm()
    },
    view: () => html`
      ${pageHeader(options.title(), { subtitle: options.subtitle, back: goBack })}
      <div class="item_form" @input=${onFormInput} @change=${onFormChange}>${form ? form.view() : loadingMessage()}</div>
      ${form?.isClosed?.() ? nothing : pageFooter(saveButton())}`,
  })
}
