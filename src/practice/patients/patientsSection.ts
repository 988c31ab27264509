// What the screens for patients have in common: their parameters, and the card with a patient's code.
import { html, type TemplateResult } from 'lit-html'
import './patients.css'
import { openScreen, redirectDelayMs } from '../../core/navigation'
import { requireScreenParams } from '../../core/screenParams'
import { card, row, uiText } from '../../core/ui'
import type { Invitation } from '../../core/wire/patients'

/** Opens the section's start screen instead if the user comes from outside the section. */
export const requirePatientsSection = requireScreenParams(['PATIENT'], () =>
  openScreen('HomeAplication_p11', { target: 'content', delayMs: redirectDelayMs }),
)

/** Shows the code that the practice has given to a patient. */
export const patientCodeCard = (
  { id, code }: Invitation,
  { title, text, controls }: Record<'title' | 'text' | 'controls', unknown>,
): TemplateResult =>
  card(
    html`
      ${row({ leading: 'user', title, text })}
      <div class="invitation_foot"><strong class="invitation_code"><span>${uiText('code')}</span> ${code}</strong> ${controls}</div>`,
    { id: `Listafiche_${id}` },
  )
