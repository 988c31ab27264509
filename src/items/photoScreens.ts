// The screens for the photos of a draft: the second step of a new item, the editor, and the camera. Each photo is saved as soon
// as the user adds it.
import { html, nothing } from 'lit-html'
import './items.css'
import { goBack } from '../core/back'
import type { PhotoSource } from '../core/device/camera'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen, pressEffectMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import { joinScreenParams, readScreenParams } from '../core/screenParams'
import {
  button,
  card,
  icon,
  lineBreaksToHtml,
  loadingMessage,
  notice,
  pageFooter,
  pageHeader,
  partOfTotalText,
} from '../core/ui'
import { localizedPhotoLabel } from '../core/ui/texts/localizedPhotoLabel'
import { maxPhotos, uploadedPictureName } from '../core/wire/items'
import {
  deselectItemAndGoBack,
  itemScreenName,
  requireItemsSectionAccess,
  requireSelectedItem,
  selectedItemId,
} from './navigation'
import type { CompletePublication, Publication } from './publication'
import { type PublisherTab, publisherTab } from './publisherMenu'
import { submitButton } from './submitButton'

/** `textScreens.ts` has the first step. Photos are optional. */
export const newItemPhotosScreen = (publication: CompletePublication): ScreenDefinition => {
  const { remarks, previewWithoutPhotos } = publication.kind
  return photoSlotsScreen(publication, {
    tab: publisherTab.new,
    title: () => Lang_txt[txt.createNew],
    subtitle: () => html`<span role="img" aria-label=${partOfTotalText(2, 2)}>2/2</span>`,
    preview: previewWithoutPhotos,
    footer: () => [
      notice(lineBreaksToHtml((remarks?.() ?? Lang_txt[txt.publicationRules]).trim()), 'teal', {
        title: Lang_txt[txt.remarks],
      }),
      pageFooter(submitButton(publication, selectedItemId(), Lang_txt_G[txtG.save])),
    ],
  })
}

export const photosEditorScreen = (publication: CompletePublication): ScreenDefinition =>
  photoSlotsScreen(publication, {
    tab: publisherTab.own,
    title: () => Lang_txt[txt.editPhotos],
    subtitle: () => `N° ${selectedItemId()}`,
    leavesWithoutPhotos: true,
  })

// ---- The photo slots ----

interface PhotoSlotsOptions {
  tab: PublisherTab
  title: () => string
  subtitle: () => unknown
  /** Shown in place of the photo slots, unless it returns undefined. */
  preview?: () => unknown
  /** For an existing item, a response without a list of photos means that the item was deleted. */
  leavesWithoutPhotos?: boolean
  /** Shown below the photo slots. */
  footer?: () => unknown
}

const photoSlotsScreen = (publication: CompletePublication, options: PhotoSlotsOptions): ScreenDefinition => {
  const { kind, place } = publication
  const id = selectedItemId()
  const slotCount = place.photoLimit?.() ?? maxPhotos
  /** By slot. While they are loading, the user can't add photos, because nobody knows which slots are free. */
  let photos: string[] | undefined
  let selectedSlot: number | undefined

  /** Slots are numbered from 1. Returns '' for an empty slot. */
  const photoIn = (slot: number) => photos?.[slot - 1] ?? ''

  /** Shows the buttons for the camera and the photo library. */
  const selectSlot = (slot: number) => {
    selectedSlot = slot
    redrawScreen()
  }

  const fillSlot = (tappedSlot: number, source: PhotoSource) => {
    // The first photo always goes to slot 1, even if the user has tapped another slot.
    const slot = photoIn(1) ? tappedSlot : 1
    openPhotoCapture(publication, source, { id, slot, replacedPhoto: photoIn(slot) })
  }

  const slotButton = (slot: number) => {
    const isFirst = slot === 1
    const address = photoIn(slot)
    const name = `${Lang_txt[isFirst ? txt.defaultPhoto : txt.additionalPhotos]} ${slot}`
    const emptyIcon = isFirst ? icon('camera', 40) : icon('plus', 24)
    return html`
      <button type="button" class="slot" id="div_Foto_${slot}" ?data-filled=${address !== ''}
        aria-label="${name}, ${localizedPhotoLabel(address ? 'photo' : 'noPhoto')}" @click=${() => selectSlot(slot)}>
        ${address ? html`<img src=${address} alt="">` : emptyIcon}
      </button>`
  }

  const photoSourceButtons = (slot: number) =>
    card(
      [
        button(localizedPhotoLabel('takePhoto'), () => fillSlot(slot, 'camera'), { icon: 'camera' }),
        button(localizedPhotoLabel('choosePhoto'), () => fillSlot(slot, 'library'), { icon: 'images' }),
      ],
      { id: slot === 1 ? 'div_Foto_divor' : 'listfoto_selcte' },
    )

  const slots = () => {
    const furtherSlots = Array.from({ length: slotCount - 1 }, (_, index) => slotButton(index + 2))
    // The buttons for the selected slot replace either slot 1 or, for any other slot, all slots after slot 1.
    return html`
      <h2>${Lang_txt[txt.defaultPhoto]}</h2>
      ${selectedSlot === 1 ? photoSourceButtons(1) : slotButton(1)}
      ${slotCount > 1 ? html`<h2>${Lang_txt[txt.additionalPhotos]}</h2>` : nothing}
      ${selectedSlot && selectedSlot > 1 ? photoSourceButtons(selectedSlot) : html`<div class="slots" id="listfoto">${furtherSlots}</div>`}`
  }

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(options.tab),
    guards: [requireSelectedItem(publication), requireItemsSectionAccess(publication)],
    load: async () => {
      const response = await sendRequest(kind.requests.listPhotos, () => ({ id }))
      if (!response.photos && options.leavesWithoutPhotos) return deselectItemAndGoBack()
      photos = response.photos ?? []
    },
    view: () => html`
      ${pageHeader(options.title(), { subtitle: options.subtitle(), back: goBack })}
      ${options.preview?.() ?? (photos ? slots() : loadingMessage())}
      ${options.footer?.()}`,
  })
}

// ---- Taking or selecting a photo ----

/** `replacedPhoto` is the address of the photo in this slot, or '' if the slot is empty. */
export const openPhotoCapture = (
  publication: Publication,
  source: PhotoSource,
  { id, slot, replacedPhoto }: { id: string; slot: number; replacedPhoto: string },
): void => {
  const screen = itemScreenName(publication, source === 'camera' ? 'addFotoUP' : 'addFotoUPP')
  const params = joinScreenParams(publication.kind.code, id, String(slot), uploadedPictureName(replacedPhoto))
  openScreen(screen, { target: 'window', delayMs: pressEffectMs, params })
}

/** Afterwards, the screen with the photo slots opens again. */
export const itemPhotoCaptureScreen = async ({ kind, place }: Publication, source: PhotoSource) => {
  // Loaded on demand, because the other screens don't need this code.
  const { photoCaptureScreen } = await import('../core/capture/photoCapture')
  const [id = '', slot = '', replacedFile = ''] = readScreenParams()
  return photoCaptureScreen({
    source,
    requiredParams: { kind: kind.code, fallbackScreen: place.homeScreen },
    uploadScript: `${kind.uploadScript}.php?n=${id}&fotoLast=${replacedFile}`,
    verb: kind.requests.addPhoto,
    getValues: photo => ({ ...photo, id, slot }),
  })
}
