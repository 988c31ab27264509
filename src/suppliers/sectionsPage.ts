// The page with a shop's sections, where suppliers add new ones. It replaces the list of published products.
import { html } from 'lit-html'
import { goBack } from '../core/back'
import { cleanText } from '../core/formats/filters'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import { setFormOpen } from '../core/request/unsavedInput'
import { redrawScreen } from '../core/screen'
import { buttonWithStatus, card, emptyState, field, pageHeader, row } from '../core/ui'
import { permanentChoiceHint } from '../core/ui/texts/permanentChoiceHint'
import { outcomes } from '../core/wire/codec'
import { type ShopSection, supplierProductRequests } from '../core/wire/suppliers'
import { canSubmitTitle, titleError } from '../items/titleField'

const maxNameLength = 25

const nameTakenText = {
  fr: 'Cette section existe déjà.',
  ar: 'هذا القسم موجود بالفعل.',
  en: 'This section already exists.',
}

interface SectionsPageOptions {
  getSections: () => ShopSection[]
  reloadSections: () => Promise<void>
  onSectionAdded: (section: ShopSection) => void
}

export const createSectionsPage = ({ getSections, reloadSections, onSectionAdded }: SectionsPageOptions) => {
  let isOpen = false
  let newName = ''
  let nameError = ''

  const setOpen = (opens: boolean) => {
    isOpen = opens
    setFormOpen(opens)
    redrawScreen()
  }

  const hasSectionWithNewName = () =>
    getSections().some(({ name }) => name.toLowerCase() === newName.trim().toLowerCase())

  const addSection = async () => {
    nameError = titleError(newName)
    redrawScreen()
    if (nameError) return undefined
    const { outcome, section } = await sendRequest(supplierProductRequests.addSection, () => ({ name: newName.trim() }))
    const isRefused = outcome === outcomes.refused
    // A colleague may have just added a section with this name.
    if (isRefused) await reloadSections()
    // Instead of refusing a name that is taken, some servers return the existing section.
    const isNameTaken = isRefused ? hasSectionWithNewName() : getSections().some(({ id }) => id === section.id)
    if (isNameTaken) {
      nameError = localized(nameTakenText)
    } else if (outcome === outcomes.done) {
      onSectionAdded(section)
      newName = ''
    }
    redrawScreen()
    return isNameTaken ? outcomes.refused : outcome
  }

  const newSectionForm = () => {
    const canSubmit = canSubmitTitle(newName)
    const nextStep = canSubmit ? Lang_txt[txt.pressToSave] : titleError(newName)
    return card([
      field({
        id: 'txt_i0',
        label: Lang_txt[txt.sectionName],
        value: newName,
        maxlength: maxNameLength,
        // The app can't rename sections.
        hint: html`${nextStep}<br>${permanentChoiceHint()}`,
        error: nameError,
        onInput: typed => {
          // "@" and "_" separate the names of sections in requests and responses.
          newName = cleanText(typed).replace(/[@_]/g, '').slice(0, maxNameLength)
          nameError = ''
          redrawScreen()
        },
      }),
      buttonWithStatus(Lang_txt[txt.addSection], addSection, {
        id: 'idSaveGo',
        stateId: 'STATE_Btn_idSaveGo',
        icon: 'plus',
        // After an error, the user first has to change the name.
        disabled: !canSubmit || nameError !== '',
      }),
    ])
  }

  const sectionList = () => {
    const sections = getSections()
    if (!sections.length) return emptyState(Lang_txt[txt.noSections])
    return card(sections.map(({ name }, index) => row({ leading: 'tag', title: `${index + 1}. ${name}` })))
  }

  return {
    open: () => setOpen(true),
    getCloseAction: () => (isOpen ? () => setOpen(false) : undefined),
    /** Returns undefined while the page is closed. */
    view: () =>
      isOpen
        ? html`
            ${pageHeader(Lang_txt[txt.addSection], { id: 'txt_t1', back: goBack })}
            ${newSectionForm()}
            <h2 class="shelf_title">${Lang_txt[txt.addedSections]}</h2>
            <div id="class_list_div">${sectionList()}</div>`
        : undefined,
  }
}
