// The navigation bar of the parcel box, a service with which laboratories and practices exchange parcels. Only accounts with
// a plan for this service have the bar. The app's texts call this plan a subscription.
import { html, nothing, type TemplateResult } from 'lit-html'
import './laboratory.css'
import { accountScreen, openScreenForAccountKind } from '../core/account/accountScreens'
import { currentAccount } from '../core/account/currentAccount'
import { hasAnyRight } from '../core/account/rights'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { session } from '../core/storage/stores'
import { badge, type IconName, icon } from '../core/ui'
import { isLaboratory } from '../core/wire/professions'
import { parcelRights, subscriptionRights } from '../core/wire/rights'
import type { RightName } from '../core/wire/rightsLayouts'

const openParcelBox = (): boolean => openScreenForAccountKind(accountScreen.parcelBox)
const openSubscribedLaboratories = (): boolean => openScreenForAccountKind(accountScreen.subscribedLaboratories)
const openSubscribedDentists = (): boolean => openScreenForAccountKind(accountScreen.subscribedDentists)
const openSubscription = (): boolean => openScreenForAccountKind(accountScreen.subscription)

interface NavItem {
  id: string
  icon: IconName
  label: () => string
  right: RightName
  /** Missing for the item that only names the laboratory or the practice. */
  onTap?: () => unknown
}

const parcelBoxItem: NavItem = {
  id: 'id_AbonnementColisBOITE',
  icon: 'box',
  label: () => Lang_txt[txt.parcelBox],
  right: parcelRights.enter,
  onTap: openParcelBox,
}

const laboratoryItems: NavItem[] = [
  {
    id: 'id_MyLaboFicheTechnique',
    icon: 'microscope',
    label: () => Lang_txt[txt.laboratory],
    right: subscriptionRights.seeOrderFiles,
  },
  parcelBoxItem,
  {
    id: 'id_AbonnementColisLISTDENTIST',
    icon: 'users',
    label: () => Lang_txt[txt.clients],
    right: subscriptionRights.seeSubscribers,
    onTap: openSubscribedDentists,
  },
  {
    id: 'id_AbonnementColisGistion',
    icon: 'settings',
    label: () => Lang_txt[txt.subscription],
    right: subscriptionRights.seeSettings,
    onTap: openSubscription,
  },
]

const practiceItems: NavItem[] = [
  {
    id: 'id_MyDentistFicheTechnique',
    icon: 'stethoscope',
    label: () => Lang_txt[txt.practice],
    right: subscriptionRights.seeOrderFiles,
  },
  parcelBoxItem,
  {
    id: 'id_AbonnementColisLISTLABORATOIRE',
    icon: 'microscope',
    // The platform calls both sides of the exchange clients.
    label: () => Lang_txt[txt.clients],
    right: subscriptionRights.seeSubscribers,
    onTap: openSubscribedLaboratories,
  },
]

const isLaboratoryAccount = () => isLaboratory(currentAccount().kind)

/** False until the laboratory's catalogue editor or the practice's list of laboratories is loaded. */
const hasStoredPlan = () => (isLaboratoryAccount() ? Boolean(session.laboratoryPlan) : session.hasPracticePlan)

const navItem = ({ id, icon: iconName, label, onTap }: NavItem, parcelCount: string) => {
  const showsCount = id === parcelBoxItem.id && !['', '0'].includes(parcelCount)
  const count = showsCount ? badge(html`<b id="NBR_AbonnementColisBOITE">${parcelCount}</b>`, 'red') : nothing
  const content = html`${icon(iconName, 24)} <span>${label()}</span> ${count}`
  if (!onTap) return html`<div id=${id}>${content}</div>`
  return html`<button type="button" id=${id} @click=${onTap}>${content}</button>`
}

/** The screens that load the account's plan pass `hasPlan`. */
export const parcelBoxNavBar = ({
  hasPlan = hasStoredPlan(),
  parcelCount = '0',
} = {}): TemplateResult | typeof nothing => {
  const items = isLaboratoryAccount() ? laboratoryItems : practiceItems
  const allowedItems = items.filter(({ right }) => hasAnyRight(right))
  if (!hasPlan || allowedItems.length === 0) return nothing
  return html`
    <nav id="page_abonn" class="parcel_box_nav" aria-label=${Lang_txt[txt.subscription]}>
      ${allowedItems.map(item => navItem(item, parcelCount))}
    </nav>`
}

// Exported under the names that the platform's documentation uses.
export {
  openParcelBox as fonction_AbonnementColisBOITE,
  openSubscribedDentists as fonction_AbonnementColisLISTDENTIST,
  openSubscribedLaboratories as fonction_AbonnementColisLISTLABORATOIRE,
  openSubscription as fonction_AbonnementColisGistion,
}
