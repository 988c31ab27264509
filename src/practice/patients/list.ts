// Lists all patients who use the patient area of the practice.
import { goBack } from '../../core/back'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { pagedList } from '../../core/lists/pagedList'
import { openScreen } from '../../core/navigation'
import { sendRequest } from '../../core/request/sendRequest'
import { defineScreen } from '../../core/screen'
import {
  avatar,
  button,
  card,
  defaultAvatar,
  emptyState,
  labelWithScreenReaderText,
  pageHeader,
  row,
} from '../../core/ui'
import { linkedPatient, listPatientsRequest } from '../../core/wire/patients'
import { formPanel, panelParams, patientListTabs, requirePatientsSection } from './patientsSection'

const patients = pagedList({
  owner: 'HomeAplication_p11-fichepatient_list',
  rowCodec: linkedPatient,
  request: (offset, anchor) => sendRequest(listPatientsRequest, () => ({ offset, anchor })),
  anchor: ({ time }) => time,
})

const openInvitationForm = () =>
  openScreen('HomeAplication_p11-fichepatient_plus', { target: 'content', params: panelParams(formPanel) })

export default defineScreen({
  window: 'framed',
  guards: [requirePatientsSection],
  load: patients.load,
  view: () => [
    patientListTabs('list'),
    pageHeader(labelWithScreenReaderText(Lang_txt[txt.patientFiles], Lang_txt[txt.allPatients]), { back: goBack }),
    patients.view(
      ({ name, phone, photo }) =>
        card(row({ leading: avatar(name, photo || defaultAvatar), title: name, text: phone })),
      emptyState(
        Lang_txt_G[txtG.nothingToDisplay],
        undefined,
        button(Lang_txt[txt.addPatients], openInvitationForm, { icon: 'user-plus' }),
      ),
    ),
  ],
})
