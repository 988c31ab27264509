// Stands in place of a section that the platform has switched off for now.
import { html } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import { screen } from '../core/screen'
import { emptyState, type Picture } from '../core/ui'

export const suspended = (picture: Picture) =>
  screen({
    window: 'framed',
    tables: 'general',
    recorded: false,
    view: () => emptyState(html`<strong>${Lang_txt_G[201]}</strong><br>${Lang_txt_G[202]}`, picture),
  })
