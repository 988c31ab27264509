// The screen with the photos of a draft, where the user can add and replace them.
import { html, nothing } from 'lit-html'
import './items.css'
import { goBack } from '../core/back'
import type { PhotoSource } from '../core/device/camera'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import { button, card, icon, loadingMessage, pageHeader } from '../core/ui'
import { localizedPhotoLabel } from '../core/ui/texts/localizedPhotoLabel'
import { maxPhotos } from '../core/wire/items'
import {
  deselectItemAndGoBack,
  openPhotoCapture,
  requireItemsSectionAccess,
  requireSelectedItem,
  selectedItemId,
} from './navigation'
import type { CompletePublication } from './publication'
import { type PublisherTab, publisherTab } from './publisherMenu'

interface PhotoSlotsOptions {
  tab: PublisherTab
  title: () => unknown
  subtitle: unknown
  /** Shown in place of the photo slots, unless it returns undefined. */
  preview?: () => unknown
  /** For an existing item, a response without a list of photos means that the item was deleted. */
  leavesWithoutPhotos?: boolean
  /** Shown below the photo slots. */
  footer?: () => unknown
}

export const photoSlotsScreen = (publication: CompletePublication, options: PhotoSlotsOptions): ScreenDefinition => {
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
    const slotNumber = photoIn(1) ? tappedSlot : 1
    openPhotoCapture(publication, source, { itemId: id, slotNumber, replacedPhoto: photoIn(slotNumber) })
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
      ${pageHeader(options.title(), { subtitle: options.subtitle, back: goBack })}
      ${options.preview?.() ?? (photos ? slots() : loadingMessage())}
      ${options.footer?.()}`,
  })
}

/** Opened from the draft's page. Each photo is saved as soon as the user adds it. */
export const photosEditorScreen = (publication: CompletePublication): ScreenDefinition =>
  photoSlotsScreen(publication, {
    tab: publisherTab.own,
    leavesWithoutPhotos: true,
    title: () => Lang_txt[txt.editPhotos],
    subtitle: `N° ${selectedItemId()}`,
  })
