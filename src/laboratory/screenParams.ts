// Tells the next screen what the user has selected in the laboratory's catalogue: the kind of practice that the catalogue is
// for, and a class or a product.
import { openScreen, redirectDelayMs } from '../core/navigation'
import type { Guard } from '../core/screen'
import { setCurrentItemFromParams } from '../core/screenParams'
import { session } from '../core/storage/stores'
import { type Codec, type Decoded, separatedFields, separatedTexts, text, yesNo } from '../core/wire/codec'
import { practiceKindLabels } from '../core/wire/laboratoryMenus'
import { isPractice, type PracticeKind } from '../core/wire/professions'

/** Returns the kind of practice whose catalogue the laboratory edits. The selection applies until the app is closed. */
export const selectedPracticeKind = (): PracticeKind => {
  const [kind = ''] = session.selectedCatalogue.split('@')
  // In a practice's account, `selectedCatalogue` contains a laboratory instead, so the default kind is returned.
  return isPractice(kind) ? kind : 'chirurgien_dentiste'
}

/** Selects the kind of practice whose catalogue the laboratory edits. It's stored with its label, as "kind@label". */
export const selectPracticeKind = (kind: PracticeKind): void => {
  session.selectedCatalogue = `${kind}@${practiceKindLabels[kind]}`
}

/** The product class to which the user is adding products. */
export const selectedClassCodec = separatedTexts('<@>', 'id', 'name')
export type SelectedClass = Decoded<typeof selectedClassCodec>

const selectedProductCodec = separatedFields('<@>', {
  className: text,
  id: text,
  name: text,
  price: text,
  discount: text,
  shown: yesNo,
  description: text,
})
/** The product that the user edits. */
export type SelectedProduct = Decoded<typeof selectedProductCodec>

/** How long the user sees what they have selected, before the next screen opens. */
export const selectionEffectMs = 200

/** Opens a product from the catalogue in the editor. */
export const openProductEditor = (product: SelectedProduct): void => {
  session.screenParams = selectedProductCodec.write(product)
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit', {
    target: 'content',
    delayMs: selectionEffectMs,
  })
}

/** Deselects the product that the user has saved. If they then reload the editor, the catalogue opens instead. */
export const deselectProduct = (): void => {
  session.screenParams = ''
}

const countFields = (screenParams: string) => screenParams.split('<@>').length
/** The screen parameters of a selected class have two fields: its id and its name. */
const isClass = (screenParams: string) => countFields(screenParams) === 2
/** The screen parameters of a selected product have seven fields. */
const isProduct = (screenParams: string) => countFields(screenParams) === 7

const openCatalogue = () =>
  openScreen('HomeAplication_laboratoire_dentaire_p1', { target: 'content', delayMs: redirectDelayMs })

interface SelectionOptions<Selection> {
  /** Whether the screen parameters contain what the screen needs: a class or a product. */
  containsSelection: (screenParams: string) => boolean
  codec: Codec<Selection>
  onSelection: (selection: Selection) => void
}

/**
 * Returns a guard for a screen about a class or product that the user has selected. The guard passes the selection to
 * `onSelection`, or opens the catalogue if nothing is selected.
 */
const requireSelection =
  <Selection>({ containsSelection, codec, onSelection }: SelectionOptions<Selection>): Guard =>
  () => {
    const { screenParams } = session
    if (!containsSelection(screenParams)) {
      openCatalogue()
      return false
    }
    // Remember which item is selected, because unsaved input is only restored for the same item.
    setCurrentItemFromParams(screenParams)
    onSelection(codec.read(screenParams))
    return true
  }

/** Returns a guard that passes the selected class to `onSelectedClass`. If none is selected, it opens the catalogue. */
export const requireSelectedProductClass = (onSelectedClass: (selectedClass: SelectedClass) => void): Guard =>
  requireSelection({ containsSelection: isClass, codec: selectedClassCodec, onSelection: onSelectedClass })

/** Returns a guard that passes the selected product to `onSelectedProduct`. If none is selected, it opens the catalogue. */
export const requireSelectedProduct = (onSelectedProduct: (product: SelectedProduct) => void): Guard =>
  requireSelection({ containsSelection: isProduct, codec: selectedProductCodec, onSelection: onSelectedProduct })

// Exported under the name that the platform's documentation uses.
export { openProductEditor as function_go_editproduits }
