// What the laboratory's screens tell each other: the kind of practice whose catalogue is edited, and the selected class or
// product.
import { openScreen } from '../core/navigation'
import type { Guard } from '../core/screen'
import { setCurrentItemKey } from '../core/screenParams'
import { session } from '../core/storage/stores'
import { type Codec, type Decoded, record, text, yesNo } from '../core/wire/codec'
import { practiceKindLabels } from '../core/wire/laboratoryMenus'
import { isPractice, type PracticeKind } from '../core/wire/professions'

/** The kind of practice whose catalogue the laboratory edits. It stays selected for the session. */
export const selectedPracticeKind = (): PracticeKind => {
  const [kind = ''] = session.selectedCatalogue.split('@')
  // A practice's account stores the selected laboratory under the same key.
  return isPractice(kind) ? kind : 'chirurgien_dentiste'
}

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

/** Reads the screen parameters. If they have another number of fields, opens the catalogue instead. */
const requireParams =
  <Params>({ codec, fieldCount, onRead }: RequiredParams<Params>): Guard =>
  () => {
    const { screenParams } = session
    if (screenParams.split('<@>').length !== fieldCount) {
      openScreen('HomeAplication_laboratoire_dentaire_p1', { target: 'content', delayMs: 100 })
      return false
    }
    setCurrentItemKey(screenParams)
    onRead(codec.read(screenParams))
    return true
  }

export const requireSelectedClass = (onRead: (selected: SelectedClass) => void) =>
  requireParams({ codec: selectedClassCodec, fieldCount: 2, onRead })

export const requireSelectedProduct = (onRead: (product: SelectedProduct) => void) =>
  requireParams({ codec: selectedProductCodec, fieldCount: 7, onRead })
