// The number and the address that the servers know a person by, as far as the country asks for them.
import { html, nothing } from 'lit-html'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { persistent } from '../core/storage/stores'
import { badge, emptyState, field, type IconName, loadingState, icon as mark } from '../core/ui'
import { type Decoded, textOrVide } from '../core/wire/codec'
import { verificationSettingsCodec } from '../core/wire/install'
import { Gistion_G1_ContactInfo_AutoLoding } from '../core/wire/settings'
import { fetchRecord, requireStaffRole, settingsHead, settingsScreen } from './settingsScreen'

const proved = { fr: 'Vérifié', ar: 'تم التحقق', en: 'Verified' }

type Contacts = NonNullable<Decoded<typeof Gistion_G1_ContactInfo_AutoLoding.responseFields.record>>
let known: Contacts | undefined

const contact = (id: string, icon: IconName, label: string, value: string, isProved: boolean) =>
  field({
    id,
    icon,
    label: html`${label} ${isProved ? badge(html`${mark('check', 14)}&nbsp;<bdi>${localized(proved)}</bdi>`, 'green') : nothing}`,
    value,
    placeholder: Lang_txt_G[txtG.noInformation],
    readonly: true,
  })

const contacts = ({ mail, mailProved, phone, phoneProved }: Contacts) => {
  const country = verificationSettingsCodec.read(textOrVide.read(persistent.verificationSettings))
  if (!country.state_TELE && !country.state_MAIL) return emptyState(Lang_txt_G[txtG.noInformation])
  return [
    country.state_TELE &&
      contact('phone', 'phone', Lang_txt_G[txtG.phoneNumber], phone, country.verifi_TELE && phoneProved),
    country.state_MAIL &&
      contact('mail', 'mail', Lang_txt_G[txtG.emailAddress], mail, country.verifi_MAIL && mailProved),
  ].map(row => row || nothing)
}

export default settingsScreen({
  guards: [requireStaffRole],
  load: async () => {
    known = await fetchRecord(Gistion_G1_ContactInfo_AutoLoding)
  },
  view: () => [settingsHead(Lang_txt_G[txtG.contactInformation]), known ? contacts(known) : loadingState()],
})
