// A button that changes one of the account's own items.
import type { TemplateResult } from 'lit-html'
import { reloadScreen, reloadWithMessage } from '../core/navigation'
import { buttonWithStatus, type IconName } from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'

/** How long users see the outcome before the page reloads. */
const outcomeDisplayMs = 500

interface ActionButtonOptions {
  buttonId: string
  label: string | TemplateResult
  icon: IconName
  kind?: 'secondary' | 'danger'
  request: () => Promise<{ outcome: WriteOutcome }>
  // Each of these functions opens another screen or reloads the page.
  onDone: () => unknown
  onRefused?: () => unknown
  onNothingToDo?: () => unknown
}

/** The button does nothing if no item is selected. */
export const actionButton = (
  itemId: string,
  {
    buttonId,
    label,
    request,
    onDone,
    onRefused = () => setTimeout(reloadWithMessage, outcomeDisplayMs),
    onNothingToDo = () => reloadScreen(outcomeDisplayMs),
    ...style
  }: ActionButtonOptions,
): TemplateResult => {
  const reactions = { [outcomes.done]: onDone, [outcomes.refused]: onRefused, [outcomes.nothingToDo]: onNothingToDo }
  const runAction = async () => {
    if (!itemId) return undefined
    const { outcome } = await request()
    // The next screen already begins to open while the button shows the outcome. `afterOutcome` would only open it later.
    reactions[outcome]()
    return outcome
  }
  // With a function for each outcome, the button can't be tapped again until the page closes.
  const stayBusy = () => {}
  return buttonWithStatus(label, runAction, {
    id: buttonId,
    stateId: `STATE_Btn_${buttonId}`,
    afterOutcome: { [outcomes.done]: stayBusy, [outcomes.refused]: stayBusy, [outcomes.nothingToDo]: stayBusy },
    ...style,
  })
}
