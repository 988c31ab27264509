// A laboratory's menu for one kind of client: what it sells, for how much, and how dentists see the prices.
import { html, nothing } from 'lit-html'
import { noPlan } from '../core/storage/keys'
import './laboratory.css'
import { isGuest } from '../core/account'
import { guestFooter } from '../core/guest'
import { Lang_txt, langCC } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { longList } from '../core/lists/longList'
import { setLoadingOverlayVisible } from '../core/loadingOverlay'
import { function_MENU, menuTab } from '../core/menus'
import { openScreen, reloadScreen } from '../core/navigation'
import { hasAnyRight, lacksRights, permissions } from '../core/rights'
import { defineScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import {
  badge,
  card,
  emptyState,
  iconButton,
  notice,
  pageFooter,
  pageHeader,
  segmentedControl,
  tile,
  tileGrid,
} from '../core/ui'
import type { Menu } from '../core/wire/laboratoryMenus'
import { type PracticeKind, practiceKinds } from '../core/wire/professions'
import { laboratoryRights, subscriptionRights } from '../core/wire/rights'
import { choiceCloser, choicePanel, menuTotalsBar } from './adding'
import { fetchMenu } from './menu'
import { classCard } from './menuClass'
import { parcelBoxNav } from './parcelBoxNav'
import { priceDisplaySetting } from './priceDisplay'
import { chosenClientKind, setChosenClientKind } from './screenParams'

const rights = permissions()
const seesMenu = hasAnyRight(rights, laboratoryRights.seeCatalogue)
const seesGallery = hasAnyRight(rights, laboratoryRights.editGallery)
const seesWorkTimes = hasAnyRight(rights, laboratoryRights.editWorkingHours)
const switches = hasAnyRight(rights, laboratoryRights.manageCatalogue)
const edits = hasAnyRight(rights, laboratoryRights.editProducts)
const arranges = switches && !isGuest()

let menu: Menu | undefined

const hasPlan = () => menu?.plan === 'y' && hasAnyRight(rights, subscriptionRights.enter)

const function_AutoLoding = async () => {
  if (!hasAnyRight(rights, laboratoryRights.enter)) return
  setChosenClientKind(chosenClientKind())
  setLoadingOverlayVisible(true)
  menu = await fetchMenu()
  setLoadingOverlayVisible(false)
  session.laboratoryPlan = hasPlan() ? menu.planOptions : noPlan
}

const function_AutoLoding_sessionStorage = (kind: PracticeKind) => {
  setChosenClientKind(kind)
  reloadScreen(200)
}

const goTo = (part: '-GalleryEdit' | '-WorktimeEdit' | '_Menu-Privileges-List' | '_Menu-SpecialOffers-List') => () =>
  openScreen(`HomeAplication_laboratoire_dentaire_p1${part}`, { target: 'content' })

/** The gallery and the work times stand beside the title, or alone for who sees no menu. */
const head = () => {
  const places = [
    { icon: 'images', label: Lang_txt[txt.gallery], onTap: goTo('-GalleryEdit'), hidden: !seesGallery },
    { icon: 'clock', label: Lang_txt[txt.workingHours], onTap: goTo('-WorktimeEdit'), hidden: !seesWorkTimes },
  ] as const
  if (!seesMenu) return tileGrid(places.map(tile))
  const actions = places.map(({ icon, label, onTap, hidden }) => iconButton(icon, label, onTap, { hidden }))
  return pageHeader(Lang_txt[txt.productList], { actions })
}

const terms = (label: string, count: string, open: () => void) => {
  const content = html`<span>${label}</span> ${badge(count)}`
  return arranges ? html`<button type="button" @click=${open}>${content}</button>` : html`<div>${content}</div>`
}

const list = (of: Menu) => {
  const { mode, privileges, offers, classes, products } = of
  return [
    card([
      priceDisplaySetting(mode, {
        changes: !lacksRights(rights, laboratoryRights.manageCatalogue),
        saves: arranges,
      }),
      html`
        <div class="pair terms">
          ${terms(Lang_txt[txt.privileges], privileges, goTo('_Menu-Privileges-List'))}
          ${terms(Lang_txt[txt.specialOffers], offers, goTo('_Menu-SpecialOffers-List'))}
        </div>`,
    ]),
    arranges ? nothing : menuTotalsBar(of, false),
    classes.length ? nothing : card(emptyState(Lang_txt[txt.noCategoryOrProduct])),
    longList(
      classes,
      (item, index) => {
        const inClass = products.filter(product => product.class === item.id)
        return classCard(item, index, inClass, { switches, edits })
      },
      { dependsOn: ({ shown }) => shown },
    ),
  ]
}

const catalogue = (of: Menu) => html`
  ${segmentedControl({
    id: 'idlabotypeclient',
    label: Lang_txt[txt.clients],
    value: chosenClientKind(),
    options: practiceKinds.map(value => ({ value, label: langCC[value] })),
    onChange: function_AutoLoding_sessionStorage,
  })}
  ${choicePanel(of) ?? list(of)}`

const footer = () => {
  if (isGuest()) return guestFooter()
  return menu && seesMenu && arranges && !choicePanel(menu) ? pageFooter(menuTotalsBar(menu, true)) : nothing
}

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => function_MENU(menuTab.laboratories),
  load: function_AutoLoding,
  getCloseAction: choiceCloser,
  view: () => html`
    ${parcelBoxNav({ shown: hasPlan(), parcels: menu?.parcels })}
    ${lacksRights(rights, laboratoryRights.editGallery, laboratoryRights.editWorkingHours, laboratoryRights.seeCatalogue) ? notice(Lang_txt[txt.missingRights]) : nothing}
    ${menu && head()}
    ${menu && seesMenu ? catalogue(menu) : nothing}
    ${footer()}`,
})
