// No network. A practice can read a laboratory's catalogue meanwhile, as it was last seen.
import { html, nothing } from 'lit-html'
import { currencySymbol, currentAccount, isGuest } from '../core/account'
import { logSection } from '../core/console'
import { waitForNetwork } from '../core/device/network'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { catalogueList, cityAndDistrict } from '../core/lists/catalogue'
import { laboratorySelect, offerOtherLaboratories } from '../core/lists/laboratorySelect'
import { GoLastPage } from '../core/navigation'
import { hasAnyRight, permissions } from '../core/rights'
import { screen } from '../core/screen'
import { offlineClassesKey, offlineProductsKey } from '../core/storage/keys'
import { session } from '../core/storage/stores'
import { userStorage } from '../core/storage/userStorage'
import { emptyState, price, row } from '../core/ui'
import { redactionMark } from '../core/ui/redactionMark'
import { record, textOrVide } from '../core/wire/codec'
import { catalogueClassesCodec, catalogueProductsCodec, laboratoryListCodec } from '../core/wire/laboratories'
import { isPractice } from '../core/wire/professions'
import { laboratoryRights } from '../core/wire/rights'
import { statusPage } from './statusPage'

const chosenLaboratory = record('@', 'id', 'name')

const seenCatalogue = (laboratory: string) => {
  const classes = catalogueClassesCodec.read(userStorage[offlineClassesKey(laboratory)] ?? '')
  const products = catalogueProductsCodec.read(userStorage[offlineProductsKey(laboratory)] ?? '')
  if (classes.length === 0 || products.length === 0) return emptyState(Lang_txt_G[txtG.noCategoryOrProduct])
  // What the person may not see online stays hidden offline.
  const shown = hasAnyRight(permissions(), laboratoryRights.seePrices)
  return catalogueList({ classes, products }, product =>
    shown && product.price ? price(product.price, currencySymbol(), product.discount) : redactionMark('****'),
  )
}

const offlineCatalogue = () => {
  const all = laboratoryListCodec.read(userStorage.offlineLaboratories)
  if (all.length === 0)
    return html`<div>${emptyState(html`${Lang_txt_G[txtG.nothingToDisplay]}<br>${Lang_txt_G[txtG.noCategoryOrProduct]}`)}</div>`
  const choice = session.chosenMenu || textOrVide.read(userStorage.offlineCityLaboratory)
  const chosen = chosenLaboratory.read(choice)
  const details = all.find(({ id }) => id === chosen.id)
  return html`
    <div>
      ${laboratorySelect('list_laboratoire', all, choice ? chosen : undefined)}
      <div class="offline_laboratory">
        ${details && row({ lead: 'user', title: details.manager, text: cityAndDistrict(details) })}
      </div>
      ${seenCatalogue(chosen.id)}
    </div>`
}

const mayRead = () => !isGuest() && isPractice(currentAccount().kind)

export default screen({
  window: 'whole',
  section: logSection.status,
  tables: 'both',
  offline: () => {},
  load: offerOtherLaboratories,
  view: () => html`
    ${statusPage({
      title: Lang_txt_G[txtG.noticeTitle],
      picture: 'img/webp/offline.webp',
      message: Lang_txt_G[txtG.internetError],
      lines: [Lang_txt_G[txtG.notConnectedToNetwork], Lang_txt_G[txtG.activateNetwork]],
      tries: true,
      short: mayRead(),
    })}
    ${mayRead() ? offlineCatalogue() : nothing}`,
  bind: () => {
    window.addEventListener('online', GoLastPage)
    void waitForNetwork().then(GoLastPage)
  },
})
