// A switch with which a laboratory shows a product or a product class to dentists, or hides it.
import type { TemplateResult } from 'lit-html'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { switchWithStatus } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import type { showOrHideProductRequest } from '../core/wire/laboratoryMenus'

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
