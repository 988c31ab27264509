// The card for a class of products in the catalogue editor, with the class's products and their prices.
import { html, nothing, type TemplateResult } from 'lit-html'
import { discountedPrice, formatAmount, formatPrice, isZeroOrMissing } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { lazyCardList } from '../core/lists/longList'
import { redrawScreen } from '../core/screen'
import { badge, card, icon, row } from '../core/ui'
import { type EditableClass, type EditableProduct, showOrHideProductClassRequest } from '../core/wire/laboratoryMenus'
import { hiddenProductBadge, productClassIcon, visibilityDot } from './labels'
import { fetchOwnCatalogue } from './ownCatalogue'
import { openProductEditor } from './screenParams'
import { visibilitySwitch } from './visibilitySwitch'

const productDetails = ({ price, discount, shown }: EditableProduct) => {
  const priceBeforeDiscount = formatAmount(isZeroOrMissing(price) ? 0 : price)
  const discountBadge = isZeroOrMissing(discount)
    ? nothing
    : badge(`${Lang_txt[txt.discount]} ${formatAmount(discount)}`, 'red')
  return html`${Lang_txt[txt.price]} ${priceBeforeDiscount} ${discountBadge} ${shown ? nothing : hiddenProductBadge()}`
}

const productRow = (product: EditableProduct, productClass: EditableClass, canEdit: boolean) => {
  const isVisibleToDentists = productClass.shown && product.shown
  const priceToPay = formatPrice(discountedPrice(product.price, product.discount))
  return row({
    id: `aficheproduits_${product.id}`,
    leading: visibilityDot(isVisibleToDentists),
    title: product.name,
    text: productDetails(product),
    trailing: html`
      <strong class="net_price">${priceToPay}</strong>
      ${canEdit ? icon('pencil', 20) : nothing}`,
    onTap: canEdit ? () => openProductEditor({ ...product, className: productClass.name }) : undefined,
  })
}

const classSwitch = (productClass: EditableClass, index: number, label: unknown) =>
  visibilitySwitch({
    elementIds: {
      button: `id_BTN1_crcl_btn_${index}`,
      knob: `id_BTN1_crcl_${index}`,
      stateIcon: `STATE_Btn_yn_aficheclass_${index}`,
    },
    label,
    item: productClass,
    toggleRequest: showOrHideProductClassRequest,
    fetchCurrentVisibility: async () => {
      const { classes } = await fetchOwnCatalogue()
      return classes.find(({ id }) => id === productClass.id)?.shown
    },
    onChange: isVisible => {
      productClass.shown = isVisible
      redrawScreen()
    },
  })

const classTitleWithDot = ({ shown }: EditableClass, title: unknown) =>
  // Use the CSS classes of the switch, so that the titles look the same with a dot as with a switch.
  html`<div class="outcome_switch">
    <span class="outcome_switch_label">${title}</span> ${visibilityDot(shown)}
  </div>`

interface ProductClassCard {
  productClass: EditableClass
  /** The position of the class in the catalogue. */
  index: number
  products: EditableProduct[]
  canHideClass: boolean
  canEditProducts: boolean
}

export const productClassCard = ({
  productClass,
  index,
  products,
  canHideClass,
  canEditProducts,
}: ProductClassCard): TemplateResult => {
  const { name } = productClass
  const title = html`${productClassIcon(name)} <strong>${name}</strong>`
  return card(
    [
      canHideClass ? classSwitch(productClass, index, title) : classTitleWithDot(productClass, title),
      lazyCardList(products, product => productRow(product, productClass, canEditProducts), {
        // The dots of the products also show whether their class is hidden.
        rerenderOnChangeOf: () => productClass.shown,
        withoutWrappers: true,
      }),
    ],
    { id: `aficheclass_${index}`, class: 'menu_class' },
  )
}
