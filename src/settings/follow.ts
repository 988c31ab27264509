// Where else the platform can be followed, as its servers tell for the person's country.
import { html, nothing } from 'lit-html'
import { currentCountry } from '../core/account'
import { openExternalPage } from '../core/device/links'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { ask } from '../core/request/ask'
import { persistent } from '../core/storage/stores'
import { badge, card, emptyState, type ImageUrl, icon, row } from '../core/ui'
import { type Decoded, textOrVide } from '../core/wire/codec'
import { follow } from '../core/wire/settings'
import { settingsHead, settingsScreen } from './settingsScreen'

const drawn = ['facebook', 'twitter', 'linkedin', 'instagram', 'youtube', 'whatsapp', 'snapchat', 'tiktok']

let pages: Decoded<typeof follow.responseFields.pages> = []

const pictureOf = (network: string, picture: string) => {
  const address = textOrVide.read(picture)
  if (address) return address as ImageUrl
  return drawn.includes(network) ? (`img/social/${network}.svg` as const) : undefined
}

const followers = { fr: 'Abonnés\u00a0: ', ar: 'المتابعون: ', en: 'Followers: ' }

const function_openFoloow = (link: string) => openExternalPage(link)

export default settingsScreen({
  isHiddenUntilLoaded: true,
  load: async () => {
    const values = () => ({ country: currentCountry().country, language: persistent.language })
    pages = (await ask(follow, values)).pages
  },
  view: () => html`
    ${settingsHead(Lang_txt_G[txtG.followUsTitle])}
    ${pages.length ? nothing : emptyState(Lang_txt_G[txtG.noInformation])}
    ${pages.map(({ network, picture, title, link, users }) =>
      card(
        row({
          leading: pictureOf(network, picture),
          title: network,
          text: title,
          trailing: badge(html`${icon('users', 14)}&nbsp;<span class="unseen">${localized(followers)}</span>${users}`),
          onTap: () => function_openFoloow(link),
        }),
      ),
    )}`,
})
