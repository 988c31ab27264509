// A laboratory's catalogue as practices see it, with or without a network: its products, grouped by product class, such
// as resin.
import { html } from 'lit-html'
import './catalogue.css'
import { joinNonEmpty } from '../formats/joinNonEmpty'
import { card, row, withLineBreaks } from '../ui'
import type { CatalogueProduct, LaboratoriesResponse, Laboratory } from '../wire/laboratories'
import { lazyCardList } from './longList'

export const cityAndDistrict = ({ city, district }: Laboratory): string =>
  joinNonEmpty(' ', city, district && `( ${district} )`)

/** If the name is longer than this, there is no room for the description. */
const maxNameLengthWithDescription = 30

/**
 * Called when the picture of a product class can't be loaded. Removes the picture, because only common classes have
 * one.
 */
const removeMissingPicture = ({ target }: Event) => (target as HTMLElement).remove()

/** Returns the heading of a product class: its picture and its name. */
const classHeading = (className: string) => html`
  <h2 class="catalogue_class">
    <img src="/photo/class/${encodeURIComponent(className)}.png" alt="" width="40" height="40" @error=${removeMissingPicture}>
    ${className}
  </h2>`

/** Returns a row with a product and its price. Shows the description only if the name leaves room for it. */
const productRow = ({ name, description }: CatalogueProduct, price: unknown) => {
  const hasRoom = name.length <= maxNameLengthWithDescription
  const showsDescription = description !== '' && hasRoom
  return row({ title: name, text: showsDescription ? withLineBreaks(description) : undefined, trailing: price })
}

/**
 * Returns a laboratory's products, with one card for each product class. Only renders the cards and products to which
 * the user scrolls. `withoutWrappers` places the products directly in their card. `renderPrice` returns what is
 * displayed next to a product, such as its price or a button.
 */
export const catalogueList = (
  { classes, products }: Pick<LaboratoriesResponse, 'classes' | 'products'>,
  renderPrice: (product: CatalogueProduct, className: string) => unknown,
) =>
  lazyCardList(classes, ({ id, name: className }) => {
    const productsOfClass = products.filter(product => product.class === id)
    const renderProduct = (product: CatalogueProduct) => productRow(product, renderPrice(product, className))
    return card([classHeading(className), lazyCardList(productsOfClass, renderProduct, { withoutWrappers: true })])
  })
