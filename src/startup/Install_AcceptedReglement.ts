// The country's servers, its rules and what it asks of a new phone. Nothing is shown: the rules are accepted as they come.
import { currentCountry } from '../core/account'
import { logSection } from '../core/console'
import { openScreen, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { encryptForStorage, encryptServerAddresses } from '../core/request/servers'
import { requireInstallStep, screen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { md5Hex } from '../core/wire/envelope'
import { InstallDivor_Reglement_Serverpays, verificationSettingsCodec } from '../core/wire/install'
import { Function_InfoCodeActivation } from './installSteps'

/** Steps that were passed under the same settings are not asked for again; the position may have been forgotten. */
const keepSettings = (settings: string) => {
  const stored = persistent.verificationSettings
  const same = md5Hex(settings) === persistent.lastVerificationHash
  if (stored && same) {
    const again = verificationSettingsCodec.read(settings).state_GPS && !persistent.position
    persistent.nextVerification = again ? '4' : '5'
    return
  }
  persistent.verificationSettings = settings
  if (!stored) return
  persistent.nextVerification = ''
  persistent.userId = ''
  persistent.userChangeToken = ''
  session.sessionToken = ''
}

const onAccepter = (privacy: string) => {
  persistent.privacyPolicyId = privacy
  openScreen(Function_InfoCodeActivation(), { after: 100 })
}

const function_AutoLoding = async () => {
  const country = await ask(InstallDivor_Reglement_Serverpays, () => ({
    country: currentCountry().country,
    language: persistent.language,
  }))
  persistent.currency = country.currency
  persistent.servers = encryptServerAddresses(country.servers)
  persistent.socketServers = encryptForStorage(country.sockets)
  keepSettings(country.INFOCODEACTIVATION)
  onAccepter(country.privacy)
  return waitForNextScreen()
}

export default screen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireInstallStep],
  waits: true,
  load: () => {
    persistent.countryOffer = persistent.countryOfferPending
    persistent.languageOffer = persistent.languageOfferPending
    return function_AutoLoding()
  },
  view: () => '',
})
