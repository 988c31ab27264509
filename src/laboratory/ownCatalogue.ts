// Says for which kind of practice this screen edits the laboratory's catalogue, and opens the screens
// that add or edit its products.
import type { Guard } from '../core/guards'
import { openScreen, redirectDelayMs } from '../core/navigation'
import { setCurrentItemFromParams } from '../core/screenParams'
import { session } from '../core/storage/stores'
import { type Codec, type Decoded, separatedFields, separatedTexts, text, yesNo } from '../core/wire/codec'
import { type EditableClass, practiceKindLabels } from '../core/wire/laboratoryMenus'
import { isPractice, type PracticeKind } from '../core/wire/professions'
import type { ScreenName } from '../core/wire/screenNames'

// In a practice's account, `selectedCatalogue` contains a laboratory instead.
const [storedKind = ''] = session.selectedCatalogue.split('@')

/** The screen edits the catalogue for this kind. */
export const practiceKind: PracticeKind = isPractice(storedKind) ? storedKind : 'chirurgien_dentiste'

export const storePracticeKind = (kind: PracticeKind): void => {
  session.selectedCatalogue = `${kind}@${practiceKindLabels[kind]}`
}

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
export type SelectedProduct = Decoded<typeof selectedProductCodec>

/** How long the user sees what they have selected, before the next screen opens. */
export const selectionEffectMs = 200

const openWithSelection = (screen: ScreenName, params: string) =>
  openScreen(screen, { target: 'content', delayMs: selectionEffectMs, params })

/** The next screen lists the products that the platform offers for the class. */
export const openProductAddition = (selectedClass: EditableClass): void =>
  openWithSelection('HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit', selectedClassCodec.write(selectedClass))

export const openProductEditor = (product: SelectedProduct): void =>
  openWithSelection('HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit', selectedProductCodec.write(product))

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

// Exported under the names that the platform's documentation uses.
export { openProductAddition as function_selectClassP, openProductEditor as function_go_editproduits }
