// Fetches an advertisement, and shows it as a notification, as a page, or as a popup over the whole app. After a countdown,
// the user can close the popup or open the page that it advertises. If there is no page, the popup closes by itself.
import { html, nothing, render, type TemplateResult } from 'lit-html'
import { openExternalPage } from '../core/device/links'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { persistent, session } from '../core/storage/stores'
import { openDialog } from '../core/ui/dialog'
import { moveFocusTo } from '../core/ui/focus'
import { uiText } from '../core/ui/texts/uiTexts'
import { markNumbersAsLtr } from '../core/ui/textToHtml'
import type { Decoded } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import {
  type Audience,
  advertisementGoneCode,
  audiences,
  countAdvertisementTapRequest,
  fetchNewAdvertisementRequest,
  fullPageAdvertisement,
  popupAdvertisement,
  popupRecord,
} from '../core/wire/shell'
import { openAnnouncedScreen, showNotifications } from './notifications'

// ---- Fetching ----

const storedKeys = {
  [audiences.everybody]: { latestKey: 'generalAdvertisementKey', seenIds: 'seenGeneralAdvertisements' },
  [audiences.city]: { latestKey: 'cityAdvertisementKey', seenIds: 'seenCityAdvertisements' },
} as const

export const fetchAdvertisement = async (audience: Audience): Promise<void> => {
  const { latestKey, seenIds } = storedKeys[audience]
  // After more than ten, forget all of them, so that the list doesn't grow for ever. The app may then show an old one again.
  if (persistent[seenIds].length > 10) persistent[seenIds] = []
  const seen = persistent[seenIds]
  const { key, kind, id, data } = await sendRequest(fetchNewAdvertisementRequest, () => ({ audience, seen }))
  // Two messages from the real-time server can fetch the same advertisement.
  if (key === session[latestKey]) return
  session[latestKey] = key
  if (id) persistent[seenIds] = [...seen, id]
  if (!data) return
  if (kind === 'notification') void showNotifications(data)
  // The popup needs the audience so that the servers can count a tap on it.
  if (kind === 'popup') showAdvertisement({ ...popupAdvertisement.read(data), audience })
  if (kind === 'gotopagepub') {
    const { page } = fullPageAdvertisement.read(data)
    openScreen('HomeAplication_pagepub', { target: 'content', params: `PAGEPUB<@@>${page}`, delayMs: 500 })
  }
}

// ---- The popup ----

type Advertisement = Decoded<typeof popupRecord>

/** Does nothing while an earlier advertisement with a countdown is open. */
export const showAdvertisement = (ad: Advertisement): void => {
  if (persistent.isAdvertisementOpen || !Object.hasOwn(contentViews, ad.type)) return

  let secondsLeft = ad.option.seconds
  if (secondsLeft > 0) storeOpenAdvertisement(ad)
  const popup = document.createElement('dialog')
  popup.id = `${ad.type}pub_parent_txte`
  popup.className = `popup popup_ad popup_${ad.type}`
  popup.setAttribute('aria-labelledby', `${ad.type}pub_titel`)
  popup.setAttribute('aria-describedby', `${ad.type}pub_txt_1`)
  // The back key, too, only closes the popup after the countdown.
  popup.oncancel = event => {
    if (secondsLeft > 0) event.preventDefault()
  }
  popup.onclose = () => storeOpenAdvertisement()
  render(popupView(ad, secondsLeft), popup)
  openDialog(popup)
  // A video would take the focus, and with it the back key.
  moveFocusTo(popup)

  // Without a countdown, the popup stays open for a second before it may close by itself.
  const timer = setInterval(() => {
    secondsLeft--
    render(popupView(ad, secondsLeft), popup)
    if (secondsLeft > 0) return
    clearInterval(timer)
    if (!ad.action) popup.close()
  }, 1000)
}

const popupView = (ad: Advertisement, secondsLeft: number) => html`
  <div class="popup_ad_controls" aria-live="polite">${secondsLeft > 0 ? nothing : buttons(ad)}</div>
  ${secondsLeft > 0 ? html`<div id="${ad.type}pub_timeafichecolse" class="popup_countdown">${secondsLeft}</div>` : nothing}
  <div class="popup_card">
    <h2 id="${ad.type}pub_titel" class="popup_title">${markNumbersAsLtr(ad.title)}</h2>
    ${contentViews[ad.type]?.(ad.option)}
  </div>`

/** The keys are the types that the servers know. */
const contentViews: Record<string, (option: Advertisement['option']) => TemplateResult> = {
  txte: ({ content }) => html`<p id="txtepub_txt_1" class="popup_body">${markNumbersAsLtr(content)}</p>`,
  img: ({ content }) => html`<img id="imgpub_txt_1" src=${content} width="352" alt="">`,
  youtube: ({ content, isFullScreen }) => videoPlayer(isFullScreen, content),
}

const videoPlayer = (isFullScreen: boolean, videoId: string) => html`
  <iframe src="https://www.youtube.com/embed/${encodeURIComponent(videoId)}?autoplay=1" allow="autoplay; fullscreen"
    class=${isFullScreen ? 'full_screen' : nothing}></iframe>`

const buttons = (ad: Advertisement) => html`
  <div id="${ad.type}pub_timeafichecolse_closeORaction" class="popup_ad_actions">
    <button type="button" id="${ad.type}btn_action_pub" class="button primary" @click=${(event: Event) => openAdvertisedPage(event, ad)}>${Lang_txt_G[txtG.goToAd]}</button>
    <button type="button" id="${ad.type}btn_close_pub" class="popup_close" @click=${closeAdvertisement}>
      <img src="img/webp/off-80x80.webp" width="29" height="29" alt=${uiText('close')}>
    </button>
  </div>`

// ---- A tap on a button ----

const closeAdvertisement = ({ target }: Event) => (target as Element).closest('dialog')?.close()

const openAdvertisedPage = async (event: Event, { action, id, audience }: Advertisement) => {
  closeAdvertisement(event)
  const [kind, page = ''] = action.split('<_-_>')
  if (kind !== 'url' && kind !== 'data') return
  const codes = [successCode, advertisementGoneCode]
  // Count the tap. If the servers don't respond, this never resolves, so nothing opens.
  const { code } = await sendRequest(countAdvertisementTapRequest, () => ({ id, audience }), { codes })
  if (code === advertisementGoneCode) return
  if (kind === 'url') openExternalPage(page)
  else openAnnouncedScreen(page)
}

// ---- Restarting the app ----

/** Stores the advertisement until it closes, because users could otherwise skip it by restarting the app. */
const storeOpenAdvertisement = (ad?: Advertisement) => {
  persistent.isAdvertisementOpen = ad !== undefined
  persistent.advertisement = ad ? popupRecord.write(ad) : ''
  // The app never reads this value, but the platform's documentation requires it.
  persistent.advertisementAction = ad?.action ?? ''
}

/** Shows the advertisement again that was open when the app was closed. */
export const reopenAdvertisement = (): void => {
  persistent.isAdvertisementOpen = false
  showAdvertisement(popupRecord.read(persistent.advertisement))
}

// Exported under the names that the platform's documentation uses.
export {
  closeAdvertisement as fonction_btn_close_pub,
  fetchAdvertisement as GET_ADS,
  openAdvertisedPage as fonction_btn_action_pub,
  videoPlayer as Function_PUBPOPUPYouTube,
}
