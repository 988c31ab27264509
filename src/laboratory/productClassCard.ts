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

/** Renders the price of a product before the discount, with badges for the discount and for hidden products. */
const productDetails = ({ price, discount, shown }: EditableProduct) => {
  const priceBeforeDiscount = formatAmount(isZeroOrMissing(price) ? 0 : price)
  const discountBadge = isZeroOrMissing(discount)
    ? nothing
    : badge(`${Lang_txt[txt.discount]} ${formatAmount(discount)}`, 'red')
  return html`${Lang_txt[txt.price]} ${priceBeforeDiscount} ${discountBadge} ${shown ? nothing : hiddenProductBadge()}`
}

/**
 * Returns a row for a product with its prices, and a dot that shows whether dentists see the product. Tapping the row opens
 * the product's editor.
 */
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

/** Returns whether dentists currently see the product class, or undefined if the class no longer exists. */
const fetchClassVisibility = async (classId: string) => {
  const { classes } = await fetchOwnCatalogue()
  return classes.find(({ id }) => id === classId)?.shown
}

/** Returns a switch for showing or hiding a product class. */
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
    // Called before saving, because a colleague may have changed the visibility since the screen was loaded.
    fetchCurrentVisibility: () => fetchClassVisibility(productClass.id),
    onChange: isVisible => {
      productClass.shown = isVisible
      redrawScreen()
    },
  })

/** Renders the name of a product class, with a dot that shows whether dentists see the class. */
const classTitleWithDot = ({ shown }: EditableClass, title: unknown) =>
  // Use the CSS classes of the switch, so that the titles look the same with a dot as with a switch.
  html`<div class="outcome_switch">
    <span class="outcome_switch_label">${title}</span> ${visibilityDot(shown)}
  </div>`

/** Renders the products of a class directly into the class's card. */
const productRows = (products: EditableProduct[], productClass: EditableClass, canEdit: boolean) =>
  lazyCardList(products, product => productRow(product, productClass, canEdit), {
    // Showing or hiding the class can change the visibility dots of its products, so all rows are rendered again.
    rerenderOnChangeOf: () => productClass.shown,
    // Without this option, `lazyCardList` would add elements around the rows.
    withoutWrappers: true,
  })

interface ProductClassCard {
  productClass: EditableClass
  /** The position of the class in the catalogue. */
  index: number
  products: EditableProduct[]
  canHideClass: boolean
  canEditProducts: boolean
}

/** Returns a card for a product class of the catalogue, with its products. */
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
      // The switch shows the class to dentists or hides it. Users who can't change this see a coloured dot instead.
      canHideClass ? classSwitch(productClass, index, title) : classTitleWithDot(productClass, title),
      productRows(products, productClass, canEditProducts),
    ],
    { id: `aficheclass_${index}`, class: 'menu_class' },
  )
}
