// The screen that is shown while there is no network. Practices can still read the laboratory catalogues that are stored on
// the phone.
import { html, nothing } from 'lit-html'
import { currentAccount, isGuest } from '../core/account/currentAccount'
import { hasAnyRight } from '../core/account/rights'
import { logSection } from '../core/console'
import { waitForNetwork } from '../core/device/network'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { catalogueList, cataloguePrice, cityAndDistrict } from '../core/lists/catalogue'
import { laboratorySelect, selectedLaboratory } from '../core/lists/laboratorySelect'
import { defineScreen } from '../core/screen'
import { offlineProductClassesKey, offlineProductsKey } from '../core/storage/keys'
import { userStorage } from '../core/storage/userStorage'
import { emptyState, row } from '../core/ui'
import { hiddenValuePlaceholder } from '../core/ui/texts/hiddenValue'
import { optional } from '../core/wire/codec'
import {
  catalogueClassesCodec,
  catalogueProductsCodec,
  defaultLaboratoryCodec,
  laboratoryListCodec,
} from '../core/wire/laboratories'
import { isPractice } from '../core/wire/professions'
import { laboratoryRights } from '../core/wire/rights'
import { openLastScreen, statusPage } from './statusPage'

const storedCatalogue = (laboratoryId: string) => {
  const classes = catalogueClassesCodec.read(userStorage[offlineProductClassesKey(laboratoryId)] ?? '')
  const products = catalogueProductsCodec.read(userStorage[offlineProductsKey(laboratoryId)] ?? '')
  if (classes.length === 0 || products.length === 0) return emptyState(Lang_txt_G[txtG.noCategoryOrProduct])
  const canSeePrices = hasAnyRight(laboratoryRights.seePrices)
  return catalogueList({ classes, products }, product =>
    canSeePrices && product.price ? cataloguePrice(product.price, product.discount) : hiddenValuePlaceholder('****'),
  )
}

const offlineCatalogue = () => {
  const laboratories = laboratoryListCodec.read(userStorage.offlineLaboratories)
  if (laboratories.length === 0)
    return html`<div>${emptyState(html`${Lang_txt_G[txtG.nothingToDisplay]}<br>${Lang_txt_G[txtG.noCategoryOrProduct]}`)}</div>`
  // The default is a laboratory in the user's city. Not every city has one.
  const selected = selectedLaboratory() ?? optional(defaultLaboratoryCodec).read(userStorage.offlineDefaultLaboratory)
  const details = laboratories.find(({ id }) => id === selected?.id)
  return html`
    <div>
      ${laboratorySelect('list_laboratoire', laboratories, selected)}
      <div class="offline_laboratory">
        ${details && row({ leading: 'user', title: details.manager, text: cityAndDistrict(details) })}
      </div>
      ${storedCatalogue(selected?.id ?? '')}
    </div>`
}

const canReadCatalogues = () => !isGuest() && isPractice(currentAccount().kind)

export default defineScreen({
  window: 'whole',
  section: logSection.status,
  textTables: 'all',
  // By default, an offline event would open this screen again.
  onOffline: () => {},
  view: () => html`
    ${statusPage({
      title: Lang_txt_G[txtG.noticeTitle],
      picture: 'img/webp/offline.webp',
      message: Lang_txt_G[txtG.internetError],
      lines: [Lang_txt_G[txtG.notConnectedToNetwork], Lang_txt_G[txtG.activateNetwork]],
      hasContentBelow: canReadCatalogues(),
    })}
    ${canReadCatalogues() ? offlineCatalogue() : nothing}`,
  onFirstRender: () => {
    // Phones don't send this event for every new network, so `waitForNetwork` also checks regularly.
    window.addEventListener('online', openLastScreen)
    void waitForNetwork().then(openLastScreen)
  },
})
