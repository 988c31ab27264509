// The patients who have accepted an invitation. The practice can search for them by name, or list all who use the patient area.
import { html } from 'lit-html'
import { goBack } from '../../core/back'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { nameSearchFieldAndResults } from '../../core/lists/nameSearch'
import { pagedList } from '../../core/lists/pagedList'
import { openScreen, pressEffectMs } from '../../core/navigation'
import { sendRequest } from '../../core/request/sendRequest'
import { defineScreen } from '../../core/screen'
import { avatar, card, emptyState, iconButton, labelWithScreenReaderText, pageHeader, row, tabBar } from '../../core/ui'
import { linkedPatient, listPatientsRequest, searchPatientsRequest } from '../../core/wire/patients'
import { patientCodeCard, requirePatientsSection } from './patientsSection'

const tabs = (active: 'recherche' | 'list') => {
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

// ---- Searching for a patient ----

const foundPatients = nameSearchFieldAndResults({
  request: async name => (await sendRequest(searchPatientsRequest, () => ({ name }))).patients,
  card: patient =>
    patientCodeCard(patient, {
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
    ${tabs('recherche')}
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
    tabs('list'),
    pageHeader(labelWithScreenReaderText(Lang_txt[txt.patientFiles], Lang_txt[txt.allPatients]), { back: goBack }),
    allPatients.view(
      ({ name, phone, photo }) => card(row({ leading: avatar(photo), title: name, text: phone })),
      emptyState(Lang_txt_G[txtG.nothingToDisplay]),
    ),
  ],
})
