import { html } from 'lit-html'
import { goBack } from '../../core/back'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { nameSearchFieldAndResults } from '../../core/lists/nameSearch'
import { sendRequest } from '../../core/request/sendRequest'
import { defineScreen } from '../../core/screen'
import { readScreenParams } from '../../core/screenParams'
import { session } from '../../core/storage/stores'
import { iconButton, pageHeader } from '../../core/ui'
import { searchPatientsRequest } from '../../core/wire/patients'
import { formPanel, panelParams, patientCodeCard, patientListTabs, requirePatientsSection } from './patientsSection'

const patients = nameSearchFieldAndResults({
  request: async (name, isLatest) =>
    (await sendRequest(searchPatientsRequest, () => ({ name }), { isStillWanted: isLatest })).patients,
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

export default defineScreen({
  window: 'framed',
  guards: [requirePatientsSection],
  load: () => {
    // Usually "PAGE_home", but the screen for invitations passes the phone number of a patient who has already accepted one.
    const [phoneOrPanel = ''] = readScreenParams()
    const isPhoneNumber = /^\d+$/.test(phoneOrPanel)
    if (!isPhoneNumber) return
    // Otherwise, the app would search for the number again when the user returns to this screen.
    session.screenParams = panelParams(formPanel)
    return patients.search(phoneOrPanel)
  },
  view: () => html`
    ${patientListTabs('recherche')}
    ${pageHeader(Lang_txt[txt.searchPatients], { back: goBack, actions: patients.statusIcon() })}
    ${patients.view(Lang_txt[txt.patientName])}`,
})
