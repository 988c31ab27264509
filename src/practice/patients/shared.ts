// What the screens of the patients' section have in common.
import { html, type TemplateResult } from 'lit-html'
import './patients.css'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { openScreen, pressEffectMs, redirectDelayMs } from '../../core/navigation'
import { requireScreenParams } from '../../core/screenParams'
import { card, row, tabBar, uiText } from '../../core/ui'
import type { Invitation } from '../../core/wire/patients'

/**
 * A guard that only lets a screen open from within the patients' section. Otherwise, the guard opens the section's start
 * screen.
 */
export const requirePatientsSection = requireScreenParams(['PATIENT'], () =>
  openScreen('HomeAplication_p11', { target: 'content', delayMs: redirectDelayMs }),
)

/** Returns two tabs: one opens the search for patients by name, the other the list of all patients. */
export const patientListTabs = (active: 'recherche' | 'list'): TemplateResult => {
  const open = (screen: 'recherche' | 'list') => () =>
    openScreen(`HomeAplication_p11-fichepatient_${screen}`, { target: 'content', delayMs: pressEffectMs })
  return tabBar(
    [
      {
        id: 'idgoto_precherche',
        icon: 'search',
        label: Lang_txt_G[txtG.searchByName],
        active: active === 'recherche',
        onTap: open('recherche'),
      },
      {
        id: 'idgoto_plist',
        icon: 'list',
        label: Lang_txt[txt.allPatients],
        active: active === 'list',
        onTap: open('list'),
      },
    ],
    { id: 'patients_tabs', label: Lang_txt[txt.patientFiles], labelsBelow: true },
  )
}

interface PatientCodeCard {
  title: unknown
  text: unknown
  /** The buttons next to the code. */
  controls: unknown
}

/**
 * Returns a card with the code that the practice has given to a patient. The list of pending invitations and the search for
 * patients both consist of such cards.
 */
export const patientCodeCard = ({ id, code }: Invitation, { title, text, controls }: PatientCodeCard): TemplateResult =>
  card(
    html`
      ${row({ leading: 'user', title, text })}
      <div class="invitation_foot"><strong class="invitation_code"><span>${uiText('code')}</span> ${code}</strong> ${controls}</div>`,
    { id: `Listafiche_${id}` },
  )
