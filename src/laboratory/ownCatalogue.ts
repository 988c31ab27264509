// What the screens share on which a laboratory edits its catalogue: for which kind of practice they edit it, and how dentists
// can see the prices.
import type { Guard } from '../core/guards'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, redirectDelayMs } from '../core/navigation'
import { setItemFromParams } from '../core/request/unsavedInput'
import { session } from '../core/storage/stores'
import { priceVisibility } from '../core/wire/catalogues'
import { isPractice, type PracticeKind } from '../core/wire/professions'

/** How long the user sees what they have selected, before the next screen opens. */
export const selectionEffectMs = 200

// ---- The kind of practice ----

// In a practice's account, `selectedCatalogue` contains a laboratory instead.
const [storedKind = ''] = session.selectedCatalogue.split('@')

/** The screen edits the catalogue for this kind. */
export const practiceKind: PracticeKind = isPractice(storedKind) ? storedKind : 'chirurgien_dentiste'

/** Stored with the kind, but never displayed. So these labels aren't translated. */
const storedLabels: Record<PracticeKind, string> = {
  chirurgien_dentiste: 'Chirurgien Dentiste',
  orthodontiste: 'Orthodontiste',
  dentiste: 'Dentiste',
}

export const storePracticeKind = (kind: PracticeKind): void => {
  session.selectedCatalogue = `${kind}@${storedLabels[kind]}`
}

// ---- The selected class or product ----

/** Opens the catalogue if no class or product is selected, for example because the product has just been saved. */
export const requireSelection: Guard = () => {
  setItemFromParams()
  if (session.screenParams) return true
  openScreen('HomeAplication_laboratoire_dentaire_p1', { target: 'content', delayMs: redirectDelayMs })
  return false
}

// ---- How dentists see the prices ----

export const priceVisibilityOptions = (): { value: string; label: string }[] => [
  { value: priceVisibility.hidden, label: Lang_txt[txt.hidePrices] },
  { value: priceVisibility.shown, label: Lang_txt[txt.showPrices] },
  { value: priceVisibility.onRequest, label: Lang_txt[txt.priceOnRequest] },
]
