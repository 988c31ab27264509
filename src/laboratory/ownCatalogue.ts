// What the screens share on which a laboratory edits its catalogue: for which kind of practice they edit it, and how the
// laboratory shows or hides products and prices.
import type { TemplateResult } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { switchWithStatus } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { priceVisibility, type showOrHideProductRequest } from '../core/wire/laboratoryMenus'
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

// ---- What dentists see ----

export const priceVisibilityOptions = (): { value: string; label: string }[] => [
  { value: priceVisibility.hidden, label: Lang_txt[txt.hidePrices] },
  { value: priceVisibility.shown, label: Lang_txt[txt.showPrices] },
  { value: priceVisibility.onRequest, label: Lang_txt[txt.priceOnRequest] },
]

interface VisibilitySwitch {
  elementIds: { id: string; knobId: string; stateId: string }
  label: unknown
  /** The class or the product. `shown` says whether dentists see it. */
  item: { id: string; shown: boolean }
  toggleRequest: typeof showOrHideProductRequest
}

export const visibilitySwitch = ({ elementIds, label, item, toggleRequest }: VisibilitySwitch): TemplateResult =>
  switchWithStatus({
    ...elementIds,
    label,
    isOn: item.shown,
    action: async () => {
      const { outcome, shown } = await sendRequest(toggleRequest, () => ({ id: item.id }))
      if (outcome === outcomes.done) item.shown = shown
      return outcome
    },
    onDone: outcome => (outcome === outcomes.done ? redrawScreen() : reloadScreen()),
  })
