// A practice's patients, on three screens: the start screen, a search by name, and the list of all patients who have accepted an
// invitation.
import { html } from 'lit-html'
import './patients.css'
import { menuTab, sectionMenu } from '../../core/account/sectionMenu'
import { goBack } from '../../core/back'
import { requireSectionAccess } from '../../core/guards'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { nameSearchFieldAndResults } from '../../core/lists/nameSearch'
import { pagedList } from '../../core/lists/pagedList'
import { openScreen, pressEffectMs, redirectDelayMs } from '../../core/navigation'
import { sendRequest } from '../../core/request/sendRequest'
import { defineScreen } from '../../core/screen'
import { joinScreenParams, requireScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { avatar, card, emptyState, iconButton, pageHeader, row, tabBar, tile, tileGrid, uiText } from '../../core/ui'
import { type Invitation, linkedPatient, listPatientsRequest, searchPatientsRequest } from '../../core/wire/patients'

// ---- The start screen ----

type PatientsScreen = 'fichepatient_plus' | 'fichepatient_recherche' | 'fichepatient_list'

const openPatientsScreen = (name: PatientsScreen): void =>
  openScreen(`HomeAplication_p11-${name}`, {
    target: 'content',
    delayMs: pressEffectMs,
    params: joinScreenParams('PATIENT', 'PAGE_home'),
  })

/** A service without `onTap` doesn't exist yet. */
const serviceTile = (name: string, label: string, onTap?: () => void) =>
  tile({
    id: `pageclick_${name}`,
    icon: `photo/patientdentiste/${name}.png`,
    label,
    labelId: `txt_${name}`,
    unavailable: !onTap,
    onTap: onTap ?? (() => {}),
  })

export const patientsHome = defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.more),
  guards: [requireSectionAccess(() => persistent.hasAppointments)],
  view: () => [
    pageHeader(Lang_txt[txt.patientFiles], { back: goBack }),
    tileGrid([
      serviceTile('fichepatient_plus', Lang_txt[txt.addPatients], () => openPatientsScreen('fichepatient_plus')),
      serviceTile('fichepatient_recherche', Lang_txt[txt.patientFilesTile], () =>
        openPatientsScreen('fichepatient_recherche'),
      ),
      serviceTile('bill', Lang_txt[txt.billing]),
      serviceTile('actualitespublicites', Lang_txt[txt.newsAndAnnouncements]),
      serviceTile('settings', Lang_txt[txt.patientSettings]),
    ]),
  ],
})

/** The other screens only open from the start screen. */
export const requirePatientsSection = requireScreenParams(['PATIENT'], () =>
  openScreen('HomeAplication_p11', { target: 'content', delayMs: redirectDelayMs }),
)

/** Shows the code that the practice has given to a patient. */
export const cardWithCode = (
  { id, code }: Invitation,
  { title, text, controls }: Record<'title' | 'text' | 'controls', unknown>,
) =>
  card(
    html`
      ${row({ leading: 'user', title, text })}
      <div class="invitation_foot"><strong class="invitation_code"><span>${uiText('code')}</span> ${code}</strong> ${controls}</div>`,
    { id: `Listafiche_${id}` },
  )

// ---- Searching for a patient ----

const patientTabs = (active: 'recherche' | 'list') => {
  const tabFor = (screen: 'recherche' | 'list') => ({
    id: `idgoto_p${screen}`,
    active: screen === active,
    onTap: () => openPatientsScreen(`fichepatient_${screen}`),
  })
  return tabBar(
    [
      { ...tabFor('recherche'), icon: 'search', label: Lang_txt_G[txtG.searchByName] },
      { ...tabFor('list'), icon: 'list', label: Lang_txt[txt.allPatients] },
    ],
    { id: 'patients_tabs', label: Lang_txt[txt.patientFiles], labelsBelow: true },
  )
}

const foundPatients = nameSearchFieldAndResults({
  request: async name => (await sendRequest(searchPatientsRequest, () => ({ name }))).patients,
  card: patient =>
    cardWithCode(patient, {
      title: patient.name,
      text: html`${patient.phone}<br>${patient.date}`,
      controls: [
        iconButton('info', Lang_txt[txt.generalInformation], () => {}, { unavailable: true }),
        iconButton('receipt', Lang_txt[txt.billing], () => {}, { unavailable: true }),
      ],
    }),
})

export const patientSearch = defineScreen({
  window: 'framed',
  guards: [requirePatientsSection],
  view: () => html`
    ${patientTabs('recherche')}
    ${pageHeader(Lang_txt[txt.searchPatients], { back: goBack, actions: foundPatients.statusIcon() })}
    ${foundPatients.view(Lang_txt[txt.patientName])}`,
})

// ---- All patients ----

const allPatients = pagedList({
  owner: 'HomeAplication_p11-fichepatient_list',
  rowCodec: linkedPatient,
  request: (offset, anchor) => sendRequest(listPatientsRequest, () => ({ offset, anchor })),
  anchor: ({ time }) => time,
})

export const patientList = defineScreen({
  window: 'framed',
  guards: [requirePatientsSection],
  load: allPatients.load,
  view: () => [
    patientTabs('list'),
    pageHeader(Lang_txt[txt.allPatients], { back: goBack }),
    allPatients.view(
      ({ name, phone, photo }) => card(row({ leading: avatar(photo), title: name, text: phone })),
      emptyState(Lang_txt_G[txtG.nothingToDisplay]),
    ),
  ],
})

// Exported under the name that the platform's documentation uses.
export { openPatientsScreen as fonction_gotopage }
