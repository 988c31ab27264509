// A laboratory's photos: its own page, where it adds and deletes them, and the one that practices look at.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import './laboratory.css'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { pagedList } from '../core/lists/pagedList'
import { function_MENU, menuTab } from '../core/menus'
import { openScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { defineScreen } from '../core/screen'
import { announce, card, emptyState, iconButton, pageHeader, uiText } from '../core/ui'
import { photoLabel } from '../core/ui/photoLabel'
import {
  IDLABO_list_gallery,
  IDLABO_list_LABO_gallery_dell,
  IDLABO_list_LABO_gallery_list,
  type Photo,
  photo,
} from '../core/wire/laboratories'
import { laboratoryHead, maySeeDetails, viewedLaboratory } from './aboutLaboratory'
import { mayEdit, sectionHead } from './sections'

type Paging = { offset: string; anchor: string }

const photosOf = (request: (paging: Paging) => Promise<{ photos: Photo[] }>) =>
  pagedList({
    rowCodec: photo,
    request: async (offset, anchor) => ({ rows: (await request({ offset, anchor })).photos }),
    anchor: ({ time }) => time,
  })

const picture = ({ address }: Photo, index: number, action: unknown = nothing) =>
  card(html`<img src=${address} alt="${photoLabel('photo')} ${index + 1}" loading="lazy">${action}`, {
    class: 'gallery_photo',
  })

const empty = () => emptyState(Lang_txt[txt.galleryIsEmpty])

// ---- For practices ----

const photos = photosOf(paging => ask(IDLABO_list_gallery, () => ({ laboratory: viewedLaboratory().id, ...paging })))

export const viewerScreen = defineScreen({
  window: 'framed',
  menu: () => function_MENU(menuTab.laboratories),
  load: () => maySeeDetails() && photos.load(),
  view: () => [
    laboratoryHead(Lang_txt[txt.gallery]),
    maySeeDetails() ? photos.view((photo, at) => picture(photo, at), empty()) : nothing,
  ],
})

// ---- The laboratory's own ----

const ownPhotos = photosOf(paging => ask(IDLABO_list_LABO_gallery_list, () => paging))

let deleting = false
const remove = async (photo: Photo, control: HTMLElement) => {
  if (deleting) return
  deleting = true
  control.ariaBusy = 'true'
  await ask(IDLABO_list_LABO_gallery_dell, () => ({ id: photo.id }), {
    screenToCheck: 'HomeAplication_laboratoire_dentaire_p1-GalleryEdit',
  })
  deleting = false
  // The next photo takes over its place, and its button.
  control.ariaBusy = null
  ownPhotos.remove(photo)
  announce(uiText('done'))
}

/** The next photo has a button of its own, not the one that deleted this. */
const ownPhoto = (photo: Photo, index: number) => {
  const trash = iconButton('trash', `${Lang_txt_G[txtG.remove]} ${index + 1}`, ({ currentTarget }) =>
    remove(photo, currentTarget as HTMLElement),
  )
  return html`${keyed(photo.id, picture(photo, index, trash))}`
}

/** The camera and the library each have a screen of their own. */
const adding = [
  { icon: 'camera', label: 'takePhoto', opens: 'HomeAplication_laboratoire_dentaire_p1-GalleryAdd' },
  { icon: 'images', label: 'choosePhoto', opens: 'HomeAplication_laboratoire_dentaire_p1-GalleryAddd' },
] as const

export const editorScreen = defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => function_MENU(menuTab.laboratories),
  load: () => mayEdit('gallery') && ownPhotos.load(),
  view: () => [
    sectionHead('gallery'),
    pageHeader(Lang_txt[txt.gallery], {
      back: goBack,
      actions: isGuest()
        ? undefined
        : adding.map(({ icon, label, opens }) =>
            iconButton(icon, photoLabel(label), () => openScreen(opens, { target: 'window', delayMs: 400 })),
          ),
    }),
    mayEdit('gallery') ? ownPhotos.view(ownPhoto, empty()) : nothing,
  ],
})
