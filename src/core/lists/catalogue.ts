// Displays a laboratory's catalogue, even without a connection. The products are grouped by class, such as resin.
import { html, type TemplateResult } from 'lit-html'
import './catalogue.css'
import { formatPrice, isZeroOrMissing } from '../formats/amounts'
import { joinNonEmpty } from '../formats/strings'
import { card, iconOrImage, lineBreaksToHtml, priceWithDiscount, row } from '../ui'
import type { CatalogueProduct, LaboratoriesResponse, Laboratory } from '../wire/laboratories'
import { cardList } from './cardList'

export const cityAndDistrict = ({ city, district }: Laboratory): string =>
  joinNonEmpty(' ', city, district && `( ${district} )`)

const classesWithPicture = [
  'CERAMO-CERAMIQUE',
  'CERAMO-METALIQUE',
  'GOUTTIERE',
  'ODF',
  'PROVISOIRE',
  'REPARATION',
  'RESINE',
  'STELLITE',
  'TCS',
]

export const classPicture = (className: string): TemplateResult =>
  iconOrImage(classesWithPicture.includes(className) ? `photo/class/${className}.png` : 'tooth', 48)

/** Unlike in the store, where buyers have to ask for a missing price, 0 is a price here: the product is free. */
export const cataloguePrice = (price: string, discount?: string): TemplateResult =>
  isZeroOrMissing(price)
    ? html`<span class="price"><strong>${formatPrice(0)}</strong></span>`
    : priceWithDiscount(price, discount)

const productRow = ({ name, description }: CatalogueProduct, price: unknown) => {
  // A longer name leaves no room for the description.
  const showsDescription = description !== '' && name.length <= 30
  return row({ title: name, text: showsDescription ? lineBreaksToHtml(description) : undefined, trailing: price })
}

export const catalogueList = (
  { classes, products }: Pick<LaboratoriesResponse, 'classes' | 'products'>,
  renderPriceOrButton: (product: CatalogueProduct, className: string) => unknown,
) =>
  cardList(classes, ({ id, name: className }) => {
    const productsOfClass = products.filter(product => product.class === id)
    const renderProduct = (product: CatalogueProduct) => productRow(product, renderPriceOrButton(product, className))
    // The style sheet expects the products directly after the heading, without wrapper elements.
    return card([
      html`<h2 class="catalogue_class">${classPicture(className)} ${className}</h2>`,
      productsOfClass.map(renderProduct),
    ])
  })
