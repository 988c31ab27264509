// A news item as readers see it. The union that wrote it also sees whether it is published yet.
import { html, nothing, type TemplateResult } from 'lit-html'
import './unions.css'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { avatar, type IconName, icon, showPressedThen, withLtrNumbers } from '../core/ui'
import type { NewsRow } from '../core/wire/unions'
import { textCard } from '../items/textCard'

const words = {
  fr: { photo: 'Photos', document: 'Documents', film: 'Vidéos' },
  ar: { photo: 'صور', document: 'وثائق', film: 'فيديو' },
  en: { photo: 'Photos', document: 'Documents', film: 'Videos' },
}

const marks: [part: keyof typeof words.fr, icon: IconName][] = [
  ['photo', 'image'],
  ['document', 'file'],
  ['film', 'play'],
]

/** The union's name, or the state of a news item that isn't published yet. */
const head = ({ state = 'y', avatar: picture, union }: NewsRow) => {
  if (state === 'y') return html`<span class="news_head">${avatar(union, picture)} <strong>${union}</strong></span>`
  const waits = state === 'n'
  return html`
    <span class="news_head tone_${waits ? 'orange' : 'red'}">
      ${icon(waits ? 'clock' : 'pencil', 24)} <strong>${Lang_txt_G[waits ? txtG.awaitingApproval : txtG.beingEdited]}</strong>
    </span>`
}

export const newsCard = (news: NewsRow, onTap?: () => void): TemplateResult => {
  const { id, title, date, description, style } = news
  const content = html`
      ${head(news)} ${textCard(description, style)}
      <span class="news_foot">
        <span class="news_words"><small>${date}</small><strong>${withLtrNumbers(title)}</strong></span>
        ${marks.map(([part, name]) =>
          news[part]
            ? html`<span class="news_mark" role="img" aria-label=${localized(words)[part]}>${icon(name, 20)}</span>`
            : nothing,
        )}
      </span>`
  return onTap
    ? html`<button type="button" id="afiche_${id}" class="news item_tap" @click=${showPressedThen(onTap)}>${content}</button>`
    : html`<article id="afiche_${id}" class="news">${content}</article>`
}
