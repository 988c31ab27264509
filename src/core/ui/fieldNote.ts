import { html, nothing } from 'lit-html'
import { liveText } from './screenReaders'

/** The hint or error below a control has this id. With `aria-describedby`, screen readers read it with the control. */
export const noteId = (id: string) => `${id}_note`

export const note = (id: string, hint: unknown, error?: unknown) =>
  html`<p class=${error ? 'field_error' : 'field_hint'} id=${noteId(id)} ?hidden=${!hint && !error} ${liveText()}>${error || hint || nothing}</p>`
