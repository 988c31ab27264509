// A laboratory has a catalogue for each kind of practice. Loads the selected one, and tells the next screen which class or
// product the user has selected in it.
import type { Guard } from '../core/guards'
import { openScreen, redirectDelayMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { setCurrentItemFromParams } from '../core/screenParams'
import { session } from '../core/storage/stores'
import { type Codec, type Decoded, separatedFields, separatedTexts, text, yesNo } from '../core/wire/codec'
import { fetchOwnCatalogueRequest, type OwnCatalogue, practiceKindLabels } from '../core/wire/laboratoryMenus'
import { isPractice, type PracticeKind } from '../core/wire/professions'

export const selectedPracticeKind = (): PracticeKind => {
  const [kind = ''] = session.selectedCatalogue.split('@')
  // In a practice's account, `selectedCatalogue` contains a laboratory instead.
  return isPractice(kind) ? kind : 'chirurgien_dentiste'
}

export const storePracticeKind = (kind: PracticeKind): void => {
  session.selectedCatalogue = `${kind}@${practiceKindLabels[kind]}`
}

export const fetchOwnCatalogue = (practiceKind = selectedPracticeKind()): Promise<OwnCatalogue> =>
  sendRequest(fetchOwnCatalogueRequest, () => ({ practiceKind }))

/** The product class to which the user is adding products. */
export const selectedClassCodec = separatedTexts('<@>', 'id', 'name')

export const selectedProductCodec = separatedFields('<@>', {
  className: text,
  id: text,
  name: text,
  price: text,
  discount: text,
  shown: yesNo,
  description: text,
})
type SelectedProduct = Decoded<typeof selectedProductCodec>

/** How long the user sees what they have selected, before the next screen opens. */
export const selectionEffectMs = 200

export const openProductEditor = (product: SelectedProduct): void => {
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit', {
    target: 'content',
    delayMs: selectionEffectMs,
    params: selectedProductCodec.write(product),
  })
}

/** If the user then reloads the editor, the catalogue opens instead. */
export const deselectProduct = (): void => {
  session.screenParams = ''
}

/** Opens the catalogue if no class or product is selected. */
const requireSelection =
  (codec: Codec<object>): Guard =>
  () => {
    const { screenParams } = session
    // The parameters may also be empty, or contain a product instead of a class. Only the number of fields differs.
    const isSelected = screenParams.split('<@>').length === Object.keys(codec.read(screenParams)).length
    // Remember which item is selected, because unsaved input is only restored for the same item.
    if (isSelected) setCurrentItemFromParams(screenParams)
    else openScreen('HomeAplication_laboratoire_dentaire_p1', { target: 'content', delayMs: redirectDelayMs })
    return isSelected
  }

export const requireSelectedClass = requireSelection(selectedClassCodec)
export const requireSelectedProduct = requireSelection(selectedProductCodec)

// Exported under the name that the platform's documentation uses.
export { openProductEditor as function_go_editproduits }
