// While the action of a button or switch is in progress, disables other actions and, if a button saves a form, its fields.
// The style sheet dims these controls and ignores taps on them.

export const findBusyControl = (): Element | null => document.querySelector('[aria-busy="true"]')

/** The style sheet needs the classes of the busy control on the body, because WebViews before 105 don't support `:has()`. */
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
  // Switches don't save the form.
  const isSaving = findBusyControl()?.matches('.button')
  if (changesField && isSaving) event.preventDefault()
}
document.addEventListener('keydown', ignoreTypingWhileSaving, true)
