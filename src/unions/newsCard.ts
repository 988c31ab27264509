// The card of a news item. The union that wrote it also sees whether it is published yet.
import { html, type TemplateResult } from 'lit-html'
import './unions.css'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { avatar, icon, markNumbersAsLtr } from '../core/ui'
import { itemState } from '../core/wire/items'
import type { NewsRow } from '../core/wire/unions'
import { textCard } from '../items/textCard'

const attachments = [
  { kind: 'photo', iconName: 'image', label: { fr: 'Photos', ar: 'صور', en: 'Photos' } },
  { kind: 'document', iconName: 'file', label: { fr: 'Documents', ar: 'وثائق', en: 'Documents' } },
  { kind: 'film', iconName: 'play', label: { fr: 'Vidéos', ar: 'فيديو', en: 'Videos' } },
] as const

const header = ({ state = itemState.published, avatar: picture, union }: NewsRow) => {
  if (state === itemState.published)
    return html`<span class="news_head">${avatar(picture)} <strong>${union}</strong></span>`
  const isUnderReview = state === itemState.inReview
  const label = Lang_txt_G[isUnderReview ? txtG.awaitingApproval : txtG.beingEdited]
  return html`
    <span class="news_head tone_${isUnderReview ? 'orange' : 'red'}">
      ${icon(isUnderReview ? 'clock' : 'pencil', 24)} <strong>${label}</strong>
    </span>`
}

const attachmentMarks = (news: NewsRow) =>
  attachments
    .filter(({ kind }) => news[kind])
    .map(
      ({ iconName, label }) =>
        html`<span class="news_mark" role="img" aria-label=${localized(label)}>${icon(iconName, 20)}</span>`,
    )

export const newsCard = (news: NewsRow): TemplateResult => html`
  <article id="afiche_${news.id}" class="news">
    ${header(news)} ${textCard(news.description, news.style)}
    <div class="news_foot">
      <div class="news_title"><small>${news.date}</small><strong>${markNumbersAsLtr(news.title)}</strong></div>
      ${attachmentMarks(news)}
    </div>
  </article>`
