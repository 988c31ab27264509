// What a laboratory offers, class by class, as practices read it with the network and without.
import { html } from 'lit-html'
import './catalogue.css'
import { joinNonEmpty } from '../formats/joinNonEmpty'
import { card, row, withLineBreaks } from '../ui'
import type { Catalogue, CatalogueProduct, Laboratory } from '../wire/laboratories'
import { longList } from './longList'

/** Where a laboratory is. */
export const cityAndDistrict = ({ city, district }: Laboratory) =>
  joinNonEmpty(' ', city, district && `( ${district} )`)

/** The longest name that leaves room for a description. */
const shortName = 30

/** The app draws the usual classes only. */
const hide = ({ target }: Event) => (target as HTMLElement).remove()

export const catalogueList = (
  { classes, products }: Pick<Catalogue, 'classes' | 'products'>,
  price: (product: CatalogueProduct, className: string) => unknown,
) =>
  longList(classes, ({ id, name: className }) =>
    card([
      html`
        <h2 class="catalogue_class">
          <img src="/photo/class/${encodeURIComponent(className)}.png" alt="" width="40" height="40" @error=${hide}>
          ${className}
        </h2>`,
      longList(
        products.filter(product => product.class === id),
        product =>
          row({
            title: product.name,
            text:
              product.description && product.name.length <= shortName ? withLineBreaks(product.description) : undefined,
            trail: price(product, className),
          }),
        { flat: true },
      ),
    ]),
  )
