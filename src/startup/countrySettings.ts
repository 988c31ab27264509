// Fetches the settings of the selected country: its servers, its currency, and how new users are verified. The screen itself
// displays nothing.
import { currentCountry } from '../core/account/currentAccount'
import { logSection } from '../core/console'
import { requireCurrentInstallStep } from '../core/guards'
import { openNextInstallScreen } from '../core/installSteps'
import { waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { encryptServerList, encryptWebAddresses } from '../core/request/servers'
import { defineScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { md5Hex } from '../core/wire/envelope'
import { fetchCountrySettingsRequest } from '../core/wire/install'

const storeCountrySettingsAndOpenNextScreen = async (): Promise<never> => {
  // The user can no longer cancel. The app doesn't ask again until the servers offer other countries or languages.
  persistent.countryOffer = persistent.countryOfferPending
  persistent.languageOffer = persistent.languageOfferPending
  const settings = await sendRequest(fetchCountrySettingsRequest, () => ({
    country: currentCountry().country,
    language: persistent.language,
  }))
  persistent.currency = settings.currency
  persistent.servers = encryptWebAddresses(settings.servers)
  persistent.socketServers = encryptServerList(settings.sockets)
  storeVerificationSettings(settings.verificationSettings)
  return acceptPrivacyPolicyAndOpenNextScreen(settings.privacy)
}

/** If the settings have changed since the last installation, signs the user out. */
const storeVerificationSettings = (settings: string) => {
  const hadSettings = persistent.verificationSettings !== ''
  if (hadSettings && md5Hex(settings) === persistent.lastVerificationHash) {
    // Only the location, which is the fourth verification, may be missing.
    persistent.nextVerification = '4'
    return
  }
  persistent.verificationSettings = settings
  if (!hadSettings) return
  persistent.nextVerification = ''
  persistent.userId = ''
  persistent.userChangeToken = ''
  session.sessionToken = ''
  // Somebody else may sign in next, and would see the name of this account in the quick menu.
  persistent.accountSummary = ''
}

const acceptPrivacyPolicyAndOpenNextScreen = (privacyPolicyId: string) => {
  persistent.privacyPolicyId = privacyPolicyId
  openNextInstallScreen()
  return waitUntilScreenCloses()
}

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  isHiddenUntilLoaded: true,
  load: storeCountrySettingsAndOpenNextScreen,
  view: () => '',
})

// Exported under the names that the platform's documentation uses.
export {
  acceptPrivacyPolicyAndOpenNextScreen as onAccepter,
  storeCountrySettingsAndOpenNextScreen as function_AutoLoding,
}
