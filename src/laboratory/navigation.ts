// The bars at the top of the screens for laboratories, and the screen to which the tabs of the parcel box lead.
import { html, nothing, type TemplateResult } from 'lit-html'
import './laboratory.css'
import { currentAccount } from '../core/account/currentAccount'
import { hasAnyRight } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen } from '../core/navigation'
import { defineScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { badge, emptyState, type IconName, pageHeader, type Tab, tabBar, uiText } from '../core/ui'
import { isLaboratory } from '../core/wire/professions'
import { laboratoryRights, parcelRights, subscriptionRights } from '../core/wire/rights'
import type { RightName } from '../core/wire/rightsLayouts'
import type { ScreenName } from '../core/wire/screenNames'

const tab = (id: string, icon: IconName, label: unknown, right: RightName, onTap = () => {}): Tab => ({
  id,
  icon,
  label,
  hidden: !hasAnyRight(right),
  onTap,
})

const openTab = (screen: ScreenName) => openScreen(screen, { target: 'content' })

// ---- A laboratory's gallery and working hours ----

export const laboratoryTabs = (activeTab?: 'gallery' | 'workingHours'): TemplateResult => {
  const { editGallery, editWorkingHours } = laboratoryRights
  const openGallery = () => openTab('HomeAplication_laboratoire_dentaire_p1-GalleryEdit')
  const openHours = () => openTab('HomeAplication_laboratoire_dentaire_p1-WorktimeEdit')
  const gallery = tab('idgoto_gallery', 'images', Lang_txt[txt.gallery], editGallery, openGallery)
  const workingHours = tab('idgoto_worktime', 'clock', Lang_txt[txt.workingHours], editWorkingHours, openHours)
  return tabBar(
    [
      { ...gallery, active: activeTab === 'gallery' },
      { ...workingHours, active: activeTab === 'workingHours' },
    ],
    { id: 'page_info', label: Lang_txt[txt.laboratories] },
  )
}

// ---- The parcel box, a service with which laboratories and practices exchange parcels ----

const isLaboratoryAccount = () => isLaboratory(currentAccount().kind)

const openParcelBox = () =>
  openTab(
    isLaboratoryAccount()
      ? 'HomeAplication_laboratoire_dentaire_p1_AbonnementColisBOITE'
      : 'HomeAplication_p1_AbonnementColisBOITE',
  )
const openSubscribedLaboratories = () => openTab('HomeAplication_p1_AbonnementColisLISTLABORATOIRE')
const openSubscribedDentists = () => openTab('HomeAplication_laboratoire_dentaire_p1_AbonnementColisLISTDENTIST')
const openSubscription = () => openTab('HomeAplication_laboratoire_dentaire_p1_AbonnementColisGistion')

/** False until the laboratory's catalogue or the practice's list of laboratories has been loaded. */
const hasStoredPlan = () => (isLaboratoryAccount() ? Boolean(session.laboratoryPlan) : session.hasPracticePlan)

/** Only for accounts with a plan for this service. The app's texts call the plan a subscription. */
export const parcelBoxTabs = ({ hasPlan = hasStoredPlan(), parcelCount = '0' } = {}): TemplateResult => {
  const { seeOrderFiles, seeSubscribers, seeSettings } = subscriptionRights
  const clients = Lang_txt[txt.clients]
  const count = ['', '0'].includes(parcelCount)
    ? nothing
    : badge(html`<b id="NBR_AbonnementColisBOITE">${parcelCount}</b>`, 'red')
  const boxLabel = html`${Lang_txt[txt.parcelBox]} ${count}`
  const box = tab('id_AbonnementColisBOITE', 'box', boxLabel, parcelRights.enter, openParcelBox)
  // The first tab only names the laboratory or the practice.
  const tabs = isLaboratoryAccount()
    ? [
        tab('id_MyLaboFicheTechnique', 'microscope', Lang_txt[txt.laboratory], seeOrderFiles),
        box,
        tab('id_AbonnementColisLISTDENTIST', 'users', clients, seeSubscribers, openSubscribedDentists),
        tab('id_AbonnementColisGistion', 'settings', Lang_txt[txt.subscription], seeSettings, openSubscription),
      ]
    : [
        tab('id_MyDentistFicheTechnique', 'stethoscope', Lang_txt[txt.practice], seeOrderFiles),
        box,
        // The platform calls both sides of the exchange clients.
        tab('id_AbonnementColisLISTLABORATOIRE', 'microscope', clients, seeSubscribers, openSubscribedLaboratories),
      ]
  return tabBar(tabs, { id: 'page_abonn', label: Lang_txt[txt.subscription], labelsBelow: true, hidden: !hasPlan })
}

/** The app doesn't offer this service yet. */
export const parcelBoxScreen = defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  view: () => [
    parcelBoxTabs(),
    pageHeader(Lang_txt[txt.parcelBox], { back: goBack }),
    emptyState(uiText('unavailable')),
  ],
})

// Exported under the names that the platform's documentation uses.
export {
  openParcelBox as fonction_AbonnementColisBOITE,
  openSubscribedDentists as fonction_AbonnementColisLISTDENTIST,
  openSubscribedLaboratories as fonction_AbonnementColisLISTLABORATOIRE,
  openSubscription as fonction_AbonnementColisGistion,
}
