// The way into the parcel box, for an account with a plan.
import { html, nothing } from 'lit-html'
import { noPlan } from '../core/storage/keys'
import './laboratory.css'
import { accountScreen, currentAccount, openAccountScreen } from '../core/account'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { hasAnyRight, permissions } from '../core/rights'
import { session } from '../core/storage/stores'
import { badge, type IconName, icon } from '../core/ui'
import { isLaboratory } from '../core/wire/professions'
import { parcelRights, type RightName, subscriptionRights } from '../core/wire/rights'

const fonction_AbonnementColisBOITE = () => openAccountScreen(accountScreen.parcelBox)
const fonction_AbonnementColisLISTLABORATOIRE = () => openAccountScreen(accountScreen.subscribedLaboratories)
const fonction_AbonnementColisLISTDENTIST = () => openAccountScreen(accountScreen.subscribedDentists)
const fonction_AbonnementColisGistion = () => openAccountScreen(accountScreen.subscription)

interface Entry {
  id: string
  icon: IconName
  text: () => string
  flag: RightName
  /** Without it the entry only says whose strip this is. */
  open?: () => unknown
}

const box: Entry = {
  id: 'id_AbonnementColisBOITE',
  icon: 'box',
  text: () => Lang_txt[txt.parcelBox],
  flag: parcelRights.enter,
  open: fonction_AbonnementColisBOITE,
}
const clients = { text: () => Lang_txt[txt.clients], flag: subscriptionRights.seeSubscribers } as const

const ofLaboratory: Entry[] = [
  {
    id: 'id_MyLaboFicheTechnique',
    icon: 'microscope',
    text: () => Lang_txt[txt.laboratory],
    flag: subscriptionRights.seeOrderFiles,
  },
  box,
  { ...clients, id: 'id_AbonnementColisLISTDENTIST', icon: 'users', open: fonction_AbonnementColisLISTDENTIST },
  {
    id: 'id_AbonnementColisGistion',
    icon: 'settings',
    text: () => Lang_txt[txt.subscription],
    flag: subscriptionRights.seeSettings,
    open: fonction_AbonnementColisGistion,
  },
]

const ofPractice: Entry[] = [
  {
    id: 'id_MyDentistFicheTechnique',
    icon: 'stethoscope',
    text: () => Lang_txt[txt.practice],
    flag: subscriptionRights.seeOrderFiles,
  },
  box,
  {
    ...clients,
    id: 'id_AbonnementColisLISTLABORATOIRE',
    icon: 'microscope',
    open: fonction_AbonnementColisLISTLABORATOIRE,
  },
]

const ownsLaboratory = () => isLaboratory(currentAccount().kind)

/** What the account's main screen found out about the plan. */
const hasPlan = () => !['', 'vide', noPlan].includes(ownsLaboratory() ? session.laboratoryPlan : session.practicePlan)

export const parcelBoxNav = ({ shown = hasPlan(), parcels = '0' } = {}) => {
  const rights = permissions()
  const entries = (ownsLaboratory() ? ofLaboratory : ofPractice).filter(({ flag }) => hasAnyRight(rights, flag))
  if (!shown || entries.length === 0) return nothing
  return html`
    <nav id="page_abonn" class="plan_strip" aria-label=${Lang_txt[txt.subscription]}>
      ${entries.map(({ id, icon: name, text, open }) => {
        const count =
          id === box.id && parcels !== '0'
            ? badge(html`<b id="NBR_AbonnementColisBOITE">${parcels}</b>`, 'red')
            : nothing
        const content = html`${icon(name, 24)} <span>${text()}</span> ${count}`
        return open
          ? html`<button type="button" id=${id} @click=${open}>${content}</button>`
          : html`<div id=${id}>${content}</div>`
      })}
    </nav>`
}
