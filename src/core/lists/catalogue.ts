// Displays a laboratory's catalogue, even without a connection. The products are grouped by class, such as resin.
import { html } from 'lit-html'
import './catalogue.css'
import { joinNonEmpty } from '../formats/strings'
import { card, lineBreaksToHtml, row } from '../ui'
import type { CatalogueProduct, LaboratoriesResponse, Laboratory } from '../wire/laboratories'
import { cardList } from './cardList'

export const cityAndDistrict = ({ city, district }: Laboratory): string =>
  joinNonEmpty(' ', city, district && `( ${district} )`)

/** Only common product classes have a picture. */
const removeMissingPicture = ({ target }: Event) => (target as HTMLElement).remove()

const classHeading = (className: string) => html`
  <h2 class="catalogue_class">
    <img src="/photo/class/${encodeURIComponent(className)}.png" alt="" width="40" height="40" @error=${removeMissingPicture}>
    ${className}
  </h2>`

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
    return card([classHeading(className), productsOfClass.map(renderProduct)])
  })
