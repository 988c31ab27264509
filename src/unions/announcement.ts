// The page where a union manages one of its announcements.
import { html, nothing } from 'lit-html'
import './unions.css'
import { goBack } from '../core/back'
import { openExternalPage } from '../core/device/links'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { function_MENU2, publisherTab } from '../core/menus'
import { ask } from '../core/request/ask'
import { button, card, icon, iconButton, pageHeader, row, uiText } from '../core/ui'
import { photoLabel } from '../core/ui/photoLabel'
import { openPhotoViewer } from '../core/ui/photoViewer'
import { safeDecodeUri } from '../core/wire/codec'
import { uploadName } from '../core/wire/items'
import { type Announcement, announcementVerbs, SYNDICATS_Anonncelist_myarticle_afiche } from '../core/wire/unions'
import { openItemScreen } from '../items/navigation'
import type { Kind, OwnItem, Publication } from '../items/publication'
import { textCard } from '../items/textCard'
import { hubScreenName } from './navigation'

const replace = { fr: 'Remplacer', ar: 'استبدال', en: 'Replace' }

interface OwnAnnouncement extends Announcement, OwnItem {}

/** Opens the phone's photo library. The hand-over leads back to the announcement afterwards. */
const takePhoto = ({ id }: Announcement, slot: number, replaced: string) =>
  openItemScreen(announcementPublication, 'addFotoUPP', {
    id,
    slot: { number: slot, currentPhoto: uploadName(replaced) },
    target: 'window',
  })

const photoSlot = (of: Announcement, mayChange: boolean) => (address: string, at: number) => {
  const name = `${photoLabel('photo')} ${at + 1}`
  if (!address && !mayChange) return nothing
  if (!address) {
    return html`
      <button type="button" class="slot" id="div_foto_${at + 1}" aria-label="${photoLabel('choosePhoto')}, ${at + 1}" @click=${() => takePhoto(of, at + 1, '')}>
        ${icon('plus', 28)}
      </button>`
  }
  return html`
    <div class="slot filled">
      <button type="button" class="enlarges" aria-label="${uiText('enlarge')}, ${at + 1}" @click=${() => openPhotoViewer(address, name)}>
        <img id="div_foto_${at + 1}" src=${address} alt=${name}>
      </button>
      ${mayChange ? iconButton('pencil', `${localized(replace)}, ${name}`, () => takePhoto(of, at + 1, address)) : nothing}
    </div>`
}

const titleOf = (address: string) => safeDecodeUri(address.split(/[?#]/)[0]?.split('/').at(-1) ?? '')

const documentRow = (address: string) =>
  row({
    leading: 'file',
    tone: 'red',
    title: titleOf(address),
    trailing: icon('link', 20),
    onTap: () => openExternalPage(address),
  })

const head = ({ id, title, date }: OwnAnnouncement) =>
  pageHeader(title, { id: 'txt_name', subtitle: html`<bdi>N° ${id} / ${date}</bdi>`, back: goBack })

const body = (of: OwnAnnouncement, mayChange: boolean) => {
  const { description, style, author, views } = of
  const photos = [of.photo, ...of.photos]
  const documents = of.documents.filter(Boolean)
  return html`
    <div class="announcement_text">${textCard(description, style)}</div>
    ${card([
      row({ leading: 'user', title: author, text: Lang_txt[txt.author] }),
      row({ leading: 'eye', tone: 'violet', title: views, text: Lang_txt[txt.views] }),
    ])}
    ${mayChange || documents.length || photos.some(Boolean) ? html`<h2 id="txt_12">${Lang_txt[txt.attachments]}</h2>` : nothing}
    <div id="DIV_FOTO" class="slots">${photos.map(photoSlot(of, mayChange))}</div>
    ${documents.length ? card(documents.map(documentRow), { id: 'DIV_PDF' }) : nothing}`
}

const kind: Kind = {
  code: 'ANONNCE',
  uploadScript: 'up_Mirvale_SYNDICATS',
  verbs: announcementVerbs,
  ownItems: {
    loadItem: async (id): Promise<OwnAnnouncement | undefined> => {
      const { announcement: of } = await ask(SYNDICATS_Anonncelist_myarticle_afiche, () => ({ id }))
      return of && { ...of, photo: of.photos[0] ?? '', photos: of.photos.slice(1) }
    },
    pageTitle: head,
    pageContent: body,
    editButtonsReplacement: () =>
      button(html`${Lang_txt[txt.editText]}<br><small>${uiText('unavailable')}</small>`, () => {}, {
        kind: 'secondary',
        icon: 'pencil',
        disabled: true,
      }),
  },
}

export const announcementPublication: Publication = {
  kind,
  place: {
    homeScreen: hubScreenName,
    screenPrefix: 'HomeAplication_SyndicatsDL_p2-Anonnce_',
    ownListScreen: 'HomeAplication_SyndicatsDL_p2-Anonnce',
    menu: () => function_MENU2(publisherTab.announcements),
  },
  opensFromNotifications: false,
}
