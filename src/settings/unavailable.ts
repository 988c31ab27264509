// Shows that a setting isn't available yet. The settings menu doesn't open this screen, but a notification may open it.
import { html } from 'lit-html'
import { goBack } from '../core/back'
import { defineScreen } from '../core/screen'
import { button, emptyState, uiText } from '../core/ui'

export default defineScreen({
  window: 'framed',
  textTables: 'none',
  view: () =>
    emptyState(
      html`<span role="heading" aria-level="1">${uiText('unavailable')}</span>`,
      'img/webp/Nothing_360-380.png',
      button(uiText('back'), goBack, { kind: 'secondary', icon: 'back' }),
    ),
})
