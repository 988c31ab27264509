// The way to a practice's patients: it invites them, and finds them again.
import { goBack } from '../../core/back'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { clearListCache } from '../../core/lists/listCache'
import { function_MENU, menuTab } from '../../core/menus'
import { openScreen } from '../../core/navigation'
import { defineScreen, requireSectionAccess } from '../../core/screen'
import { setScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { pageHeader, tile, tileGrid } from '../../core/ui'

const parts = () => ({
  fichepatient_plus: Lang_txt[txt.addPatients],
  fichepatient_recherche: Lang_txt[txt.patientFilesTile],
  bill: Lang_txt[txt.billing],
  actualitespublicites: Lang_txt[txt.newsAndAnnouncements],
  settings: Lang_txt[txt.patientSettings],
})
type Part = keyof ReturnType<typeof parts>

const leads = (part: Part): part is 'fichepatient_plus' | 'fichepatient_recherche' => part.startsWith('fichepatient')

const fonction_gotopage = (part: Part) => {
  if (!leads(part)) return
  setScreenParams('PATIENT', 'PAGE_home')
  openScreen(`HomeAplication_p11-${part}`, { target: 'content', delayMs: 400 })
}

export default defineScreen({
  window: 'framed',
  menu: () => function_MENU(menuTab.more),
  guards: [requireSectionAccess(() => persistent.hasAppointments === 'y')],
  load: clearListCache,
  view: () => [
    pageHeader(Lang_txt[txt.patientFiles], { back: goBack }),
    tileGrid(
      (Object.entries(parts()) as [Part, string][]).map(([part, label]) =>
        tile({
          id: `pageclick_${part}`,
          icon: `photo/patientdentiste/${part}.png`,
          label,
          labelId: `txt_${part}`,
          unavailable: !leads(part),
          onTap: () => fonction_gotopage(part),
        }),
      ),
    ),
  ],
})
