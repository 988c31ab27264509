// The account's contact details, and a tab with its location on the map. Only administrators can open this screen.
import { html } from 'lit-html'
import { accountKindLabel, isGuest } from '../core/account'
import { removeOwnDialCode, tooShortHint } from '../core/formats/phoneNumbers'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { createEditMerger } from '../core/request/mergingForm'
import { redrawScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { field, loadingMessage, tabBar } from '../core/ui'
import { mapButtonLabel } from '../core/ui/texts/mapButtonLabel'
import { textOrVide } from '../core/wire/codec'
import { type AccountInfo, changeAccountInfoRequest, fetchAccountInfoRequest } from '../core/wire/settings'
import { locationMap } from './accountMap'
import { settingsFooter } from './settingsFooter'
import { fetchSettingsOrOpenMenu, sendSettingsChange } from './settingsRequests'
import { defineSettingsScreen, reloadWithFirstTab, requireAdmin, settingsHeader } from './settingsScreen'

/** Undefined until it has loaded. Saving it also adds the changes of colleagues. */
let editedAccount: AccountInfo | undefined
let currentTab: 'info' | 'map' = 'info'

const form = createEditMerger({
  fetchStoredValues: () => fetchSettingsOrOpenMenu(fetchAccountInfoRequest),
  getFormValues: () => editedAccount as AccountInfo,
})

// ---- The contact details ----

const contactField = (account: AccountInfo, name: 'phone' | 'whatsapp' | 'district', id: string, label: string) => {
  const isPhone = name !== 'district'
  return field({
    id,
    label,
    value: account[name],
    inputmode: isPhone ? 'tel' : 'text',
    hint: isPhone ? tooShortHint(account[name]) : '',
    readonly: isGuest(),
    onInput: typed => {
      account[name] = isPhone ? removeOwnDialCode(typed) : typed
      redrawScreen()
    },
  })
}

const kindLabel = ({ kind }: AccountInfo) => {
  // The servers may have sent no labels at all.
  if (!textOrVide.read(persistent.accountKinds)) return kind
  return accountKindLabel(kind) ?? ''
}

const saveAccount = () =>
  form.save(
    account => ({ account }),
    getMergedValues => sendSettingsChange(changeAccountInfoRequest, getMergedValues),
  )

const informationForm = (account: AccountInfo) => html`
  ${field({ id: 'input_name', label: Lang_txt_G[txtG.commercialName], value: account.name, readonly: true })}
  ${field({ id: 'input_type', label: Lang_txt_G[txtG.accountType], value: kindLabel(account), readonly: true })}
  ${field({ id: 'input_city', label: Lang_txt_G[txtG.city], value: account.city, readonly: true, hidden: isGuest() })}
  ${contactField(account, 'district', 'input_district', Lang_txt_G[txtG.district])}
  ${contactField(account, 'phone', 'input_tele1', Lang_txt_G[txtG.firstPhoneNumber])}
  ${contactField(account, 'whatsapp', 'input_tele2', Lang_txt_G[txtG.whatsapp])}
  ${settingsFooter(saveAccount)}`

// ---- The tabs ----

const showMap = (): void => {
  currentTab = 'map'
  redrawScreen()
}

const tabs = () =>
  tabBar(
    [
      {
        id: 'idgoto_p1',
        icon: 'building',
        label: Lang_txt_G[txtG.generalInformation],
        active: currentTab === 'info',
        onTap: reloadWithFirstTab,
      },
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
  if (!editedAccount) return loadingMessage()
  return currentTab === 'map' ? locationMap(editedAccount) : informationForm(editedAccount)
}

// ---- The screen ----

export default defineSettingsScreen({
  guards: [requireAdmin],
  load: async () => {
    // Show the map first if the user returns from the screen that saves the account's location, or has tapped their shop's
    // location.
    if (session.opensMap) showMap()
    session.opensMap = ''
    editedAccount = await fetchSettingsOrOpenMenu(fetchAccountInfoRequest)
    form.setBaseline(editedAccount)
  },
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.accountInformation])}
    ${tabs()}
    ${tabContent()}`,
})

// Exported under the name that the platform's documentation uses.
export { showMap as fonction_AficheLocalisation }
