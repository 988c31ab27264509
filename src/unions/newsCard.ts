// The card of a news item. The union that wrote it also sees whether it is published yet.
import { html, nothing, type TemplateResult } from 'lit-html'
import './unions.css'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { avatar, icon, markNumbersAsLtr } from '../core/ui'
import { itemState } from '../core/wire/items'
import type { NewsRow } from '../core/wire/unions'
import { textCard } from '../items/textCard'

const attachmentLabels = {
  fr: { photo: 'Photos', document: 'Documents', film: 'Vidéos' },
  ar: { photo: 'صور', document: 'وثائق', film: 'فيديو' },
  en: { photo: 'Photos', document: 'Documents', film: 'Videos' },
}

const attachmentIcons = { photo: 'image', document: 'file', film: 'play' } as const
const attachmentKinds = ['photo', 'document', 'film'] as const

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
  attachmentKinds.map(kind => {
    if (!news[kind]) return nothing
    const label = localized(attachmentLabels)[kind]
    return html`<span class="news_mark" role="img" aria-label=${label}>${icon(attachmentIcons[kind], 20)}</span>`
  })

export const newsCard = (news: NewsRow): TemplateResult => html`
  <article id="afiche_${news.id}" class="news">
    ${header(news)} ${textCard(news.description, news.style)}
    <div class="news_foot">
      <div class="news_title"><small>${news.date}</small><strong>${markNumbersAsLtr(news.title)}</strong></div>
      ${attachmentMarks(news)}
    </div>
  </article>`
