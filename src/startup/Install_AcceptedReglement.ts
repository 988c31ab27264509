// The country's servers, its rules and what it asks of a new phone. Nothing is shown: the rules are accepted as they come.
import { currentCountry } from '../core/account'
import { openScreen, untilNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { encryptForStorage, encryptServerAddresses } from '../core/request/servers'
import { requireInstallStep, screen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { md5Hex } from '../core/wire/envelope'
import { InstallDivor_Reglement_Serverpays, verificationSettingsCodec } from '../core/wire/install'
import { Function_InfoCodeActivation } from './installSteps'

/** Steps that were passed under the same settings are not asked for again; the position may have been forgotten. */
const keepSettings = (settings: string) => {
  const stored = persistent.LS_InfoCodeActivation
  const same = md5Hex(settings) === persistent.DATALS__AcceptedReglement_InfoCodeActivation_md5
  if (stored && same) {
    const again = verificationSettingsCodec.read(settings).state_GPS && !persistent.LS_ActivationGPS_position
    persistent.LS_InfoCodeActivation_ETPcount = again ? '4' : '5'
    return
  }
  persistent.LS_InfoCodeActivation = settings
  if (!stored) return
  persistent.LS_InfoCodeActivation_ETPcount = ''
  persistent.LS_CompteUser_ID = ''
  persistent.LS_CompteUser_TokenVariableUSER = ''
  session.LS_CompteUser_TokenData = ''
}

const onAccepter = (privacy: string) => {
  persistent.LS_PrivacyID = privacy
  openScreen(Function_InfoCodeActivation(), { after: 100 })
}

const function_AutoLoding = async () => {
  const country = await ask(InstallDivor_Reglement_Serverpays, () => ({
    country: currentCountry().country,
    language: persistent.LSL_CG_lang,
  }))
  persistent.CURRENCY_OP = country.currency
  persistent.LS_UrlSERVER = encryptServerAddresses(country.servers)
  persistent.LS_UrlSERVER_socketio = encryptForStorage(country.sockets)
  keepSettings(country.INFOCODEACTIVATION)
  onAccepter(country.privacy)
  return untilNextScreen()
}

export default screen({
  window: 'whole',
  section: 1,
  guards: [requireInstallStep],
  waits: true,
  load: () => {
    persistent.DATALS__ApiInfoBaze_pay = persistent.Temp__DATALS__ApiInfoBaze_pay
    persistent.DATALS__ApiInfoBaze_lang = persistent.Temp__DATALS__ApiInfoBaze_lang
    return function_AutoLoding()
  },
  view: () => '',
})
