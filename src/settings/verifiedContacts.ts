// The phone number and the e-mail address with which the user has signed up. They can't be changed here. Each is only displayed if
// the app asks for it in the user's country.
import { html, nothing } from 'lit-html'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { persistent } from '../core/storage/stores'
import { badge, field, icon, loadingMessage } from '../core/ui'
import type { Decoded } from '../core/wire/codec'
import { verificationSettingsCodec } from '../core/wire/install'
import { fetchUserContactInfoRequest } from '../core/wire/settings'
import { defineSettingsScreen, fetchSettingsOrOpenMenu, requireAdminOrStaff, settingsHeader } from './settingsScreen'

const verifiedText = { fr: 'Vérifié', ar: 'تم التحقق', en: 'Verified' }

type ContactInfo = NonNullable<Decoded<typeof fetchUserContactInfoRequest.responseFields.record>>
let contactInfo: ContactInfo | undefined

const contactField = (name: 'phone' | 'mail', label: string, value: string, isVerified: boolean) => {
  const verifiedBadge = badge(html`${icon('check', 14)}&nbsp;<bdi>${localized(verifiedText)}</bdi>`, 'green')
  return field({
    id: name,
    icon: name,
    label: html`${label} ${isVerified ? verifiedBadge : nothing}`,
    value,
    readonly: true,
  })
}

const contactFields = ({ mail, mailProved, phone, phoneProved }: ContactInfo) => {
  const { requestsPhone, verifiesPhone, requestsMail, verifiesMail } = verificationSettingsCodec.read(
    persistent.verificationSettings,
  )
  return [
    requestsPhone ? contactField('phone', Lang_txt_G[txtG.phoneNumber], phone, verifiesPhone && phoneProved) : nothing,
    requestsMail ? contactField('mail', Lang_txt_G[txtG.emailAddress], mail, verifiesMail && mailProved) : nothing,
  ]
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
