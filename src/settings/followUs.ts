// The platform's pages on social networks, for the user's country.
import { html, nothing } from 'lit-html'
import { currentCountry } from '../core/account/currentAccount'
import { openExternalPage } from '../core/device/links'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { badge, card, emptyState, type ImageUrl, icon, row } from '../core/ui'
import type { Decoded } from '../core/wire/codec'
import { listSocialMediaPagesRequest } from '../core/wire/settings'
import { defineSettingsScreen, settingsHeader } from './settingsScreen'

const networksWithIcon = ['facebook', 'twitter', 'linkedin', 'instagram', 'youtube', 'whatsapp', 'snapchat', 'tiktok']

const followersText = { fr: 'Abonnés\u00a0: ', ar: 'المتابعون: ', en: 'Followers: ' }

type Page = Decoded<typeof listSocialMediaPagesRequest.responseFields.pages>[number]
let pages: Page[] = []

const pagePicture = ({ network, picture }: Page) => {
  if (picture) return picture as ImageUrl
  return networksWithIcon.includes(network) ? (`img/social/${network}.svg` as const) : undefined
}

const pageCard = (page: Page) =>
  card(
    row({
      leading: pagePicture(page),
      title: page.network,
      text: page.title,
      trailing: badge(
        html`${icon('users', 14)}&nbsp;<span class="unseen">${localized(followersText)}</span>${page.users}`,
      ),
      onTap: () => openExternalPage(page.link),
    }),
  )

export default defineSettingsScreen({
  isHiddenUntilLoaded: true,
  load: async () => {
    const getValues = () => ({ country: currentCountry().country, language: persistent.language })
    const response = await sendRequest(listSocialMediaPagesRequest, getValues)
    pages = response.pages
  },
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.followUsTitle])}
    ${pages.length ? nothing : emptyState(Lang_txt_G[txtG.noInformation])}
    ${pages.map(pageCard)}`,
})

// Exported under the name that the platform's documentation uses.
export { openExternalPage as function_openFoloow }
