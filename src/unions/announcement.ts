// The page where a union manages one of its announcements. `src/items/` adds what the pages of all published items share.
import { html, nothing } from 'lit-html'
import './unions.css'
import { goBack } from '../core/back'
import { openExternalPage } from '../core/device/links'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import { card, icon, iconButton, pageHeader, row, uiText } from '../core/ui'
import { openPhotoViewer } from '../core/ui/photoGallery'
import { localizedPhotoLabel } from '../core/ui/texts/localizedPhotoLabel'
import { safeDecodeUri } from '../core/wire/codec'
import { type Announcement, announcementRequests, fetchOwnAnnouncementRequest } from '../core/wire/unions'
import { openPhotoCapture } from '../items/photoScreens'
import type { Publication } from '../items/publication'
import { publisherMenu, publisherTab } from '../items/publisherMenu'
import { textCard } from '../items/textCard'
import { unionHomeScreen } from './navigation'

const replaceLabel = { fr: 'Remplacer', ar: 'استبدال', en: 'Replace' }

const emptySlotButton = (slotNumber: number, onTap: () => void) => html`
  <button type="button" class="slot" id="div_foto_${slotNumber}" aria-label="${localizedPhotoLabel('choosePhoto')}, ${slotNumber}" @click=${onTap}>
    ${icon('plus', 28)}
  </button>`

const filledSlot = (slotNumber: number, address: string, onReplace?: () => void) => {
  const name = `${localizedPhotoLabel('photo')} ${slotNumber}`
  return html`
    <div class="slot filled">
      <button type="button" class="enlarges" aria-label="${uiText('enlarge')}, ${slotNumber}" @click=${() => openPhotoViewer(address, name)}>
        <img id="div_foto_${slotNumber}" src=${address} alt=${name}>
      </button>
      ${onReplace ? iconButton('pencil', `${localized(replaceLabel)}, ${name}`, onReplace) : nothing}
    </div>`
}

/** Empty slots have the address ''. */
const photoSlots = (id: string, addresses: string[], mayChange: boolean) =>
  addresses.map((address, index) => {
    const slot = index + 1
    const selectPhoto = () => openPhotoCapture(announcementPublication, 'library', { id, slot, replacedPhoto: address })
    if (address === '') return mayChange ? emptySlotButton(slot, selectPhoto) : nothing
    return filledSlot(slot, address, mayChange ? selectPhoto : undefined)
  })

const fileNameOf = (address: string) => safeDecodeUri(address.split(/[?#]/)[0]?.split('/').at(-1) ?? '')

const documentRow = (address: string) =>
  row({
    leading: 'file',
    tone: 'red',
    title: fileNameOf(address),
    trailing: icon('link', 20),
    onTap: () => openExternalPage(address),
  })

const pageContent = (announcement: Announcement, mayChange: boolean) => {
  const { id, title, date, description, style, author, views, photos } = announcement
  const documents = announcement.documents.filter(Boolean)
  const hasAttachments = documents.length > 0 || photos.some(Boolean)
  return html`
    ${pageHeader(title, { id: 'txt_name', subtitle: html`<bdi>N° ${id} / ${date}</bdi>`, back: goBack })}
    <div class="announcement_text">${textCard(description, style)}</div>
    ${card([
      row({ leading: 'user', title: author, text: Lang_txt[txt.author] }),
      row({ leading: 'eye', tone: 'violet', title: views, text: Lang_txt[txt.views] }),
    ])}
    ${mayChange || hasAttachments ? html`<h2 id="txt_12">${Lang_txt[txt.attachments]}</h2>` : nothing}
    <div id="DIV_FOTO" class="slots">${photoSlots(id, photos, mayChange)}</div>
    ${documents.length ? card(documents.map(documentRow), { id: 'DIV_PDF' }) : nothing}`
}

export const announcementPublication: Publication = {
  kind: {
    code: 'ANONNCE',
    uploadScript: 'up_Mirvale_SYNDICATS',
    requests: announcementRequests,
    loadOwnItem: async id => (await sendRequest(fetchOwnAnnouncementRequest, () => ({ id }))).announcement,
    ownPageContent: pageContent,
  },
  place: {
    homeScreen: unionHomeScreen,
    screenPrefix: 'HomeAplication_SyndicatsDL_p2-Anonnce_',
    menu: () => publisherMenu(publisherTab.announcements),
  },
}
