// What the user has selected in the laboratory's catalogue, for the next screen: the kind of practice that the catalogue
// is for, and a class or a product.
import { openScreen } from '../core/navigation'
import type { Guard } from '../core/screen'
import { setCurrentItemKey } from '../core/screenParams'
import { session } from '../core/storage/stores'
import { type Codec, type Decoded, record, text, yesNo } from '../core/wire/codec'
import { practiceKindLabels } from '../core/wire/laboratoryMenus'
import { isPractice, type PracticeKind } from '../core/wire/professions'

/** Returns the kind of practice whose catalogue the laboratory edits. The selection applies until the app ends. */
export const selectedPracticeKind = (): PracticeKind => {
  const [kind = ''] = session.selectedCatalogue.split('@')
  // In a practice's account, the same key contains the selected laboratory. That isn't a kind of practice.
  return isPractice(kind) ? kind : 'chirurgien_dentiste'
}

/** Selects the kind of practice whose catalogue the laboratory edits. Stored with its label, as "kind@label". */
export const selectPracticeKind = (kind: PracticeKind) => {
  session.selectedCatalogue = `${kind}@${practiceKindLabels[kind]}`
}

/** The class to which the user adds products. */
export const selectedClassCodec = record('<@>', 'id', 'name')
export type SelectedClass = Decoded<typeof selectedClassCodec>

const selectedProductCodec = record('<@>', {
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

/** Opens a product of the catalogue in the editor. */
export const function_go_editproduits = (product: SelectedProduct) => {
  session.screenParams = selectedProductCodec.write(product)
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit', { target: 'content', delayMs: 200 })
}

interface RequiredParams<Params> {
  codec: Codec<Params>
  fieldCount: number
  onRead: (params: Params) => void
}

/** Passes the screen parameters to `onRead`. If they belong to another screen, opens the catalogue instead. */
const requireParams =
  <Params>({ codec, fieldCount, onRead }: RequiredParams<Params>): Guard =>
  () => {
    const { screenParams } = session
    // Each screen's parameters have a different number of fields.
    const isForThisScreen = screenParams.split('<@>').length === fieldCount
    if (!isForThisScreen) {
      openScreen('HomeAplication_laboratoire_dentaire_p1', { target: 'content', delayMs: 100 })
      return false
    }
    // Unsaved input is restored only for the same class or product.
    setCurrentItemKey(screenParams)
    onRead(codec.read(screenParams))
    return true
  }

/** Passes the class that the user has selected to `onRead`. Without one, opens the catalogue instead. */
export const requireSelectedClass = (onRead: (selected: SelectedClass) => void) =>
  requireParams({ codec: selectedClassCodec, fieldCount: 2, onRead })

/** Passes the product that the user has selected to `onRead`. Without one, opens the catalogue instead. */
export const requireSelectedProduct = (onRead: (product: SelectedProduct) => void) =>
  requireParams({ codec: selectedProductCodec, fieldCount: 7, onRead })
