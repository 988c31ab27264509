// The announcements of a union: the list of its own ones, including unpublished ones, and the page where it manages one of them.
// `src/items/` adds what the pages of all published items share.
import { html, nothing } from 'lit-html'
import './unions.css'
import { goBack } from '../core/back'
import { openExternalPage } from '../core/device/links'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { pagedList } from '../core/lists/pagedList'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { openScreen, redirectDelayMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { requireScreenParams } from '../core/screenParams'
import { card, emptyState, icon, iconButton, pageHeader, row, uiText } from '../core/ui'
import { openPhotoViewer } from '../core/ui/photoGallery'
import { localizedPhotoLabel } from '../core/ui/texts/localizedPhotoLabel'
import {
  type Announcement,
  announcementRequests,
  fetchOwnAnnouncementRequest,
  listOwnAnnouncementsRequest,
  ownNewsRow,
} from '../core/wire/unions'
import { openPhotoCapture } from '../items/photoScreens'
import type { Publication } from '../items/publication'
import { publisherMenu, publisherTab } from '../items/publisherMenu'
import { textCard } from '../items/textCard'
import { newsCard } from './newsCard'

const homeScreen = 'HomeAplication_SyndicatsDL_p1'
const menu = () => publisherMenu(publisherTab.announcements)

// ---- The list ----

const announcements = pagedList({
  owner: 'HomeAplication_SyndicatsDL_p2-Anonnce',
  rowCodec: ownNewsRow,
  request: (offset, anchor) => sendRequest(listOwnAnnouncementsRequest, () => ({ offset, anchor })),
  anchor: ({ time }) => time,
})

export const announcementList = defineScreen({
  window: 'framed',
  menu,
  guards: [
    requireScreenParams(['ANONNCE'], () => openScreen(homeScreen, { target: 'content', delayMs: redirectDelayMs })),
  ],
  load: announcements.load,
  view: () => html`
    ${pageHeader(Lang_txt[txt.latestAds], { id: 'txt_top', back: goBack })}
    <div id="ANONNCE_list_div">
      ${announcements.view(newsCard, emptyState(Lang_txt[txt.noContentYet], 'img/svg/Advertisinguser.svg'))}
    </div>`,
  onFirstRender: enablePullToRefresh,
})

// ---- The page of an announcement ----

const replaceLabel = { fr: 'Remplacer', ar: 'استبدال', en: 'Replace' }

/** An empty slot has the address ''. */
const photoSlot = (id: string, address: string, slot: number, mayChange: boolean) => {
  const selectPhoto = () => openPhotoCapture(announcementPublication, 'library', { id, slot, replacedPhoto: address })
  if (address === '')
    return html`
      <button type="button" class="slot" id="div_foto_${slot}" ?hidden=${!mayChange} @click=${selectPhoto}
        aria-label="${localizedPhotoLabel('choosePhoto')}, ${slot}">${icon('plus', 28)}</button>`
  const name = `${localizedPhotoLabel('photo')} ${slot}`
  return html`
    <div class="slot filled">
      <button type="button" class="enlarges" aria-label="${uiText('enlarge')}, ${slot}" @click=${() => openPhotoViewer(address, name)}>
        <img id="div_foto_${slot}" src=${address} alt=${name}>
      </button>
      ${mayChange ? iconButton('pencil', `${localized(replaceLabel)}, ${name}`, selectPhoto) : nothing}
    </div>`
}

const documentRow = (address: string, index: number) =>
  address &&
  row({
    leading: 'file',
    tone: 'red',
    title: `PDF ${index + 1}`,
    trailing: icon('link', 20),
    onTap: () => openExternalPage(address),
  })

const announcementPage = (announcement: Announcement, mayChange: boolean) => {
  const { id, title, date, description, style, author, views, photos, documents } = announcement
  return html`
    ${pageHeader(title, { id: 'txt_name', subtitle: html`<bdi>N° ${id} / ${date}</bdi>`, back: goBack })}
    <div class="announcement_text">${textCard(description, style)}</div>
    ${card([
      row({ leading: 'user', title: author, text: Lang_txt[txt.author] }),
      row({ leading: 'eye', tone: 'violet', title: views, text: Lang_txt[txt.views] }),
    ])}
    <h2 id="txt_12">${Lang_txt[txt.attachments]}</h2>
    <div id="DIV_FOTO" class="slots">${photos.map((photo, index) => photoSlot(id, photo, index + 1, mayChange))}</div>
    ${documents.some(Boolean) ? card(documents.map(documentRow), { id: 'DIV_PDF' }) : nothing}`
}

export const announcementPublication: Publication = {
  kind: {
    code: 'ANONNCE',
    uploadScript: 'up_Mirvale_SYNDICATS',
    requests: announcementRequests,
    loadOwnItem: async id => (await sendRequest(fetchOwnAnnouncementRequest, () => ({ id }))).announcement,
    ownPageContent: announcementPage,
  },
  place: { homeScreen, screenPrefix: 'HomeAplication_SyndicatsDL_p2-Anonnce_', menu },
}
