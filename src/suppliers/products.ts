// Suppliers' own products: their cards, pages and forms, on the screens that all published items share.
import { html, nothing } from 'lit-html'
import './suppliers.css'
import { currencySymbol } from '../core/account/currentAccount'
import { discountedPrice, formatPrice, isZeroOrMissing } from '../core/formats/amounts'
import { cleanText, replaceQuotes } from '../core/formats/filters'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import type { ScreenDefinition } from '../core/screen'
import { mainWindow } from '../core/shell'
import { session } from '../core/storage/stores'
import { button, card, field, notice, select } from '../core/ui'
import { amountField, announceAmount } from '../core/ui/amountField'
import { maxPhotos } from '../core/wire/items'
import {
  allSectionsId,
  isDiscountPossible,
  type Product,
  type ProductInput,
  type ShopSection,
  supplierProductRequests,
} from '../core/wire/suppliers'
import { isSectionSuspended, requireItemsSectionAccess, suspendedSectionScreen } from '../items/navigation'
import type { CompletePublication, ItemForm } from '../items/publication'
import { publisherMenu, publisherTab } from '../items/publisherMenu'
import { productCard, productDetails, sectionOptions } from './productViews'

/** A supplier's own product, with all sections that it can be assigned to. */
interface OwnProduct extends Product {
  sections: ShopSection[]
}

// ---- The form ----

/** The fields for the price and the discount, with the final price below them. */
const createPriceFields = (product?: OwnProduct) => {
  let price = product?.price ?? ''
  // Without a price, there is nothing to reduce.
  let discount = isZeroOrMissing(price) ? '' : (product?.discount ?? '')
  let showsFinalPrice = !isZeroOrMissing(price)
  const maxDigits = 6

  const finalPrice = () => html`
    <p id="aficheprixfin" class="final_price">
      ${Lang_txt[txt.finalPrice]} <strong id="txt_i10">${formatPrice(discountedPrice(price, discount))}</strong>
    </p>`

  return {
    values: () => ({ price: price || '0', discount: discount || '0' }),
    view: () => html`
      <div class="pair">
        ${amountField({
          id: 'txt_i7',
          label: `${Lang_txt[txt.price]} (${currencySymbol()})`,
          value: price,
          maxDigits,
          onInput: amount => {
            price = amount
            if (!isZeroOrMissing(discount)) announceAmount(Lang_txt[txt.reduction], '0')
            discount = '0'
            showsFinalPrice = false
          },
        })}
        ${amountField({
          id: 'txt_i9',
          label: `${Lang_txt[txt.reduction]} (${currencySymbol()})`,
          value: discount,
          maxDigits,
          onInput: amount => {
            discount = isDiscountPossible(price, amount) ? amount : '0'
            if (Number(discount) !== Number(amount)) announceAmount(Lang_txt[txt.reduction], '0')
            showsFinalPrice = !isZeroOrMissing(discount)
          },
        })}
      </div>
      ${showsFinalPrice ? finalPrice() : nothing}`,
  }
}

/** The fields only change variables, because the form's screen redraws itself after each change. */
export const createProductForm = (sections: ShopSection[], product?: OwnProduct): ItemForm<ProductInput> => {
  let title = product?.title ?? ''
  let description = product?.description ?? ''
  // Products in the general section, whose value is '', may have an id that isn't in the list.
  let section = sections.find(({ id }) => id === product?.section)?.id ?? ''
  const priceFields = createPriceFields(product)

  return {
    requiredText: () => title,
    minLength: 4,
    dependentValues: ['price', 'discount'],
    values: () => ({ title, description, section, ...priceFields.values() }),
    view: () =>
      card([
        html`<h2>${Lang_txt[txt.basicInformation]}</h2>`,
        field({
          id: 'txt_i3',
          label: Lang_txt[product ? txt.title : txt.productName],
          value: title,
          maxlength: 65,
          onInput: typed => {
            title = cleanText(typed)
          },
        }),
        select({
          id: 'idselectClassPro',
          label: Lang_txt[txt.productSection],
          value: section,
          options: sectionOptions(sections, ''),
          onChange: id => {
            section = id
          },
        }),
        field({
          id: 'txt_i8',
          label: Lang_txt[product ? txt.description : txt.productDescription],
          value: description,
          multiline: true,
          maxlength: 600,
          onInput: typed => {
            description = replaceQuotes(typed)
          },
        }),
        priceFields.view(),
      ]),
  }
}

const createNewProductForm = async () => {
  const shop = await sendRequest(supplierProductRequests.fetchFormOptions, () => ({}))
  // Store this number for `photoLimit` below, which also runs on the screens for photos.
  session.morePhotos = shop.morePhotos
  const form = createProductForm(shop.sections)
  return shop.subscription ? form : { ...form, isClosed: true, view: () => cannotAddProductsNotice(shop.service) }
}

const cannotAddProductsNotice = (customerServiceNumber: string) => {
  const possibleReasons = [
    Lang_txt[txt.accountDisabled],
    Lang_txt[txt.bandwidthExceeded],
    Lang_txt[txt.productLimitExceeded],
    Lang_txt[txt.paymentProblem],
    Lang_txt[txt.agreedPeriodExceeded],
  ]
  const openChat = () => mainWindow().openWhatsApp(customerServiceNumber, '')
  return [
    notice(
      possibleReasons.map(reason => html`${reason}<br>`),
      'orange',
      { title: Lang_txt[txt.cannotAddProducts] },
    ),
    html`<p class="shelf_title">${Lang_txt[txt.writeToCustomerService]}</p>`,
    customerServiceNumber ? button(Lang_txt[txt.customerService], openChat, { icon: 'whatsapp' }) : nothing,
  ]
}

// ---- The products, and where their screens are ----

export const productPublication: CompletePublication = {
  kind: {
    code: 'VENDEUR',
    sectionKey: 'hasSuppliers',
    picture: 'img/plus/vendeur.png',
    uploadScript: 'up_Mirvale_VENDEUR',
    requests: supplierProductRequests,
    loadOwnList: async state =>
      (await sendRequest(supplierProductRequests.listOwn, () => ({ state, section: allSectionsId }))).products,
    ownListCard: productCard,
    loadOwnItem: async id => {
      const response = await sendRequest(supplierProductRequests.fetchOwn, () => ({ id }))
      session.morePhotos = response.morePhotos
      return response.product && { ...response.product, sections: response.sections }
    },
    ownPageContent: (product: OwnProduct) => {
      const { sectionName } = product
      const isInGeneralSection = ['', allSectionsId].includes(sectionName)
      return productDetails(product, [
        {
          id: 'txt_ClassArticletxt',
          label: Lang_txt[txt.sectionName],
          value: isInGeneralSection ? Lang_txt[txt.generalSection] : sectionName,
        },
        { id: 'txt_countAfiche', label: Lang_txt[txt.views], value: product.views },
        { id: 'txt_date', label: Lang_txt[txt.publicationDate], value: product.date },
        { id: 'txt_nameuser', label: Lang_txt[txt.author], value: product.author },
        { id: 'txt_tid', label: 'N°', value: product.id },
      ])
    },
    ownPageButtonLabels: () => ({ edit: Lang_txt[txt.editProduct], delete: Lang_txt[txt.deleteProduct] }),
    createForm: (product?: OwnProduct) =>
      product ? createProductForm(product.sections, product) : createNewProductForm(),
    remarks: () => Lang_txt[txt.productPublicationRules],
  },
  place: {
    homeScreen: 'HomeAplication_fournisseur_p1',
    screenPrefix: 'HomeAplication_fournisseur_p1-',
    menu: () => publisherMenu(publisherTab.products),
    navButtons: 'states',
    // The first photo, and as many further photos as the servers allow this supplier.
    photoLimit: () => Math.min(maxPhotos, 1 + (Number(session.morePhotos) || 0)),
    saysIfSuspended: true,
  },
}

// ---- For the screens that only suppliers have ----

export const restrictScreenToSuppliers = (screen: ScreenDefinition): ScreenDefinition => {
  if (isSectionSuspended(productPublication)) return suspendedSectionScreen(productPublication)
  return { ...screen, guards: [requireItemsSectionAccess(productPublication), ...(screen.guards ?? [])] }
}
