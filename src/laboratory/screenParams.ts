// What the user has selected in the laboratory's catalogue, for the next screen: the kind of practice that the catalogue
// is for, and a class or a product.
import { openScreen, redirectDelayMs } from '../core/navigation'
import type { Guard } from '../core/screen'
import { setCurrentItemFromParams } from '../core/screenParams'
import { session } from '../core/storage/stores'
import { type Codec, type Decoded, separatedFields, text, yesNo } from '../core/wire/codec'
import { practiceKindLabels } from '../core/wire/laboratoryMenus'
import { isPractice, type PracticeKind } from '../core/wire/professions'

/** Returns the kind of practice whose catalogue the laboratory edits. The selection applies until the app ends. */
export const selectedPracticeKind = (): PracticeKind => {
  const [kind = ''] = session.selectedCatalogue.split('@')
  // In a practice's account, the same key contains the selected laboratory. That isn't a kind of practice.
  return isPractice(kind) ? kind : 'chirurgien_dentiste'
}

/** Selects the kind of practice whose catalogue the laboratory edits. It's stored with its label, as "kind@label". */
export const selectPracticeKind = (kind: PracticeKind): void => {
  session.selectedCatalogue = `${kind}@${practiceKindLabels[kind]}`
}

/** The class to which the user adds products. */
export const selectedClassCodec = separatedFields('<@>', 'id', 'name')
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

/** Opens a product of the catalogue in the editor. */
const openProductEditor = (product: SelectedProduct): void => {
  session.screenParams = selectedProductCodec.write(product)
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit', {
    target: 'content',
    delayMs: selectionEffectMs,
  })
}

interface RequiredParams<Params> {
  codec: Codec<Params>
  /** How many fields the parameters have. Screens have no other way to recognise their own parameters. */
  fieldCount: number
  onRead: (params: Params) => void
}

/**
 * Returns a guard that passes the screen parameters to `onRead`. If the parameters were stored for another screen, the
 * guard opens the catalogue instead.
 */
const requireParams =
  <Params>({ codec, fieldCount, onRead }: RequiredParams<Params>): Guard =>
  () => {
    const { screenParams } = session
    // The parameters don't name their screen, but a class and a product have different numbers of fields.
    const isForThisScreen = screenParams.split('<@>').length === fieldCount
    if (!isForThisScreen) {
      openScreen('HomeAplication_laboratoire_dentaire_p1', { target: 'content', delayMs: redirectDelayMs })
      return false
    }
    // Says which class or product the screen is about, so that unsaved input for another one isn't restored.
    setCurrentItemFromParams(screenParams)
    onRead(codec.read(screenParams))
    return true
  }

/** Returns a guard that passes the selected class to `onRead`. Without a selected class, it opens the catalogue. */
export const requireSelectedProductClass = (onRead: (selected: SelectedClass) => void): Guard =>
  requireParams({ codec: selectedClassCodec, fieldCount: 2, onRead })

/** Returns a guard that passes the selected product to `onRead`. Without a selected product, it opens the catalogue. */
export const requireSelectedProduct = (onRead: (product: SelectedProduct) => void): Guard =>
  requireParams({ codec: selectedProductCodec, fieldCount: 7, onRead })

// The names in the platform's documents.
export { openProductEditor as function_go_editproduits }
