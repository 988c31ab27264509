// While the action of a button or switch is in progress, dims the other controls and ignores changes to the form.

export const findBusyControl = (): Element | null => document.querySelector('[aria-busy="true"]')

// While an action is running, the style sheet dims the other controls. For this, the classes of the busy control are
// copied to the body, because WebViews before 105 don't support `:has()`.
const markBusyControl = () => {
  document.body.dataset.busyControl = findBusyControl()?.className ?? ''
}
new MutationObserver(markBusyControl).observe(document.body, {
  attributeFilter: ['aria-busy'],
  childList: true,
  subtree: true,
})

/** Changes that the user types while a form is being saved would be lost. */
const ignoreTypingWhileSaving = (event: KeyboardEvent) => {
  const field = (event.target as Element).closest('.field, .checkbox, .toggle, [role="radiogroup"], [type="time"]')
  const changesField = field !== null && event.key !== 'Tab'
  const isSaving = findBusyControl()?.matches('.button')
  if (changesField && isSaving) event.preventDefault()
}
document.addEventListener('keydown', ignoreTypingWhileSaving, true)
