// A supplier's shop as customers see it. Products open on the same screen, so that the list keeps its position.
import { html, nothing } from 'lit-html'
import './suppliers.css'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { guestFooter } from '../core/guest'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { longList } from '../core/lists/longList'
import { pullToRefresh } from '../core/lists/pullToRefresh'
import { openScreen, reloadScreen, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { defineScreen, draw } from '../core/screen'
import { shell } from '../core/shell'
import { persistent } from '../core/storage/stores'
import {
  avatar,
  button,
  emptyState,
  iconButton,
  labelWithContext,
  loadingState,
  pageFooter,
  pageHeader,
  productGrid,
  segmentedControl,
  select,
  showPressedThen,
  starRating,
} from '../core/ui'
import { successCode } from '../core/wire/responseCodes'
import {
  allSectionsId,
  type Product,
  type ProductRow,
  type ShopTab,
  shopUnavailable,
  VENDEUR_boutique_Getarticle,
  VENDEUR_boutique_listarticle,
} from '../core/wire/suppliers'
import type { ResponseOf } from '../core/wire/verb'
import { currentShop, setCurrentShop } from './currentShop'
import { productBody } from './productBody'
import { productCard } from './productCard'
import { formatFinalPrice, sectionOptions } from './words'

const shop = currentShop()
const isOffers = shop.tab === 'Offre'
const codes = [successCode, shopUnavailable]

let goods: ResponseOf<typeof VENDEUR_boutique_listarticle> | undefined
/** The open product, or only its id until it is loaded. */
let open: string | Product | undefined
/** The scroll position of the product list while a product is open. */
let scrolled = 0

const leave = (after: number) => openScreen('HomeAplication_p8', { target: 'content', delayMs: after })

/** Leaves a shop that has closed meanwhile. The directory then says so. */
const leaveClosed = () => {
  persistent.flashMessage = 'gone'
  leave(200)
}

const load = async () => {
  goods = await ask(
    VENDEUR_boutique_listarticle,
    () => ({ shop: shop.id, tab: shop.tab, section: isOffers ? '' : shop.section }),
    { codes },
  )
  if (goods.code !== shopUnavailable) return
  leaveClosed()
  await waitForNextScreen()
}

const change = (chosen: Partial<typeof shop>) => {
  setCurrentShop({ ...shop, ...chosen })
  reloadScreen(400)
}

// ---- One product ----

const fonction_CloseProduits = () => {
  open = undefined
  draw()
  window.scrollTo(0, scrolled)
}

const fonction_gotoProduits = async (id: string) => {
  if (open) return
  scrolled = window.scrollY
  open = id
  draw()
  window.scrollTo(0, 0)
  // Once the user has closed the product, its response is ignored.
  const isAwaited = () => open === id
  const values = () => ({ shop: shop.id, id })
  const { code, product } = await ask(VENDEUR_boutique_Getarticle, values, { codes, isStillWanted: isAwaited })
  if (!isAwaited()) return
  if (code === shopUnavailable) return leaveClosed()
  open = product
  // The product is no longer for sale: remove it from the list, so that nobody taps it in vain again.
  if (!product && goods) goods.products = goods.products.filter(row => row.id !== id)
  draw()
  if (product) return
  window.scrollTo(0, scrolled)
  const { showFlashMessage } = await import('../core/flashMessages')
  showFlashMessage('gone')
}

const fonction_whatsapp_pro = (of: Product) => {
  const text = `${Lang_txt[txt.productRequest]} : \n\n *${of.title} - ${formatFinalPrice(of)}*`
  setTimeout(() => shell().whatsapp_globalfonction(shop.whatsapp, encodeURIComponent(text)), 500)
}

const askButton = (of: Product) =>
  button(
    `${Lang_txt[txt.sendRequestVia]} ${Lang_txt[txt.whatsapp]}`,
    showPressedThen(() => fonction_whatsapp_pro(of)),
    { id: 'click_whatsapppro', icon: 'whatsapp', kind: isGuest() ? 'secondary' : 'primary', hidden: !shop.whatsapp },
  )

/** The buttons below a product. A screen has only one footer, and guests need it for the sign-up button. */
const ways = (of: Product) => {
  if (isGuest()) return [askButton(of), guestFooter()]
  return shop.whatsapp ? pageFooter(askButton(of)) : nothing
}

const productPage = (of: string | Product) => html`
  ${pageHeader(typeof of === 'string' ? `N° : ${of}` : labelWithContext(`N° : ${of.id}`, of.title), { id: 'txt_v_tid', back: goBack })}
  ${typeof of === 'string' ? loadingState() : [productBody(of), ways(of)]}`

// ---- The list of products ----

const head = () =>
  pageHeader(shop.name, {
    back: goBack,
    leading: avatar(shop.name, shop.icon),
    subtitle: html`${shop.place}<br>${starRating(shop.stars)}`,
    actions: [
      iconButton('phone', Lang_txt[txt.shopPhone], () => shell().phonecall_globalfonction(shop.phone), {
        hidden: !shop.phone || isGuest(),
      }),
      iconButton('whatsapp', Lang_txt_G[txtG.whatsapp], () => shell().whatsapp_globalfonction(shop.whatsapp, ''), {
        hidden: !shop.whatsapp,
      }),
    ],
  })

const entry = (of: ProductRow) => html`
  <button type="button" id="afiche_${of.id}" @click=${() => fonction_gotoProduits(of.id)}>
    ${productCard(of, isOffers)}
  </button>`

const list = ({ products, sections }: NonNullable<typeof goods>) => html`
  ${
    isOffers
      ? html`<h2 id="div_afiche_titel_XX" class="shelf_title">${Lang_txt[txt.offersAndDiscounts]}</h2>`
      : select({
          id: 'idselectClassPro',
          label: Lang_txt[txt.sections],
          icon: 'filter',
          value: sections.some(({ id }) => id === shop.section) ? shop.section : allSectionsId,
          options: sectionOptions(sections, allSectionsId),
          onChange: section => change({ tab: 'Home', section }),
        })
  }
  ${productGrid(products.length ? longList(products, entry, { flat: true }) : emptyState(Lang_txt[txt.shopHasNoProducts]), { id: 'VENDEUR_list_div' })}`

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  guards: [
    () => {
      if (shop.id) return true
      leave(100)
      return false
    },
  ],
  load,
  getCloseAction: () => (open ? fonction_CloseProduits : undefined),
  view: () => html`
    <div id="AfichePage_Produits">${open ? productPage(open) : nothing}</div>
    <div id="AfichePage_List" ?hidden=${Boolean(open)}>
      ${head()}
      ${segmentedControl<ShopTab>({
        id: 'menu_boutiquee',
        options: [
          { value: 'Home', label: Lang_txt[txt.viewBySection], id: 'idgoto_byclass' },
          { value: 'Offre', label: Lang_txt[txt.offers], id: 'idgoto_offre' },
        ],
        value: isOffers ? 'Offre' : 'Home',
        onChange: tab => change({ tab }),
      })}
      ${goods ? list(goods) : loadingState()}
    </div>`,
  onFirstRender: pullToRefresh,
})
