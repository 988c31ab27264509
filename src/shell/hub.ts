// The home of practices and laboratories: a tile for each section that the account has and the person may enter.
import { html, nothing } from 'lit-html'
import './shell.css'
import { currentAccess, currentAccount, isGuest } from '../core/account'
import { appSections } from '../core/appSections'
import { guestFooter } from '../core/guest'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { clearListCache } from '../core/lists/listCache'
import { openScreen } from '../core/navigation'
import { hasAnyRight, permissions } from '../core/rights'
import { defineScreen, requireSectionAccess } from '../core/screen'
import type { PersistentKey } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { emptyState, heroCard, type ImageUrl, tile, tileGrid } from '../core/ui'
import { loyaltyConfigCodec } from '../core/wire/configuration'
import { isLaboratory, isPractice, isProfessional } from '../core/wire/professions'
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

interface Entry {
  code: 'p2' | 'p3' | 'p4' | 'p5' | 'p6' | 'p7' | 'p8' | 'p11'
  of: Exclude<keyof typeof appSections, typeof laboratoryRights.enter>
  /** What it is called here, where that differs. */
  label?: () => string
  /** Another switch that has to be on besides its own. */
  also?: PersistentKey
  guests?: false
  laboratories?: false
}

const practicesOnly = { guests: false, laboratories: false } as const

const entries: Entry[] = [
  { code: 'p2', of: storeRights.enter, guests: false },
  { code: 'p8', of: supplierRights.enter },
  { code: 'p11', of: patientRights.enter, also: 'hasAppointments', ...practicesOnly },
  { code: 'p5', of: appointmentRights.enter, ...practicesOnly },
  { code: 'p4', of: secondHandRights.enter },
  { code: 'p7', of: jobRights.enter },
  { code: 'p6', of: unionRights.enter, label: () => Lang_txt[txt.unions] },
  { code: 'p3', of: tradeRights.enter },
]

const fonction_gotopage = (code: Entry['code'] | 'p10') =>
  openScreen(`HomeAplication_${code}`, { target: 'content', delayMs: 400 })

const sectionTile = (code: Entry['code'] | 'p10', icon: ImageUrl, label: string) =>
  tile({
    id: `idclickgotopg_${code}`,
    icon,
    label,
    labelId: `txt_${code}`,
    onTap: () => fonction_gotopage(code),
  })

/** Points are for the staff that buys, not for the administrator. */
const collectsPoints = () =>
  !isGuest() &&
  currentAccess().role === 'user' &&
  permissions()[storeRights.enter] === 'y' &&
  loyaltyConfigCodec.read(persistent.loyaltyConfig).Afiche === 'y'

const shownTiles = () => {
  const { kind } = currentAccount()
  if (!isProfessional(kind)) return []
  const rights = permissions()
  const open = entries.filter(
    ({ of, also, guests = true, laboratories = true }) =>
      hasAnyRight(rights, of) &&
      [appSections[of].enabledBy, also].every(name => !name || persistent[name] === 'y') &&
      (guests || !isGuest()) &&
      (laboratories || isPractice(kind)),
  )
  const laboratories = tile({
    id: 'page_HOSTLAB',
    icon: appSections[laboratoryRights.enter].picture,
    label: appSections[laboratoryRights.enter].label(),
    onTap: () => openScreen(isLaboratory(kind) ? 'HomeAplication_laboratoire_dentaire_p1' : 'HomeAplication_p1'),
  })
  return [
    ...(hasAnyRight(rights, laboratoryRights.enter) ? [laboratories] : []),
    ...open.map(({ code, of, label = appSections[of].label }) => sectionTile(code, appSections[of].picture, label())),
    ...(collectsPoints() ? [sectionTile('p10', 'img/plus/pointsfidelio3.svg', Lang_txt[txt.loyaltyPoints])] : []),
  ]
}

/** The menus on top of the sections show what the person was granted, whatever the account has. */
const tellMenus = () => {
  if (!isProfessional(currentAccount().kind)) return
  const rights = permissions()
  persistent.maySeeLaboratories = hasAnyRight(rights, laboratoryRights.enter) ? 'y' : ''
  if (!isGuest()) persistent.maySeeStore = hasAnyRight(rights, storeRights.enter) ? 'y' : ''
}

/** Whoever has just joined may see nothing yet. */
const whoOpens = {
  fr: 'Votre administrateur peut vous donner accès à des rubriques.',
  ar: 'يمكن لمدير الحساب أن يفتح لك الأقسام.',
  en: 'Your administrator can give you access to sections.',
}

export default defineScreen({
  window: 'framed',
  guards: [requireSectionAccess(() => persistent.hasHub === 'y', { rendersMeanwhile: true })],
  load: () => {
    clearListCache()
    tellMenus()
  },
  view: () => {
    const shown = shownTiles()
    return html`
      ${heroCard(html`<p>${Lang_txt[txt.user]}</p><h1>${persistent.userName}</h1>`, {
        picture: isLaboratory(currentAccount().kind) ? 'img/hero-header-2.webp' : 'img/hero-header-1.webp',
      })}
      ${shown.length ? tileGrid(shown, { id: 'hub' }) : emptyState([Lang_txt[txt.missingRights], html`<br>`, localized(whoOpens)])}
      ${isGuest() ? guestFooter() : nothing}`
  },
})
