// What the screens for patients have in common: their parameters, the tabs of the two lists, and the card with a patient's code.
import { html, type TemplateResult } from 'lit-html'
import './patients.css'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { openScreen, pressEffectMs, redirectDelayMs } from '../../core/navigation'
import { joinScreenParams, requireScreenParams } from '../../core/screenParams'
import { card, row, tabBar, uiText } from '../../core/ui'
import type { Invitation } from '../../core/wire/patients'

/** Opens the section's start screen instead if the user comes from outside the section. */
export const requirePatientsSection = requireScreenParams(['PATIENT'], () =>
  openScreen('HomeAplication_p11', { target: 'content', delayMs: redirectDelayMs }),
)

// The parameter of the screen for invitations says which of its two panels opens: the form, or the list of invitations. `PAGE_`
// tells `unsavedInput.ts` that this isn't an item, so that what the user has typed is restored whichever panel opens.
export const formPanel = 'PAGE_home'
export const listPanel = 'PAGE_list'
export type InvitationPanel = typeof formPanel | typeof listPanel

export const panelParams = (panel: InvitationPanel): string => joinScreenParams('PATIENT', panel)

export const patientListTabs = (active: 'recherche' | 'list'): TemplateResult => {
  const tabFor = (screen: 'recherche' | 'list') => ({
    id: `idgoto_p${screen}`,
    active: screen === active,
    onTap: () => openScreen(`HomeAplication_p11-fichepatient_${screen}`, { target: 'content', delayMs: pressEffectMs }),
  })
  return tabBar(
    [
      { ...tabFor('recherche'), icon: 'search', label: Lang_txt_G[txtG.searchByName] },
      { ...tabFor('list'), icon: 'list', label: Lang_txt[txt.allPatients] },
    ],
    { id: 'patients_tabs', label: Lang_txt[txt.patientFiles], labelsBelow: true },
  )
}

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
