// A laboratory's contact details, with links to its gallery and its working hours. All three screens show them to practices.
import type { TemplateResult } from 'lit-html'
import { hasAnyRight } from '../core/account/rights'
import { goBack } from '../core/back'
import { openExternalPage } from '../core/device/links'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { mainWindow } from '../core/shell'
import { contactDetailsKey } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'
import { card, type IconName, pageHeader, row, type Tab, tabBar } from '../core/ui'
import { mapButtonLabel } from '../core/ui/texts/mapButtonLabel'
import { type Decoded, optional } from '../core/wire/codec'
import { contactDetailsCodec } from '../core/wire/laboratories'
import { laboratoryRights } from '../core/wire/rights'
import type { ScreenName } from '../core/wire/screenNames'

/** Whether the user may see a laboratory's contact details, gallery and working hours. */
export const canSeeLaboratoryDetails = (): boolean => hasAnyRight(laboratoryRights.seeDetails)

type ActiveTab = 'gallery' | 'workingHours'

const screenTitle = (name: ActiveTab) => (name === 'gallery' ? Lang_txt[txt.gallery] : Lang_txt[txt.workingHours])

type ContactDetails = Pick<Decoded<typeof contactDetailsCodec>, 'position' | 'phone' | 'manager' | 'address'>

export const laboratoryContact = (
  laboratoryId: string,
  { position, phone, manager, address }: ContactDetails,
  activeTab?: ActiveTab,
): TemplateResult[] => {
  const screenTab = (name: ActiveTab, icon: IconName, screen: ScreenName): Tab => ({
    id: `laboratory_${name}`,
    icon,
    label: screenTitle(name),
    active: name === activeTab,
    onTap: () => {
      persistent.viewedLaboratoryId = laboratoryId
      openScreen(screen, { target: 'content' })
    },
  })
  const openMap = () => openExternalPage(mapUrl(position))
  const call = () => mainWindow().dialNumber(phone)
  const tabs: Tab[] = [
    screenTab('gallery', 'images', 'HomeAplication_p1_gallery'),
    screenTab('workingHours', 'clock', 'HomeAplication_p1_worktime'),
    { id: 'laboratory_map', icon: 'map', label: mapButtonLabel(), hidden: !position, onTap: openMap },
    { id: 'laboratory_phone', icon: 'phone', label: Lang_txt_G[txtG.phone], hidden: !phone, onTap: call },
  ]
  return [
    card(row({ leading: 'pin', title: manager, text: address })),
    tabBar(tabs, { id: 'laboratory_links', label: Lang_txt[txt.laboratory], labelsBelow: true }),
  ]
}

/** The comma in a position such as "33.57,-7.58" isn't encoded, because it separates the latitude from the longitude. */
const mapUrl = (position: string) =>
  `https://www.google.com/maps/place/${encodeURIComponent(position).replace('%2C', ',')}`

// ---- The gallery and the working hours ----

export const { viewedLaboratoryId } = persistent

export const viewedLaboratoryHeader = (activeTab: ActiveTab): unknown[] => {
  // Undefined if the screen with the laboratory's catalogue hasn't stored them.
  const details = optional(contactDetailsCodec).read(session[contactDetailsKey(viewedLaboratoryId)] ?? '')
  return [
    pageHeader(screenTitle(activeTab), { back: goBack, subtitle: details?.name }),
    details && laboratoryContact(viewedLaboratoryId, details, activeTab),
  ]
}
