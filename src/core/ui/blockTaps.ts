// Makes a button or link ignore taps for a moment. Meanwhile, an animation fades it in, so that users see why it doesn't
// react, and lets taps through, so that it doesn't look pressed. `misclicks.ts` stops taps that have met a blocked control.

// A control is blocked as long as an animation with one of these ids runs.
const tapBlockId = 'blocked'
/** Also blocks keys such as Enter, because the control had the focus when it was blocked. */
const tapAndKeyBlockId = 'blocked with focus'

/** Roughly the time that users need to notice a change on the screen. */
const blockMs = 600

export const blockTapsBriefly = (control: Element): void => {
  const id = control === document.activeElement ? tapAndKeyBlockId : tapBlockId
  control.animate({ opacity: [0.4, 1], pointerEvents: ['none', 'none'] }, { duration: blockMs, id })
}

const findBlockedControls = (...blockIds: string[]) =>
  document
    .getAnimations()
    .filter(({ id }) => blockIds.includes(id))
    .map(({ effect }) => (effect as KeyframeEffect).target as HTMLElement)

/** Whether the user has tapped a blocked control. */
export const isBlockedTap = ({ x, y }: MouseEvent): boolean => {
  const blockedControls = findBlockedControls(tapBlockId, tapAndKeyBlockId)
  if (!blockedControls.length) return false
  // The browser only reports what is behind a blocked control, so let these controls take taps while asking for the
  // element in front.
  for (const { style } of blockedControls) style.setProperty('pointer-events', 'auto', 'important')
  const tapped = document.elementFromPoint(x, y)
  for (const { style } of blockedControls) style.removeProperty('pointer-events')
  return blockedControls.some(control => control.contains(tapped))
}

/** If the user only moved the focus to a control after it was blocked, they press the key on purpose. */
export const isBlockedKeyPress = (focused: Element): boolean =>
  findBlockedControls(tapAndKeyBlockId).some(control => control.contains(focused))
