// A laboratory's photos: a screen where practices see them, and those where the laboratory adds and deletes them.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import './laboratory.css'
import { currentAccountIdAndRole, isGuest } from '../core/account/currentAccount'
import { hasAnyRight } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import type { PhotoSource } from '../core/device/camera'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { pagedList } from '../core/lists/pagedList'
import { openScreen, pressEffectMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { buttonWithStatus, card, emptyState, iconButton, oneAtATime, pageHeader } from '../core/ui'
import { localizedPhotoLabel } from '../core/ui/texts/localizedPhotoLabel'
import { outcomes } from '../core/wire/codec'
import {
  addLaboratoryPhotoRequest,
  deleteLaboratoryPhotoRequest,
  listLaboratoryPhotosRequest,
  listOwnLaboratoryPhotosRequest,
  type Photo,
  photo,
} from '../core/wire/laboratories'
import { laboratoryRights } from '../core/wire/rights'
import { laboratoryTabs, parcelBoxTabs } from './navigation'
import { canSeeLaboratoryDetails, viewedLaboratoryHeader, viewedLaboratoryId } from './viewedLaboratory'

const photoList = (request: (offset: string, anchor: string) => Promise<{ rows: Photo[] }>) =>
  pagedList({
    rowCodec: photo,
    request,
    // Servers leave out photos that were added after the first one in the list, because they would shift its pages.
    anchor: ({ time }) => time,
  })

const photoCard = ({ address }: Photo, index: number, deleteButton: unknown = nothing) =>
  card(html`<img src=${address} alt="${localizedPhotoLabel('photo')} ${index + 1}" loading="lazy">${deleteButton}`, {
    class: 'gallery_photo',
  })

const emptyGallery = () => emptyState(Lang_txt[txt.galleryIsEmpty])

// ---- For practices ----

const viewedPhotos = photoList((offset, anchor) =>
  sendRequest(listLaboratoryPhotosRequest, () => ({ laboratory: viewedLaboratoryId, offset, anchor })),
)

export const viewerScreen = defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.laboratories),
  load: () => canSeeLaboratoryDetails() && viewedPhotos.load(),
  view: () => [
    viewedLaboratoryHeader('gallery'),
    canSeeLaboratoryDetails() ? viewedPhotos.view(photoCard, emptyGallery()) : nothing,
  ],
})

// ---- For the laboratory ----

const ownPhotos = photoList((offset, anchor) => sendRequest(listOwnLaboratoryPhotosRequest, () => ({ offset, anchor })))

const ownPhotoCard = (photo: Photo, index: number) => {
  const deletePhoto = async () => {
    await sendRequest(deleteLaboratoryPhotoRequest, () => ({ id: photo.id }))
    return outcomes.done
  }
  const deleteButton = buttonWithStatus(
    html`<span class="unseen">${Lang_txt_G[txtG.remove]} ${index + 1}</span>`,
    oneAtATime(deletePhoto),
    { kind: 'secondary', icon: 'trash', afterOutcome: { [outcomes.done]: () => ownPhotos.remove(photo) } },
  )
  // The next photo takes the place of a deleted one. Without `keyed`, lit-html would reuse the button that was just tapped.
  return html`${keyed(photo.id, photoCard(photo, index, deleteButton))}`
}

const addButtons = () => [
  iconButton('camera', localizedPhotoLabel('takePhoto'), () =>
    openScreen('HomeAplication_laboratoire_dentaire_p1-GalleryAdd', { target: 'window', delayMs: pressEffectMs }),
  ),
  iconButton('images', localizedPhotoLabel('choosePhoto'), () =>
    openScreen('HomeAplication_laboratoire_dentaire_p1-GalleryAddd', { target: 'window', delayMs: pressEffectMs }),
  ),
]

const canEditGallery = () => hasAnyRight(laboratoryRights.editGallery)

export const editorScreen = defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  load: () => canEditGallery() && ownPhotos.load(),
  view: () => [
    parcelBoxTabs(),
    laboratoryTabs('gallery'),
    pageHeader(Lang_txt[txt.gallery], { back: goBack, actions: isGuest() ? undefined : addButtons() }),
    canEditGallery() ? ownPhotos.view(ownPhotoCard, emptyGallery()) : nothing,
  ],
})

/** The screen behind both buttons for adding a photo. */
export const newPhotoScreen = async (source: PhotoSource) => {
  // Loaded on demand, because the other screens don't need this code.
  const { photoCaptureScreen } = await import('../core/capture/photoCapture')
  const { account } = currentAccountIdAndRole()
  return photoCaptureScreen({
    source,
    uploadScript: `up_Mirvale.php?n=${account}`,
    verb: addLaboratoryPhotoRequest,
    getValues: uploadedPhoto => ({ account, ...uploadedPhoto }),
  })
}
