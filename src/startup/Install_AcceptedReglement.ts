// Fetches the settings of the selected country: its servers, its currency, and how new users are verified. The screen itself
// displays nothing.
import { currentCountry } from '../core/account'
import { logSection } from '../core/console'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { encryptServerList, encryptWebAddresses } from '../core/request/servers'
import { defineScreen, requireCurrentInstallStep } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { md5Hex } from '../core/wire/envelope'
import { fetchCountrySettingsRequest, verificationSettingsCodec } from '../core/wire/install'
import { nextInstallScreen } from './installSteps'

/** Values of `persistent.nextVerification`: the phone's location comes next, or no verification is left. */
const verificationSteps = { position: '4', none: '5' } as const

/**
 * Skips the verifications that the user has already completed. If the country requires the phone's location but it's missing,
 * the app still asks for it.
 */
const skipVerifications = (settings: string) => {
  const isPositionRequired = verificationSettingsCodec.read(settings).state_GPS
  const isPositionMissing = isPositionRequired && !persistent.position
  persistent.nextVerification = isPositionMissing ? verificationSteps.position : verificationSteps.none
}

/** Signs the user out, and restarts the verifications from the first one. */
const signOutAndRepeatVerifications = () => {
  persistent.nextVerification = ''
  persistent.userId = ''
  persistent.userChangeToken = ''
  session.sessionToken = ''
}

/** Whether the country still requires the same verifications as when the last installation was finished. */
const hasSameVerifications = (settings: string) => md5Hex(settings) === persistent.lastVerificationHash

/** Stores which verifications the country requires. If they have changed since an earlier installation, signs the user out. */
const planVerifications = (settings: string) => {
  const hasEarlierSettings = persistent.verificationSettings !== ''
  // The user has already completed the same verifications.
  if (hasEarlierSettings && hasSameVerifications(settings)) return skipVerifications(settings)

  persistent.verificationSettings = settings
  if (hasEarlierSettings) signOutAndRepeatVerifications()
}

/** Stores the id of the country's privacy policy, and opens the next screen of the installation. */
const storePrivacyPolicyAndOpenNextScreen = (privacyPolicyId: string) => {
  persistent.privacyPolicyId = privacyPolicyId
  openScreen(nextInstallScreen(), { delayMs: 100 })
}

const requestCountrySettings = () =>
  sendRequest(fetchCountrySettingsRequest, () => ({
    country: currentCountry().country,
    language: persistent.language,
  }))

/** Fetches and stores the settings of the selected country, and then opens the next screen of the installation. */
const loadCountrySettings = async (): Promise<void> => {
  const settings = await requestCountrySettings()
  const { INFOCODEACTIVATION: requiredVerifications } = settings
  persistent.currency = settings.currency
  persistent.servers = encryptWebAddresses(settings.servers)
  persistent.socketServers = encryptServerList(settings.sockets)
  planVerifications(requiredVerifications)
  storePrivacyPolicyAndOpenNextScreen(settings.privacy)
}

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  isHiddenUntilLoaded: true,
  load: async () => {
    // Don't ask for the country and the language again until the servers offer different ones.
    persistent.countryOffer = persistent.countryOfferPending
    persistent.languageOffer = persistent.languageOfferPending
    await loadCountrySettings()
    return waitUntilScreenCloses()
  },
  view: () => '',
})

// Exported under the names that the platform's documentation uses.
export { loadCountrySettings as function_AutoLoding, storePrivacyPolicyAndOpenNextScreen as onAccepter }
