// A class of a laboratory's menu with its products, each with what it costs.
import { html, nothing } from 'lit-html'
import { formatAmount, formatPrice, isZeroOrMissing, netPrice } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { longList } from '../core/lists/longList'
import { openScreen } from '../core/navigation'
import { draw } from '../core/screen'
import { session } from '../core/storage/stores'
import { badge, card, icon, row } from '../core/ui'
import { lab_list_ClassProduits_aficheclass_yn, type MenuClass, type MenuProduct } from '../core/wire/laboratoryMenus'
import { fetchMenu } from './menu'
import { pickedProductCodec } from './screenParams'
import { visibilitySwitch } from './visibilitySwitch'
import { displayMark, hiddenBadge, productClassArt } from './words'

interface Allowed {
  /** To show the class to dentists, or hide it. */
  switches: boolean
  /** To change its products. */
  edits: boolean
}

const function_go_editproduits = (className: string, product: MenuProduct) => {
  session.screenParams = pickedProductCodec.write({ ...product, className })
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit', { target: 'content', delayMs: 200 })
}

/** Nobody sees a product of a hidden class. */
const productRow = (of: MenuClass, product: MenuProduct, edits: boolean) =>
  row({
    id: `aficheproduits_${product.id}`,
    leading: displayMark(of.shown && product.shown),
    title: product.name,
    text: html`${Lang_txt[txt.price]} ${netPrice(product.price)} ${isZeroOrMissing(product.discount) ? nothing : badge(`${Lang_txt[txt.discount]} ${formatAmount(product.discount)}`, 'red')} ${hiddenBadge(product.shown)}`,
    trailing: html`
      <strong class="net_price">${formatPrice(netPrice(product.price, product.discount))}</strong>
      ${edits ? icon('pencil', 20) : nothing}`,
    onTap: edits ? () => function_go_editproduits(of.name, product) : undefined,
  })

export const classCard = (of: MenuClass, index: number, products: MenuProduct[], { switches, edits }: Allowed) => {
  const title = html`${productClassArt(of.name)} <strong>${of.name}</strong>`
  return card(
    [
      switches
        ? visibilitySwitch({
            id: `id_BTN1_crcl_btn_${index}`,
            knobId: `id_BTN1_crcl_${index}`,
            stateId: `STATE_Btn_yn_aficheclass_${index}`,
            label: title,
            item: of,
            verb: lab_list_ClassProduits_aficheclass_yn,
            stands: async () => (await fetchMenu()).classes.find(({ id }) => id === of.id)?.shown,
            onFlipped: shown => {
              of.shown = shown
              draw()
            },
          })
        : html`<div class="outcome_switch">
            <span class="outcome_switch_label">${title}</span> ${displayMark(of.shown)}
          </div>`,
      longList(products, product => productRow(of, product, edits), { dependsOn: () => of.shown, flat: true }),
    ],
    { id: `aficheclass_${index}`, class: 'menu_class' },
  )
}
