// The page where a union manages one of its announcements.
import { html, nothing } from 'lit-html'
import './unions.css'
import { goBack } from '../core/back'
import { openExternalPage } from '../core/device/links'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { publisherMenu, publisherTab } from '../core/menus'
import { sendRequest } from '../core/request/sendRequest'
import { button, card, icon, iconButton, pageHeader, row, uiText } from '../core/ui'
import { localizedPhotoLabel } from '../core/ui/localizedPhotoLabel'
import { openPhotoViewer } from '../core/ui/photoViewer'
import { safeDecodeUri } from '../core/wire/codec'
import { type Announcement, announcementRequests, fetchOwnAnnouncementRequest } from '../core/wire/unions'
import { openPhotoCapture } from '../items/navigation'
import type { ItemDefinition, OwnItem, Publication } from '../items/publication'
import { textCard } from '../items/textCard'
import { unionHomeScreen } from './navigation'

const replaceLabel = { fr: 'Remplacer', ar: 'استبدال', en: 'Replace' }

interface OwnAnnouncement extends Announcement, OwnItem {}

// ---- Photos ----

/** Returns an empty slot: a button for adding a photo. */
const emptySlotButton = (slotNumber: number, onTap: () => void) => html`
  <button type="button" class="slot" id="div_foto_${slotNumber}" aria-label="${localizedPhotoLabel('choosePhoto')}, ${slotNumber}" @click=${onTap}>
    ${icon('plus', 28)}
  </button>`

/** Displays a photo. A tap enlarges it. If `onReplace` is given, there is also a button to replace the photo. */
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

interface PhotoSlotsOptions {
  announcement: OwnAnnouncement
  /** The addresses of the photos, by slot. Empty slots contain '', and are kept so that users can fill them. */
  photos: string[]
  mayChange: boolean
}

/** Displays the announcement's photos. With `mayChange`, users can replace them, and add photos in empty slots. */
const photoSlots = ({ announcement, photos, mayChange }: PhotoSlotsOptions) =>
  photos.map((address, index) => {
    const slotNumber = index + 1
    const selectPhoto = () =>
      openPhotoCapture(announcementPublication, 'library', {
        itemId: announcement.id,
        slotNumber,
        currentPhoto: address,
      })
    const isEmpty = address === ''
    if (isEmpty) return mayChange ? emptySlotButton(slotNumber, selectPhoto) : nothing
    return filledSlot(slotNumber, address, mayChange ? selectPhoto : undefined)
  })

// ---- The page ----

/** Returns the decoded name of the file at this address, without the path and the query. */
const fileNameOf = (address: string) => safeDecodeUri(address.split(/[?#]/)[0]?.split('/').at(-1) ?? '')

/** Returns a row with the name of an attached document. A tap opens the document outside of the app. */
const documentRow = (address: string) =>
  row({
    leading: 'file',
    tone: 'red',
    title: fileNameOf(address),
    trailing: icon('link', 20),
    onTap: () => openExternalPage(address),
  })

const pageTitle = ({ id, title, date }: OwnAnnouncement) =>
  pageHeader(title, { id: 'txt_name', subtitle: html`<bdi>N° ${id} / ${date}</bdi>`, back: goBack })

/** Removes the empty slots, which contain '', from a list of photos or documents. */
const withoutEmptySlots = (addresses: string[]) => addresses.filter(Boolean)

/** Displays the text of the announcement, its author and number of views, its photos and its documents. */
const pageContent = (announcement: OwnAnnouncement, mayChange: boolean) => {
  const { description, style, author, views } = announcement
  // The first photo has a field of its own. Empty slots are kept, so that the user can add photos there.
  const photos = [announcement.photo, ...announcement.photos]
  const documents = withoutEmptySlots(announcement.documents)
  // The heading above the attachments is only displayed if there are any, or if the user can add some.
  const hasAttachments = documents.length > 0 || withoutEmptySlots(photos).length > 0
  return html`
    <div class="announcement_text">${textCard(description, style)}</div>
    ${card([
      row({ leading: 'user', title: author, text: Lang_txt[txt.author] }),
      row({ leading: 'eye', tone: 'violet', title: views, text: Lang_txt[txt.views] }),
    ])}
    ${mayChange || hasAttachments ? html`<h2 id="txt_12">${Lang_txt[txt.attachments]}</h2>` : nothing}
    <div id="DIV_FOTO" class="slots">${photoSlots({ announcement, photos, mayChange })}</div>
    ${documents.length ? card(documents.map(documentRow), { id: 'DIV_PDF' }) : nothing}`
}

/** Returns a disabled button, which tells the user that the text of an announcement can't be changed in the app. */
const disabledEditButton = () =>
  button(html`${Lang_txt[txt.editText]}<br><small>${uiText('unavailable')}</small>`, () => {}, {
    kind: 'secondary',
    icon: 'pencil',
    disabled: true,
  })

// ---- The publication ----

const announcementKind: ItemDefinition = {
  code: 'ANONNCE',
  uploadScript: 'up_Mirvale_SYNDICATS',
  verbs: announcementRequests,
  ownItems: {
    loadItem: async (id): Promise<OwnAnnouncement | undefined> => {
      const { announcement } = await sendRequest(fetchOwnAnnouncementRequest, () => ({ id }))
      if (!announcement) return undefined
      // All published items use the same screens, which expect the first photo in a field of its own.
      const [firstPhoto = '', ...otherPhotos] = announcement.photos
      return { ...announcement, photo: firstPhoto, photos: otherPhotos }
    },
    pageTitle,
    pageContent,
    editButtonsReplacement: disabledEditButton,
  },
}

export const announcementPublication: Publication = {
  kind: announcementKind,
  place: {
    homeScreen: unionHomeScreen,
    screenPrefix: 'HomeAplication_SyndicatsDL_p2-Anonnce_',
    ownListScreen: 'HomeAplication_SyndicatsDL_p2-Anonnce',
    menu: () => publisherMenu(publisherTab.announcements),
  },
  opensFromNotifications: false,
}
