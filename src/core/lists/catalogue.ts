// Displays a laboratory's catalogue, even without a connection. The products are grouped by class, such as resin.
import { html } from 'lit-html'
import './catalogue.css'
import { joinNonEmpty } from '../formats/joinNonEmpty'
import { card, lineBreaksToHtml, row } from '../ui'
import type { CatalogueProduct, LaboratoriesResponse, Laboratory } from '../wire/laboratories'
import { lazyCardList } from './longList'

export const cityAndDistrict = ({ city, district }: Laboratory): string =>
  joinNonEmpty(' ', city, district && `( ${district} )`)

/** The maximum length of a name that leaves room for the description. */
const maxNameLengthWithDescription = 30

/** Removes the picture of a product class if it can't be loaded, because only common classes have a picture. */
const removeMissingPicture = ({ target }: Event) => (target as HTMLElement).remove()

/** Returns the heading of a product class: its picture and its name. */
const classHeading = (className: string) => html`
  <h2 class="catalogue_class">
    <img src="/photo/class/${encodeURIComponent(className)}.png" alt="" width="40" height="40" @error=${removeMissingPicture}>
    ${className}
  </h2>`

/** Returns a row with a product and its price. The description is only displayed next to a short name. */
const productRow = ({ name, description }: CatalogueProduct, price: unknown) => {
  const hasRoom = name.length <= maxNameLengthWithDescription
  const showsDescription = description !== '' && hasRoom
  return row({ title: name, text: showsDescription ? lineBreaksToHtml(description) : undefined, trailing: price })
}

/** Returns a laboratory's products, with a card for each product class. */
export const catalogueList = (
  { classes, products }: Pick<LaboratoriesResponse, 'classes' | 'products'>,
  // Returns what is displayed next to a product, such as its price, or a button that requests the price.
  renderPriceOrButton: (product: CatalogueProduct, className: string) => unknown,
) =>
  // Only renders the cards and products that the user scrolls to.
  lazyCardList(classes, ({ id, name: className }) => {
    const productsOfClass = products.filter(product => product.class === id)
    const renderProduct = (product: CatalogueProduct) => productRow(product, renderPriceOrButton(product, className))
    // The style sheet expects the products directly after the heading, without wrapper elements.
    return card([classHeading(className), lazyCardList(productsOfClass, renderProduct, { withoutWrappers: true })])
  })
