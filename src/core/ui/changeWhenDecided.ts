// Lets keyboard users move through options before they decide on one. Each arrow key or letter selects another option,
// but the screen should only react to the one that the user confirms with Enter, or by leaving the control:
//
//   The user presses   The browser sends      What happens
//   ↓                  `keydown`, `change`    the `change` event is held back
//   ↓                  `keydown`, `change`    the new event replaces it
//   Enter              `keydown`              the last `change` event is sent again, and reaches the screen
//
// Browsers handle arrow keys after `keydown`, but letters only after `keypress`, so lists listen to both events.

/** True while the browser handles a key that only moves to another option. */
let mustPostponeChange = false
let postponedChange: Event | undefined

/** Sends the event again. This time, `changeWhenDecided` lets it through. */
const applyPostponedChange = () => {
  postponedChange?.target?.dispatchEvent(postponedChange)
}

/** Handles a `change` event: calls `onChange`, now or once the user has decided. */
export const changeWhenDecided = (event: Event, onChange: () => void): void => {
  if (mustPostponeChange) {
    postponedChange = event
    // Also keep the elements around the control from reacting to the event for now.
    event.stopPropagation()
    return
  }
  // Drop an earlier event, which would otherwise be sent again when the focus leaves the control.
  postponedChange = undefined
  onChange()
}

const isConfirmingKey = ({ key, target }: KeyboardEvent) => {
  // In a `select`, a space opens the list or is part of the name that the user types to find an option.
  const selectsRadioButton = key === ' ' && (target as Element).matches('input')
  // Tab confirms the option before the focus moves, because the option may add the field that gets the focus next.
  return key === 'Enter' || key === 'Tab' || selectsRadioButton
}

export const handleOptionKey = (event: KeyboardEvent): void => {
  mustPostponeChange = !isConfirmingKey(event)
  if (!mustPostponeChange) {
    applyPostponedChange()
    return
  }
  // This timer runs after the `change` event that the browser may send next, so that later changes, such as a tap on an
  // option, take effect at once.
  setTimeout(() => {
    mustPostponeChange = false
  })
}

export const applyChangeWhenLeaving = ({ currentTarget, relatedTarget }: FocusEvent): void => {
  const hasLeft = !(currentTarget as Element).contains(relatedTarget as Element | null)
  if (hasLeft) applyPostponedChange()
}
