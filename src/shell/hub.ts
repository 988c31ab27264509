// The start screen of practices and laboratories, with a tile for each section that the user can open.
import { html, nothing } from 'lit-html'
import './shell.css'
import { openFirstSection } from '../core/account/accountScreens'
import { appSections } from '../core/account/appSections'
import { currentAccount, currentAccountIdAndRole, isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { hasAnyRight, missingRightsMessage } from '../core/account/rights'
import { appName } from '../core/constants'
import { requireSectionAccess } from '../core/guards'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs } from '../core/navigation'
import { defineScreen } from '../core/screen'
import { clearListCache } from '../core/storage/listCache'
import { persistent } from '../core/storage/stores'
import { heroCard, tile, tileGrid } from '../core/ui'
import { loyaltyConfigCodec } from '../core/wire/configuration'
import { isLaboratory, isPractice, isPracticeOrLaboratory } from '../core/wire/professions'
import {
  appointmentRights,
  jobRights,
  laboratoryRights,
  patientRights,
  secondHandRights,
  storeRights,
  supplierRights,
  tradeRights,
  unionRights,
} from '../core/wire/rights'

// ---- Which sections the user can open ----

interface HubSection {
  /** The suffix of the section's first screen, such as "p2" in `HomeAplication_p2`. */
  code: 'p2' | 'p3' | 'p4' | 'p5' | 'p6' | 'p7' | 'p8' | 'p11'
  /** The right that the user needs to enter the section. It is also the section's key in `appSections`. */
  enterRight: Exclude<keyof typeof appSections, typeof laboratoryRights.enter>
  /** Only needed if the section has another name on this screen. */
  label?: () => string
  /** A condition besides the right and the setting in `appSections`. */
  isAvailable?: () => boolean | undefined
}

const isUserOfPractice = () => !isGuest() && isPractice(currentAccount().kind)

const sections: HubSection[] = [
  { code: 'p2', enterRight: storeRights.enter, isAvailable: () => !isGuest() },
  { code: 'p8', enterRight: supplierRights.enter },
  {
    code: 'p11',
    enterRight: patientRights.enter,
    // This section depends on the appointments.
    isAvailable: () => isUserOfPractice() && persistent.hasAppointments,
  },
  { code: 'p5', enterRight: appointmentRights.enter, isAvailable: isUserOfPractice },
  { code: 'p4', enterRight: secondHandRights.enter },
  { code: 'p7', enterRight: jobRights.enter },
  { code: 'p6', enterRight: unionRights.enter, label: () => Lang_txt[txt.unions] },
  { code: 'p3', enterRight: tradeRights.enter },
]

const canOpenSection = ({ enterRight, isAvailable = () => true }: HubSection) =>
  persistent[appSections[enterRight].enabledBy] && hasAnyRight(enterRight) && isAvailable()

/** Only staff members with access to the store collect points, not the administrator. */
const canCollectPoints = () =>
  !isGuest() &&
  currentAccountIdAndRole().role === 'user' &&
  hasAnyRight(storeRights.enter) &&
  loyaltyConfigCodec.read(persistent.loyaltyConfig).enabled

// ---- Tiles ----

const openSection = (code: HubSection['code'] | 'p10'): void =>
  openScreen(`HomeAplication_${code}`, { target: 'content', delayMs: pressEffectMs })

const sectionTile = ({ code, enterRight, label }: HubSection) => {
  const section = appSections[enterRight]
  return tile({
    id: `idclickgotopg_${code}`,
    icon: section.picture,
    label: label?.() ?? section.label(),
    labelId: `txt_${code}`,
    onTap: () => openSection(code),
  })
}

/** In a laboratory's account, the tile opens the laboratory's own catalogue. */
const laboratoriesTile = () => {
  const { picture, label } = appSections[laboratoryRights.enter]
  const openLaboratories = () => openFirstSection()
  return tile({ id: 'page_HOSTLAB', icon: picture, label: label(), onTap: openLaboratories })
}

const loyaltyPointsTile = () =>
  tile({
    id: 'idclickgotopg_p10',
    icon: 'img/plus/pointsfidelio3.svg',
    label: Lang_txt[txt.loyaltyPoints],
    labelId: 'txt_p10',
    onTap: () => openSection('p10'),
  })

/** Only practices and laboratories have these tiles. */
const availableTiles = () => {
  if (!isPracticeOrLaboratory(currentAccount().kind)) return []
  const tiles = sections.filter(canOpenSection).map(sectionTile)
  if (hasAnyRight(laboratoryRights.enter)) tiles.unshift(laboratoriesTile())
  if (canCollectPoints()) tiles.push(loyaltyPointsTile())
  return tiles
}

// ---- The screen ----

/** Tells the menus of other screens whether the user may open the laboratories and the store. */
const updateMenuRights = () => {
  if (!isPracticeOrLaboratory(currentAccount().kind)) return
  persistent.maySeeLaboratories = hasAnyRight(laboratoryRights.enter)
  if (!isGuest()) persistent.maySeeStore = hasAnyRight(storeRights.enter)
}

export default defineScreen({
  window: 'framed',
  guards: [requireSectionAccess(() => persistent.hasHub, { rendersUntilSignIn: true })],
  load: () => {
    // Lists that are opened from here load again.
    clearListCache()
    updateMenuRights()
  },
  view: () => {
    const tiles = availableTiles()
    return html`
      ${heroCard(html`<h1>${appName}</h1>`, {
        picture: isLaboratory(currentAccount().kind) ? 'img/hero-header-2.webp' : 'img/hero-header-1.webp',
      })}
      ${tiles.length ? tileGrid(tiles, { id: 'hub' }) : missingRightsMessage()}
      ${isGuest() ? guestFooter() : nothing}`
  },
})

// Exported under the name that the platform's documentation uses.
export { openSection as fonction_gotopage }
