// The two bars at the top of a laboratory's own screens. Practices only see the one for the parcel box.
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
import { badge, emptyState, pageHeader, type Tab, tabBar, uiText } from '../core/ui'
import { isLaboratory } from '../core/wire/professions'
import { laboratoryRights, parcelRights, subscriptionRights } from '../core/wire/rights'
import type { RightName } from '../core/wire/rightsLayouts'
import type { ScreenName } from '../core/wire/screenNames'

const tab = (content: Pick<Tab, 'id' | 'icon' | 'label' | 'active'>, right: RightName, onTap = () => {}): Tab => ({
  ...content,
  hidden: !hasAnyRight(right),
  onTap,
})
const openTab = (screen: ScreenName) => openScreen(screen, { target: 'content' })

// ---- A laboratory's gallery and working hours ----

export const laboratoryTabs = (activeTab?: 'gallery' | 'workingHours'): TemplateResult => {
  const tabs = [
    tab(
      { id: 'idgoto_gallery', icon: 'images', label: Lang_txt[txt.gallery], active: activeTab === 'gallery' },
      laboratoryRights.editGallery,
      () => openTab('HomeAplication_laboratoire_dentaire_p1-GalleryEdit'),
    ),
    tab(
      { id: 'idgoto_worktime', icon: 'clock', label: Lang_txt[txt.workingHours], active: activeTab === 'workingHours' },
      laboratoryRights.editWorkingHours,
      () => openTab('HomeAplication_laboratoire_dentaire_p1-WorktimeEdit'),
    ),
  ]
  return tabBar(tabs, { id: 'page_info', label: Lang_txt[txt.laboratories] })
}

// ---- The parcel box, a service with which laboratories and practices exchange parcels ----

const isLaboratoryAccount = () => isLaboratory(currentAccount().kind)
const openParcelBox = () =>
  openTab(
    isLaboratoryAccount()
      ? 'HomeAplication_laboratoire_dentaire_p1_AbonnementColisBOITE'
      : 'HomeAplication_p1_AbonnementColisBOITE',
  )
const openLaboratories = () => openTab('HomeAplication_p1_AbonnementColisLISTLABORATOIRE')
const openDentists = () => openTab('HomeAplication_laboratoire_dentaire_p1_AbonnementColisLISTDENTIST')
const openSubscription = () => openTab('HomeAplication_laboratoire_dentaire_p1_AbonnementColisGistion')

/** False until the laboratory's catalogue or the practice's list of laboratories has been loaded. */
const hasStoredPlan = () => (isLaboratoryAccount() ? Boolean(session.laboratoryPlan) : session.hasPracticePlan)

/** Only for accounts with a plan for this service. The app's texts call the plan a subscription. */
export const parcelBoxTabs = ({ hasPlan = hasStoredPlan(), parcelCount = '0' } = {}): TemplateResult => {
  const { seeOrderFiles, seeSubscribers, seeSettings } = subscriptionRights
  const clients = Lang_txt[txt.clients]
  const subscription = Lang_txt[txt.subscription]
  const count = Number(parcelCount) ? badge(html`<b id="NBR_AbonnementColisBOITE">${parcelCount}</b>`, 'red') : nothing
  const boxLabel = html`${Lang_txt[txt.parcelBox]} ${count}`
  const box = tab({ id: 'id_AbonnementColisBOITE', icon: 'box', label: boxLabel }, parcelRights.enter, openParcelBox)
  // The first tab only names the laboratory or the practice.
  const tabsForLaboratory = [
    tab({ id: 'id_MyLaboFicheTechnique', icon: 'microscope', label: Lang_txt[txt.laboratory] }, seeOrderFiles),
    box,
    tab({ id: 'id_AbonnementColisLISTDENTIST', icon: 'users', label: clients }, seeSubscribers, openDentists),
    tab({ id: 'id_AbonnementColisGistion', icon: 'settings', label: subscription }, seeSettings, openSubscription),
  ]
  const tabsForPractice = [
    tab({ id: 'id_MyDentistFicheTechnique', icon: 'stethoscope', label: Lang_txt[txt.practice] }, seeOrderFiles),
    box,
    // The platform calls both sides of the exchange clients.
    tab(
      { id: 'id_AbonnementColisLISTLABORATOIRE', icon: 'microscope', label: clients },
      seeSubscribers,
      openLaboratories,
    ),
  ]
  const tabs = isLaboratoryAccount() ? tabsForLaboratory : tabsForPractice
  return tabBar(tabs, { id: 'page_abonn', label: subscription, labelsBelow: true, hidden: !hasPlan })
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
  openDentists as fonction_AbonnementColisLISTDENTIST,
  openLaboratories as fonction_AbonnementColisLISTLABORATOIRE,
  openParcelBox as fonction_AbonnementColisBOITE,
  openSubscription as fonction_AbonnementColisGistion,
}
