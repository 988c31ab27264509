// The account's contact details, and a tab with its location on the map. Only administrators can open this screen.
import { html, nothing } from 'lit-html'
import { accountKindLabel, isGuest } from '../core/account/currentAccount'
import { releaseSettings } from '../core/constants'
import { makeid } from '../core/formats/ids'
import { removeOwnDialCode } from '../core/formats/phoneNumbers'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, pressEffectMs } from '../core/navigation'
import { mergeChanges } from '../core/request/mergeChanges'
import { currentCountryServerUrls, randomServer } from '../core/request/servers'
import { redrawScreen } from '../core/screen'
import { joinScreenParams } from '../core/screenParams'
import { persistent, session } from '../core/storage/stores'
import { button, field, loadingMessage, notice, tabBar, tapHandlerWithPressEffect } from '../core/ui'
import { privacyNotice } from '../core/ui/legal'
import { mapButtonLabel } from '../core/ui/texts/mapButtonLabel'
import { encrypt } from '../core/wire/envelope'
import {
  type AccountInfo,
  changeAccountInfoRequest,
  fetchAccountInfoRequest,
  mapQueryCodec,
} from '../core/wire/settings'
import { saveButton, saveSettings } from './saveSettings'
import {
  defineSettingsScreen,
  fetchSettingsOrOpenMenu,
  firstTab,
  requireAdmin,
  settingsGroupHeading,
  settingsHeader,
} from './settingsScreen'

interface Form {
  loaded: AccountInfo
  /** With the user's changes. */
  edited: AccountInfo
  mapUrl: string
}

/** Undefined until the account has loaded. */
let form: Form | undefined
let currentTab: 'info' | 'map' = 'info'

const fetchAccount = () => fetchSettingsOrOpenMenu(fetchAccountInfoRequest)

const editAccount = (loaded: AccountInfo) => {
  form = { loaded, edited: { ...loaded }, mapUrl: createMapUrl(loaded.position) }
}

// ---- The contact details ----

const contactField = (account: AccountInfo, name: 'phone' | 'whatsapp' | 'district', id: string, label: string) => {
  const isPhone = name !== 'district'
  return field({
    id,
    label,
    value: account[name],
    inputmode: isPhone ? 'tel' : undefined,
    readonly: isGuest(),
    onInput: typed => {
      account[name] = isPhone ? removeOwnDialCode(typed) : typed
      redrawScreen()
    },
  })
}

const kindLabel = ({ kind }: AccountInfo) => {
  // The servers may have sent no labels at all.
  if (!persistent.accountKinds) return kind
  return accountKindLabel(kind) ?? ''
}

const saveAccount = async ({ loaded, edited }: Form) => {
  const account = mergeChanges({ stored: await fetchAccount(), loaded, edited })
  // Show the changes of colleagues, too.
  editAccount(account)
  redrawScreen()
  await saveSettings(changeAccountInfoRequest, () => ({ account }))
}

const informationForm = (form: Form) => {
  const account = form.edited
  return html`
    ${field({ id: 'input_name', label: Lang_txt_G[txtG.commercialName], value: account.name, readonly: true })}
    ${field({ id: 'input_type', label: Lang_txt_G[txtG.accountType], value: kindLabel(account), readonly: true })}
    ${field({ id: 'input_city', label: Lang_txt_G[txtG.city], value: account.city, readonly: true, hidden: isGuest() })}
    ${contactField(account, 'district', 'input_district', Lang_txt_G[txtG.district])}
    ${contactField(account, 'phone', 'input_tele1', Lang_txt_G[txtG.firstPhoneNumber])}
    ${contactField(account, 'whatsapp', 'input_tele2', Lang_txt_G[txtG.whatsapp])}
    ${saveButton(() => saveAccount(form))}`
}

// ---- The location on the map ----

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

const openPositionCapture = (accountId: string) => {
  const params = joinScreenParams('PAGE_GPS', accountId)
  openScreen('Gistion_page_G2_Info-GPS', { target: 'window', delayMs: pressEffectMs, params })
}

const selectLocationButton = ({ id }: AccountInfo) =>
  button(
    Lang_txt_G[txtG.selectLocation],
    tapHandlerWithPressEffect(() => openPositionCapture(id)),
    { id: 'id_BtnMap', icon: 'locate' },
  )

const locationMap = ({ edited: account, mapUrl }: Form) => html`
  ${settingsGroupHeading(Lang_txt_G[txtG.exactLocation])}
  ${
    account.position
      ? html`<iframe id="MAPSFrame" class="account_map" title=${Lang_txt_G[txtG.exactLocation]} src=${mapUrl}></iframe>`
      : notice(Lang_txt_G[txtG.locationUnknown], 'orange')
  }
  ${isGuest() ? nothing : selectLocationButton(account)}
  ${privacyNotice(Lang_txt_G[txtG.locationDataNotice])}`

// ---- The tabs ----

const showMap = (): void => {
  currentTab = 'map'
  redrawScreen()
}

const tabs = () =>
  tabBar(
    [
      firstTab({ icon: 'building', label: Lang_txt_G[txtG.generalInformation], active: currentTab === 'info' }),
      {
        id: 'idgoto_p2',
        icon: 'map',
        label: mapButtonLabel(),
        active: currentTab === 'map',
        onTap: showMap,
      },
    ],
    { label: Lang_txt_G[txtG.accountInformation], labelsBelow: true },
  )

const tabContent = () => {
  if (!form) return loadingMessage()
  return currentTab === 'map' ? locationMap(form) : informationForm(form)
}

// ---- The screen ----

export default defineSettingsScreen({
  guards: [requireAdmin],
  load: async () => {
    // The user has tapped their shop's location.
    if (session.opensMap) showMap()
    session.opensMap = ''
    editAccount(await fetchAccount())
  },
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.accountInformation])}
    ${tabs()}
    ${tabContent()}`,
})

// Exported under the name that the platform's documentation uses.
export { showMap as fonction_AficheLocalisation }
