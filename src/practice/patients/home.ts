// The start screen for patients' files. A practice adds a patient by inviting them to its patient area: see `invitations.ts`.
import { menuTab, sectionMenu } from '../../core/account/sectionMenu'
import { goBack } from '../../core/back'
import { requireSectionAccess } from '../../core/guards'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { openScreen, pressEffectMs } from '../../core/navigation'
import { defineScreen } from '../../core/screen'
import { joinScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { pageHeader, tile, tileGrid } from '../../core/ui'

const labels = () => ({
  fichepatient_plus: Lang_txt[txt.addPatients],
  fichepatient_recherche: Lang_txt[txt.patientFilesTile],
  bill: Lang_txt[txt.billing],
  actualitespublicites: Lang_txt[txt.newsAndAnnouncements],
  settings: Lang_txt[txt.patientSettings],
})
type Service = keyof ReturnType<typeof labels>

/** The other services don't exist yet. */
const isAvailable = (service: Service) => service === 'fichepatient_plus' || service === 'fichepatient_recherche'

const openPatientService = (service: Service): void => {
  if (!isAvailable(service)) return
  // The screen for invitations opens with its form.
  const params = joinScreenParams('PATIENT', 'PAGE_home')
  openScreen(`HomeAplication_p11-${service}`, { target: 'content', delayMs: pressEffectMs, params })
}

export default defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.more),
  guards: [requireSectionAccess(() => persistent.hasAppointments)],
  view: () => [
    pageHeader(Lang_txt[txt.patientFiles], { back: goBack }),
    tileGrid(
      (Object.entries(labels()) as [Service, string][]).map(([service, label]) =>
        tile({
          id: `pageclick_${service}`,
          icon: `photo/patientdentiste/${service}.png`,
          label,
          labelId: `txt_${service}`,
          unavailable: !isAvailable(service),
          onTap: () => openPatientService(service),
        }),
      ),
    ),
  ],
})

// Exported under the name that the platform's documentation uses.
export { openPatientService as fonction_gotopage }
