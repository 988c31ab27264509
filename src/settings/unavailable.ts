// Shows that a setting isn't available yet. The servers may offer some settings that don't exist in the app.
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
