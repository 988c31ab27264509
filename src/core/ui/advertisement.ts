// The popup that displays an advertisement: a text, a picture or a video.
import { html, render, type TemplateResult } from 'lit-html'
import { uiText } from './texts/uiTexts'
import { markNumbersAsLtr } from './textToHtml'

const contents = {
  txte: (text: string) => html`<p id="txtepub_txt_1" class="popup_body">${markNumbersAsLtr(text)}</p>`,
  img: (address: string) => html`<img id="imgpub_txt_1" src=${address} width="352" alt="">`,
  youtube: (videoId: string) => {
    const id = encodeURIComponent(videoId)
    return html`
      <a id="youtubepub_txt_2" href="https://www.youtube.com/embed/${id}" target="_blank" rel="noopener">
        <img id="youtubepub_txt_1" src="https://img.youtube.com/vi/${id}/0.jpg" width="352" alt="">
      </a>`
  },
} satisfies Record<string, (content: string) => TemplateResult>

export type AdvertisementKind = keyof typeof contents

export const isAdvertisementKind = (kind: string): kind is AdvertisementKind => Object.hasOwn(contents, kind)

interface AdvertisementOptions {
  kind: AdvertisementKind
  title: string
  /** The text, the address of the picture, or the id of the YouTube video. */
  content: string
  /** The label of the button that opens the advertised page. */
  actionLabel: string
  onAction: () => void
  onClose: () => void
}

/**
 * The user sees the buttons as soon as no seconds are left. All ids begin with the kind of advertisement. The platform's
 * documentation defines them, and also the hidden "y" (yes): this kind of popup exists. The app never reads it.
 */
const advertisementPopup = (
  { kind, title, content, actionLabel, onAction, onClose }: AdvertisementOptions,
  secondsLeft: number,
) => html`
  <dialog id="${kind}pub_parent_txte" class="popup popup_ad popup_${kind}" aria-labelledby="${kind}pub_titel"
    aria-describedby="${kind}pub_txt_1">
    <span id="${kind}pub_parent_txte_exist" hidden>y</span>
    <div class="popup_ad_controls" aria-live="polite">
      <div id="${kind}pub_timeafichecolse_closeORaction" class="popup_ad_actions" ?hidden=${secondsLeft > 0}>
        <button type="button" id="${kind}btn_action_pub" class="button primary" @click=${onAction}>${actionLabel}</button>
        <button type="button" id="${kind}btn_close_pub" class="popup_close" @click=${onClose}>
          <img src="img/webp/off-80x80.webp" width="29" height="29" alt=${uiText('close')}>
        </button>
      </div>
    </div>
    <div id="${kind}pub_timeafichecolse" class="popup_countdown" ?hidden=${secondsLeft === 0}>${secondsLeft}</div>
    <div class="popup_card">
      <h2 id="${kind}pub_titel" class="popup_title">${markNumbersAsLtr(title)}</h2>
      ${contents[kind](content)}
    </div>
  </dialog>`

/** Creates the popup without opening it. `showSecondsLeft` updates its countdown. */
export const createAdvertisement = (options: AdvertisementOptions, seconds = 0) => {
  const fragment = document.createDocumentFragment()
  const showSecondsLeft = (secondsLeft: number) => render(advertisementPopup(options, secondsLeft), fragment)
  showSecondsLeft(seconds)
  return { popup: fragment.firstElementChild as HTMLDialogElement, showSecondsLeft }
}
