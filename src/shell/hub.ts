// The start screen of practices and laboratories, with a tile for each section that the user can open.
import { html, nothing } from 'lit-html'
import './shell.css'
import {
  accountScreen,
  currentAccount,
  currentAccountIdAndRole,
  isGuest,
  openScreenForAccountKind,
} from '../core/account'
import { appSections } from '../core/appSections'
import { guestFooter } from '../core/guest'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs } from '../core/navigation'
import { currentUserRights, hasAnyRight } from '../core/rights'
import { defineScreen, requireSectionAccess } from '../core/screen'
import type { PersistentKey } from '../core/storage/keys'
import { clearListCache } from '../core/storage/listCache'
import { persistent } from '../core/storage/stores'
import { emptyState, heroCard, type ImageUrl, tile, tileGrid } from '../core/ui'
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

interface SectionTile {
  /** The suffix of the start screen's name, such as "p2" in `HomeAplication_p2`. */
  code: 'p2' | 'p3' | 'p4' | 'p5' | 'p6' | 'p7' | 'p8' | 'p11'
  /** The right that the user needs to enter the section. It is also the section's key in `appSections`. */
  enterRight: Exclude<keyof typeof appSections, typeof laboratoryRights.enter>
  /** Only needed if the section has another name on this screen. */
  label?: () => string
  /** The stored setting that enables another section, if this section depends on that one. */
  alsoRequires?: PersistentKey
  isHiddenFromGuests?: boolean
  /** Whether only practices have this section. By default, laboratories have it, too. */
  isOnlyForPractices?: boolean
}

const sectionTiles: SectionTile[] = [
  { code: 'p2', enterRight: storeRights.enter, isHiddenFromGuests: true },
  { code: 'p8', enterRight: supplierRights.enter },
  {
    code: 'p11',
    enterRight: patientRights.enter,
    alsoRequires: 'hasAppointments',
    isHiddenFromGuests: true,
    isOnlyForPractices: true,
  },
  { code: 'p5', enterRight: appointmentRights.enter, isHiddenFromGuests: true, isOnlyForPractices: true },
  { code: 'p4', enterRight: secondHandRights.enter },
  { code: 'p7', enterRight: jobRights.enter },
  { code: 'p6', enterRight: unionRights.enter, label: () => Lang_txt[txt.unions] },
  { code: 'p3', enterRight: tradeRights.enter },
]

/** The suffix of the loyalty screen's name, `HomeAplication_p10`. */
const loyaltyPointsCode = 'p10'
type ScreenCode = SectionTile['code'] | typeof loyaltyPointsCode

const openSection = (code: ScreenCode): void =>
  openScreen(`HomeAplication_${code}`, { target: 'content', delayMs: pressEffectMs })

const renderTile = (code: ScreenCode, icon: ImageUrl, label: string) =>
  tile({
    id: `idclickgotopg_${code}`,
    icon,
    label,
    labelId: `txt_${code}`,
    onTap: () => openSection(code),
  })

const renderSectionTile = ({ code, enterRight, label }: SectionTile) => {
  const section = appSections[enterRight]
  const getLabel = label ?? section.label
  return renderTile(code, section.picture, getLabel())
}

/** Only staff members with access to the store collect points, not the administrator. */
const canCollectPoints = () => {
  const isStaffMember = currentAccountIdAndRole().role === 'user'
  if (isGuest() || !isStaffMember) return false
  const canEnterStore = currentUserRights()[storeRights.enter] === 'y'
  const areLoyaltyPointsOn = loyaltyConfigCodec.read(persistent.loyaltyConfig).enabled === 'y'
  return canEnterStore && areLoyaltyPointsOn
}

/** `enabledBy` and `alsoRequires` are the names of stored settings that must be "y". */
const canOpen = (
  { enterRight, alsoRequires, isHiddenFromGuests, isOnlyForPractices }: SectionTile,
  rights: ReturnType<typeof currentUserRights>,
) => {
  if (!hasAnyRight(rights, enterRight)) return false
  if (isHiddenFromGuests && isGuest()) return false
  if (isOnlyForPractices && !isPractice(currentAccount().kind)) return false
  const { enabledBy } = appSections[enterRight]
  const requiredSettings = [enabledBy, alsoRequires].filter(key => key !== undefined)
  return requiredSettings.every(key => persistent[key] === 'y')
}

/** In a laboratory's account, the tile opens the laboratory's own catalogue. */
const laboratoriesTile = () => {
  const { picture, label } = appSections[laboratoryRights.enter]
  const openLaboratories = () => openScreenForAccountKind(accountScreen.home)
  return tile({ id: 'page_HOSTLAB', icon: picture, label: label(), onTap: openLaboratories })
}

/** Only practices and laboratories have these tiles. */
const availableTiles = () => {
  if (!isPracticeOrLaboratory(currentAccount().kind)) return []
  const rights = currentUserRights()
  const tiles = sectionTiles.filter(sectionTile => canOpen(sectionTile, rights)).map(renderSectionTile)
  if (hasAnyRight(rights, laboratoryRights.enter)) tiles.unshift(laboratoriesTile())
  if (canCollectPoints()) {
    tiles.push(renderTile(loyaltyPointsCode, 'img/plus/pointsfidelio3.svg', Lang_txt[txt.loyaltyPoints]))
  }
  return tiles
}

/** Stores whether the user may open the laboratories and the store, for the menus of other screens. */
const storeMenuRights = () => {
  if (!isPracticeOrLaboratory(currentAccount().kind)) return
  const rights = currentUserRights()
  persistent.maySeeLaboratories = hasAnyRight(rights, laboratoryRights.enter) ? 'y' : ''
  if (!isGuest()) persistent.maySeeStore = hasAnyRight(rights, storeRights.enter) ? 'y' : ''
}

/** Shown to users who can't open any section. New staff members have no rights until the administrator grants them. */
const noSectionsText = {
  fr: 'Votre administrateur peut vous donner accès à des rubriques.',
  ar: 'يمكن لمدير الحساب أن يفتح لك الأقسام.',
  en: 'Your administrator can give you access to sections.',
}

export default defineScreen({
  window: 'framed',
  guards: [requireSectionAccess(() => persistent.hasHub === 'y', { rendersUntilSignIn: true })],
  load: () => {
    clearListCache()
    storeMenuRights()
  },
  view: () => {
    const tiles = availableTiles()
    const noSections = () => emptyState([Lang_txt[txt.missingRights], html`<br>`, localized(noSectionsText)])
    return html`
      ${heroCard(html`<p>${Lang_txt[txt.user]}</p><h1>${persistent.userName}</h1>`, {
        picture: isLaboratory(currentAccount().kind) ? 'img/hero-header-2.webp' : 'img/hero-header-1.webp',
      })}
      ${tiles.length ? tileGrid(tiles, { id: 'hub' }) : noSections()}
      ${isGuest() ? guestFooter() : nothing}`
  },
})

// Exported under the name that the platform's documentation uses.
export { openSection as fonction_gotopage }
