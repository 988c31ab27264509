// The user's phone number and e-mail address. Each is only displayed if the app asks for it in the user's country.
import { html, nothing } from 'lit-html'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { persistent } from '../core/storage/stores'
import { badge, field, type IconName, icon, loadingMessage } from '../core/ui'
import type { Decoded } from '../core/wire/codec'
import { verificationSettingsCodec } from '../core/wire/install'
import { fetchUserContactInfoRequest } from '../core/wire/settings'
import { fetchSettingsOrOpenMenu } from './loadAndSaveSettings'
import { defineSettingsScreen, requireAdminOrStaff, settingsHeader } from './settingsScreen'

const verifiedText = { fr: 'Vérifié', ar: 'تم التحقق', en: 'Verified' }

type ContactInfo = NonNullable<Decoded<typeof fetchUserContactInfoRequest.responseFields.record>>
let contactInfo: ContactInfo | undefined

interface ContactField {
  id: string
  icon: IconName
  label: string
  value: string
  isVerified: boolean
}

const contactField = ({ label, isVerified, ...options }: ContactField) => {
  const verifiedBadge = isVerified
    ? badge(html`${icon('check', 14)}&nbsp;<bdi>${localized(verifiedText)}</bdi>`, 'green')
    : nothing
  return field({
    ...options,
    label: html`${label} ${verifiedBadge}`,
    placeholder: Lang_txt_G[txtG.noInformation],
    readonly: true,
  })
}

const contactFields = ({ mail, mailProved, phone, phoneProved }: ContactInfo) => {
  const verification = verificationSettingsCodec.read(persistent.verificationSettings)
  const phoneField = contactField({
    id: 'phone',
    icon: 'phone',
    label: Lang_txt_G[txtG.phoneNumber],
    value: phone,
    isVerified: verification.verifiesPhone && phoneProved,
  })
  const mailField = contactField({
    id: 'mail',
    icon: 'mail',
    label: Lang_txt_G[txtG.emailAddress],
    value: mail,
    isVerified: verification.verifiesMail && mailProved,
  })
  return [verification.requestsPhone ? phoneField : nothing, verification.requestsMail ? mailField : nothing]
}

export default defineSettingsScreen({
  guards: [requireAdminOrStaff],
  load: async () => {
    contactInfo = await fetchSettingsOrOpenMenu(fetchUserContactInfoRequest)
  },
  view: () => [
    settingsHeader(Lang_txt_G[txtG.contactInformation]),
    contactInfo ? contactFields(contactInfo) : loadingMessage(),
  ],
})
