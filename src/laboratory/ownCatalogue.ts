// What the screens share on which a laboratory edits its catalogue: for which kind of practice they edit it, which class or
// product the user has selected, and how prices can be displayed.
import type { Guard } from '../core/guards'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, redirectDelayMs } from '../core/navigation'
import { session } from '../core/storage/stores'
import { type Decoded, separatedFields, separatedTexts, text, yesNo } from '../core/wire/codec'
import { type EditableClass, practiceKindLabels, priceVisibility } from '../core/wire/laboratoryMenus'
import { isPractice, type PracticeKind } from '../core/wire/professions'

// ---- The kind of practice ----

// In a practice's account, `selectedCatalogue` contains a laboratory instead.
const [storedKind = ''] = session.selectedCatalogue.split('@')

/** The screen edits the catalogue for this kind. */
export const practiceKind: PracticeKind = isPractice(storedKind) ? storedKind : 'chirurgien_dentiste'

export const storePracticeKind = (kind: PracticeKind): void => {
  session.selectedCatalogue = `${kind}@${practiceKindLabels[kind]}`
}

// ---- The selected class or product ----

/** How long the user sees what they have selected, before the next screen opens. */
export const selectionEffectMs = 200

/** The product class to which the user is adding products. */
export const selectedClassCodec = separatedTexts('<@>', 'id', 'name')

/** The next screen lists the products that the platform offers for the class. */
export const openProductAddition = (selectedClass: EditableClass): void =>
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit', {
    target: 'content',
    delayMs: selectionEffectMs,
    params: selectedClassCodec.write(selectedClass),
  })

export const selectedProductCodec = separatedFields('<@>', {
  className: text,
  id: text,
  name: text,
  price: text,
  discount: text,
  shown: yesNo,
  description: text,
})

export const openProductEditor = (product: Decoded<typeof selectedProductCodec>): void =>
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit', {
    target: 'content',
    delayMs: selectionEffectMs,
    params: selectedProductCodec.write(product),
  })

/** Opens the catalogue if no class or product is selected, for example because the product has just been saved. */
export const requireSelection: Guard = () => {
  if (session.screenParams) return true
  openScreen('HomeAplication_laboratoire_dentaire_p1', { target: 'content', delayMs: redirectDelayMs })
  return false
}

// ---- The display of prices ----

export const priceVisibilityOptions = (): { value: string; label: string }[] => [
  { value: priceVisibility.hidden, label: Lang_txt[txt.hidePrices] },
  { value: priceVisibility.shown, label: Lang_txt[txt.showPrices] },
  { value: priceVisibility.onRequest, label: Lang_txt[txt.priceOnRequest] },
]

// Exported under the names that the platform's documentation uses.
export { openProductAddition as function_selectClassP, openProductEditor as function_go_editproduits }
