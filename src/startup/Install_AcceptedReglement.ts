// Fetches the settings of the selected country: its servers, its currency, and how new users are verified. The screen shows
// nothing, and accepts the country's rules for the user.
import { currentCountry } from '../core/account'
import { logSection } from '../core/console'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { encryptServerAddresses, encryptServerList } from '../core/request/servers'
import { defineScreen, requireCurrentInstallStep } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { md5Hex } from '../core/wire/envelope'
import { InstallDivor_Reglement_Serverpays, verificationSettingsCodec } from '../core/wire/install'
import { Function_InfoCodeActivation as nextInstallScreen } from './installSteps'

/**
 * Stores which verifications the country requires. If they have changed since the last installation, the user has to
 * sign in again.
 */
const updateVerificationSettings = (settings: string) => {
  const previousSettings = persistent.verificationSettings
  const hasSameSettings = md5Hex(settings) === persistent.lastVerificationHash
  if (previousSettings && hasSameSettings) {
    // Skip all verifications (5), except that of the position (4) if the phone no longer knows it.
    const isPositionMissing = verificationSettingsCodec.read(settings).state_GPS && !persistent.position
    persistent.nextVerification = isPositionMissing ? '4' : '5'
    return
  }
  persistent.verificationSettings = settings
  const isFirstInstallation = !previousSettings
  if (isFirstInstallation) return
  persistent.nextVerification = ''
  persistent.userId = ''
  persistent.userChangeToken = ''
  session.sessionToken = ''
}

/** Accepts the country's rules, and opens the next screen of the installation. */
const onAccepter = (privacyPolicyId: string) => {
  persistent.privacyPolicyId = privacyPolicyId
  openScreen(nextInstallScreen(), { delayMs: 100 })
}

/** Fetches and stores the settings of the selected country, and then opens the next screen of the installation. */
const loadCountrySettings = async (): Promise<never> => {
  const settings = await sendRequest(InstallDivor_Reglement_Serverpays, () => ({
    country: currentCountry().country,
    language: persistent.language,
  }))
  persistent.currency = settings.currency
  persistent.servers = encryptServerAddresses(settings.servers)
  persistent.socketServers = encryptServerList(settings.sockets)
  updateVerificationSettings(settings.INFOCODEACTIVATION)
  onAccepter(settings.privacy)
  return waitUntilScreenCloses()
}

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  isHiddenUntilLoaded: true,
  load: () => {
    // The user has made their selection. As long as the servers offer the same, they aren't asked again.
    persistent.countryOffer = persistent.countryOfferPending
    persistent.languageOffer = persistent.languageOfferPending
    return loadCountrySettings()
  },
  view: () => '',
})

// The names in the platform's documents.
export { loadCountrySettings as function_AutoLoding }
