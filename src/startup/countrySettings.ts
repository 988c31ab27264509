// Fetches the settings of the selected country: its servers, its currency, and how new users are verified. The screen itself
// displays nothing.
import { currentCountry } from '../core/account/currentAccount'
import { logSection } from '../core/console'
import { requireCurrentInstallStep } from '../core/guards'
import { confirmSelection, openNextInstallScreen, storeVerificationSettings } from '../core/installSteps'
import { waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { encryptServerList, encryptWebAddresses } from '../core/request/servers'
import { defineScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { fetchCountrySettingsRequest } from '../core/wire/install'

const storePrivacyPolicyAndOpenNextScreen = (privacyPolicyId: string) => {
  persistent.privacyPolicyId = privacyPolicyId
  openNextInstallScreen()
}

const storeCountrySettingsAndOpenNextScreen = async (): Promise<void> => {
  const settings = await sendRequest(fetchCountrySettingsRequest, () => ({
    country: currentCountry().country,
    language: persistent.language,
  }))
  persistent.currency = settings.currency
  persistent.servers = encryptWebAddresses(settings.servers)
  persistent.socketServers = encryptServerList(settings.sockets)
  storeVerificationSettings(settings.verificationSettings)
  storePrivacyPolicyAndOpenNextScreen(settings.privacy)
}

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  isHiddenUntilLoaded: true,
  load: async () => {
    confirmSelection()
    await storeCountrySettingsAndOpenNextScreen()
    return waitUntilScreenCloses()
  },
  view: () => '',
})

// Exported under the names that the platform's documentation uses.
export {
  storeCountrySettingsAndOpenNextScreen as function_AutoLoding,
  storePrivacyPolicyAndOpenNextScreen as onAccepter,
}
