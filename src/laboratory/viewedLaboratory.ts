// A laboratory's contact details, with links to its gallery and its working hours. Both screens show the same card again.
import { html, nothing, type TemplateResult } from 'lit-html'
import './laboratory.css'
import { type AccountScreen, accountScreen, openScreenForAccountKind } from '../core/account/accountScreens'
import { hasAnyRight } from '../core/account/rights'
import { goBack } from '../core/back'
import { openExternalPage } from '../core/device/links'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { mainWindow } from '../core/shell'
import { contactDetailsKey } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'
import { card, type IconName, icon, pageHeader, row } from '../core/ui'
import { mapButtonLabel } from '../core/ui/texts/mapButtonLabel'
import { optional } from '../core/wire/codec'
import { contactDetailsCodec } from '../core/wire/laboratories'
import { laboratoryRights } from '../core/wire/rights'

/** Whether the user may see a laboratory's contact details, gallery and working hours. */
export const canSeeLaboratoryDetails = (): boolean => hasAnyRight(laboratoryRights.seeDetails)

/** The comma in a position such as "33.57,-7.58" isn't encoded, because it separates the latitude from the longitude. */
const mapUrl = (position: string) =>
  `https://www.google.com/maps/place/${encodeURIComponent(position).replace('%2C', ',')}`

const linkButton = (iconName: IconName, label: unknown, onTap: () => void, isCurrent = false) => html`
  <button type="button" aria-current=${isCurrent ? 'page' : nothing} @click=${onTap}><span class="lead tone_teal">${icon(iconName)}</span> <span>${label}</span></button>`

export const laboratoryInfoCard = (
  id: string,
  { position, phone, manager, address }: Record<'position' | 'phone' | 'manager' | 'address', string>,
): TemplateResult => {
  const screenButton = (iconName: IconName, label: string, screen: AccountScreen) => {
    const openForLaboratory = () => {
      persistent.viewedLaboratoryId = id
      openScreenForAccountKind(screen)
    }
    // The page's URL ends with the name of the current screen.
    return linkButton(iconName, label, openForLaboratory, window.location.search.endsWith(screen))
  }
  const openMap = () => openExternalPage(mapUrl(position))
  const call = () => mainWindow().dialNumber(phone)
  return card([
    row({ leading: 'pin', title: manager, text: address }),
    html`
        <div class="laboratory_links fours">
          <div>
            ${screenButton('images', Lang_txt[txt.gallery], accountScreen.gallery)}
            ${screenButton('clock', Lang_txt[txt.workingHours], accountScreen.workingHours)}
          </div>
          <div ?hidden=${!position && !phone}>
            ${position ? linkButton('map', mapButtonLabel(), openMap) : nothing}
            ${phone ? linkButton('phone', Lang_txt_G[txtG.phone], call) : nothing}
          </div>
        </div>`,
  ])
}

// ---- The screens behind the links ----

export const { viewedLaboratoryId } = persistent

export const viewedLaboratoryHeader = (title: string): unknown[] => {
  // Undefined if the screen with the laboratory's catalogue hasn't stored them.
  const details = optional(contactDetailsCodec).read(session[contactDetailsKey(viewedLaboratoryId)] ?? '')
  return [
    pageHeader(title, { back: goBack, subtitle: details?.name }),
    details ? laboratoryInfoCard(viewedLaboratoryId, details) : nothing,
  ]
}
