// The controls that screens are built from. `npm run dev` shows most of them at /samples.html.
export * from './avatar'
export * from './bars'
export {
  button,
  buttonWithStatus,
  errorOutcome,
  iconButton,
  labelWithScreenReaderText,
  type Outcome,
  tapHandlerWithPressEffect,
} from './buttons'
export * from './checkbox'
export { segmentedControl, select } from './choices'
export * from './codeInput'
export * from './feedback'
export { type FieldOptions, field } from './field'
export { scrollToExpandedElement } from './focus'
export { type ImageUrl, icon, iconOrImage, type Tone } from './icon'
export type { IconName } from './icons'
export * from './layout'
export { announce, liveText } from './screenReaders'
export { iconForRequestState, noStateIcon, type StateIconKind, showStateIconById, spinner } from './stateIcons'
export * from './textToHtml'
export { partOfTotalText, uiText } from './uiTexts'
