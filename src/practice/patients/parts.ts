// What the screens about a practice's patients share.
import { html } from 'lit-html'
import './patients.css'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { openScreen } from '../../core/navigation'
import { requireScreenParams } from '../../core/screenParams'
import { card, row, tabBar, uiText } from '../../core/ui'
import type { Invitation } from '../../core/wire/patients'

/** Only who comes from the patients' home gets in. */
export const requirePatientsHome = requireScreenParams(['PATIENT'], () =>
  openScreen('HomeAplication_p11', { target: 'content', delayMs: 100 }),
)

/** Patients are searched by name, or all listed. */
export const patientListTabs = (active: 'recherche' | 'list') => {
  const open = (screen: 'recherche' | 'list') => () =>
    openScreen(`HomeAplication_p11-fichepatient_${screen}`, { target: 'content', delayMs: 400 })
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

/** An invitation with its code, which is read out to the patient, and what can be done with it. */
export const invitationCard = ({ id, code }: Invitation, words: { title: unknown; text: unknown }, controls: unknown) =>
  card(
    html`
      ${row({ leading: 'user', ...words })}
      <div class="invitation_foot"><strong class="invitation_code"><span>${uiText('code')}</span> ${code}</strong> ${controls}</div>`,
    { id: `Listafiche_${id}` },
  )
