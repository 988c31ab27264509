// The location of the account on a map.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { releaseSettings } from '../core/constants'
import { makeid } from '../core/formats/ids'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, pressEffectMs } from '../core/navigation'
import { currentCountryServerUrls, randomServer } from '../core/request/servers'
import { setScreenParams } from '../core/screenParams'
import { persistent, session } from '../core/storage/stores'
import { button, notice, tapHandlerWithPressEffect } from '../core/ui'
import { privacyNotice } from '../core/ui/legal'
import { encrypt } from '../core/wire/envelope'
import { type AccountInfo, mapQueryCodec } from '../core/wire/settings'
import { settingsGroupHeading } from './settingsScreen'

const createMapUrl = (position: string) => {
  const [latitude = '', longitude = ''] = position.split(',')
  // The page only accepts encrypted parameters that begin with a random string.
  const query = mapQueryCodec.write({
    salt: makeid(3),
    language: persistent.language,
    latitude,
    longitude,
    service: persistent.mapService,
  })
  const encryptedQuery = encrypt(releaseSettings.passphrases.envelope, query)
  // All servers of the user's country have `MAPS.php`, so use any of them.
  const server = randomServer(currentCountryServerUrls())
  return `${server}MAPS.php?${encryptedQuery}`
}

let displayedMap = { position: '', url: '' }

/** Returns the same address as long as the position is the same, because another one would reload the map. */
const mapUrl = (position: string) => {
  if (position !== displayedMap.position) displayedMap = { position, url: createMapUrl(position) }
  return displayedMap.url
}

const openPositionCapture = (accountId: string) => {
  setScreenParams('PAGE_GPS', accountId)
  // When the user returns, the account's information opens on this tab, with the new location.
  session.opensMap = 'localisation'
  openScreen('Gistion_page_G2_Info-GPS', { target: 'window', delayMs: pressEffectMs })
}

const selectLocationButton = ({ id }: AccountInfo) =>
  button(
    Lang_txt_G[txtG.selectLocation],
    tapHandlerWithPressEffect(() => openPositionCapture(id)),
    { id: 'id_BtnMap', icon: 'locate' },
  )

export const locationMap = (account: AccountInfo) => html`
  ${settingsGroupHeading(Lang_txt_G[txtG.exactLocation])}
  ${
    account.position
      ? html`<iframe id="MAPSFrame" class="account_map" title=${Lang_txt_G[txtG.exactLocation]} src=${mapUrl(account.position)}></iframe>`
      : notice(Lang_txt_G[txtG.locationUnknown], 'orange', { needsAttention: false })
  }
  ${isGuest() ? nothing : selectLocationButton(account)}
  ${privacyNotice(Lang_txt_G[txtG.locationDataNotice])}`
