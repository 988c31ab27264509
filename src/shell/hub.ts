// The home of practices and laboratories: a tile for each section that the account has and the person may enter.
import { html, nothing } from 'lit-html'
import './shell.css'
import { currentAccount, currentLink, isGuest } from '../core/account'
import { guestFoot } from '../core/guest'
import { Lang_txt, ownWords } from '../core/langjs'
import { forgetList } from '../core/lists/listCache'
import { openScreen } from '../core/navigation'
import { granted, permissions } from '../core/rights'
import { screen, sectionEntry } from '../core/screen'
import type { PersistentKey } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { emptyState, hero, tile, tiles } from '../core/ui'
import { loyaltyOptions } from '../core/wire/configuration'
import { isLaboratory, isPractice, isProfessional } from '../core/wire/professions'
import type { Flag } from '../core/wire/rights'

interface Section {
  code: 'p2' | 'p3' | 'p4' | 'p5' | 'p6' | 'p7' | 'p8' | 'p11'
  picture: string
  label: string
  flag: Flag
  /** All of them are on when the account has the section. */
  switches: PersistentKey[]
  guests?: false
  laboratories?: false
}

const noGuests = { guests: false } as const
const practicesOnly = { guests: false, laboratories: false } as const

const sections = (): Section[] => [
  {
    code: 'p2',
    picture: 'stors',
    label: Lang_txt[3],
    flag: 'spopvazuzozoduv_ny',
    switches: ['STORS_MENU'],
    ...noGuests,
  },
  {
    code: 'p8',
    picture: 'vendeur',
    label: Lang_txt[73],
    flag: 'spopboutiquefournisour_ny',
    switches: ['VENDEUR_MENU'],
  },
  {
    code: 'p11',
    picture: 'patient',
    label: Lang_txt[447],
    flag: 'spoppatient_ny',
    switches: ['PATIENT_MENU', 'RENDEZVOUS_MENU'],
    ...practicesOnly,
  },
  {
    code: 'p5',
    picture: 'rendezvous',
    label: Lang_txt[70],
    flag: 'spoprendezvous_ny',
    switches: ['RENDEZVOUS_MENU'],
    ...practicesOnly,
  },
  {
    code: 'p4',
    picture: 'deriririveriv',
    label: Lang_txt[69],
    flag: 'spopoffersoccasions_ny',
    switches: ['DERIRIRIVERIV_MENU'],
  },
  {
    code: 'p7',
    picture: 'jobestage',
    label: Lang_txt[72],
    flag: 'spopannoncesemploi_ny',
    switches: ['JOBESTAGE_MENU'],
  },
  { code: 'p6', picture: 'forum', label: Lang_txt[456], flag: 'spopforum_ny', switches: ['FORUM_MENU'] },
  { code: 'p3', picture: 'bricolage', label: Lang_txt[68], flag: 'spopmetiers_ny', switches: ['BRICOLAGE_MENU'] },
]

const fonction_gotopage = (code: Section['code'] | 'p10') =>
  openScreen(`HomeAplication_${code}`, { in: 'content', after: 400 })

const sectionTile = (code: Section['code'] | 'p10', picture: string, label: string) =>
  tile({
    id: `idclickgotopg_${code}`,
    icon: `img/plus/${picture}`,
    label,
    labelId: `txt_${code}`,
    onTap: () => fonction_gotopage(code),
  })

/** Points are for the staff that buys, not for the administrator. */
const collectsPoints = () =>
  !isGuest() &&
  currentLink().role === 'user' &&
  permissions().spopvazuzozoduv_ny === 'y' &&
  loyaltyOptions.read(persistent.POINTSFIDELIO_OP).Afiche === 'y'

const shownTiles = () => {
  const { kind } = currentAccount()
  if (!isProfessional(kind)) return []
  const rights = permissions()
  const open = sections().filter(
    ({ flag, switches, guests = true, laboratories = true }) =>
      granted(rights, flag) &&
      switches.every(name => persistent[name] === 'y') &&
      (guests || !isGuest()) &&
      (laboratories || isPractice(kind)),
  )
  const laboratories = tile({
    id: 'page_HOSTLAB',
    icon: 'img/plus/lab.png',
    label: Lang_txt[2],
    onTap: () => openScreen(isLaboratory(kind) ? 'HomeAplication_laboratoire_dentaire_p1' : 'HomeAplication_p1'),
  })
  return [
    ...(granted(rights, 'spoplabo_ny') ? [laboratories] : []),
    ...open.map(({ code, picture, label }) => sectionTile(code, `${picture}.png`, label)),
    ...(collectsPoints() ? [sectionTile('p10', 'pointsfidelio3.svg', Lang_txt[109])] : []),
  ]
}

/** The menus on top of the sections show what the person was granted, whatever the account has. */
const tellMenus = () => {
  if (!isProfessional(currentAccount().kind)) return
  const rights = permissions()
  persistent.HOSTLAB_MENU_SupervisorsPermissions = granted(rights, 'spoplabo_ny') ? 'y' : ''
  if (!isGuest()) persistent.STORS_MENU_SupervisorsPermissions = granted(rights, 'spopvazuzozoduv_ny') ? 'y' : ''
}

/** Whoever has just joined may see nothing yet. */
const whoOpens = {
  fr: 'Votre administrateur peut vous ouvrir des rubriques.',
  ar: 'يمكن لمدير الحساب أن يفتح لك الأقسام.',
  en: 'Your administrator can open sections for you.',
}

export default screen({
  window: 'framed',
  checks: [sectionEntry(() => persistent.PLUS_MENU === 'y', { soft: true })],
  load: () => {
    forgetList()
    tellMenus()
  },
  view: () => {
    const shown = shownTiles()
    return html`
      ${hero(html`<p>${Lang_txt[40]}</p><h1>${persistent.LS_CompteUser_ID_PROFILE_perinomname}</h1>`, {
        picture: isLaboratory(currentAccount().kind) ? 'img/hero-header-2.webp' : 'img/hero-header-1.webp',
      })}
      ${shown.length ? tiles(shown, { id: 'hub' }) : emptyState([Lang_txt[338], html`<br>`, ownWords(whoOpens)])}
      ${isGuest() ? guestFoot() : nothing}`
  },
})
