// The screens for adding photos to a new item, and for changing the photos of a draft.
import { html, nothing } from 'lit-html'
import './items.css'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { type PublisherTab, publisherTab } from '../core/publisherMenu'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import {
  button,
  buttonWithStatus,
  card,
  icon,
  lineBreaksToHtml,
  loadingMessage,
  notice,
  pageFooter,
  pageHeader,
} from '../core/ui'
import { localizedPhotoLabel } from '../core/ui/localizedPhotoLabel'
import { outcomes } from '../core/wire/codec'
import { type ItemVerbs, maxPhotos } from '../core/wire/items'
import { requireItemsSectionAccess, requireSelectedItem } from './guards'
import { loadItemForEditing } from './loadItemForEditing'
import { deselectItem, itemScreenName, openItemScreen, ownItemsScreenName, selectedItemId } from './navigation'
import { newItemStepTitle } from './newItemStepTitle'
import { openPhotoCapture, type PhotoSource } from './openPhotoCapture'
import type { Publication } from './publication'

/** What differs between adding photos to a new item and changing those of an existing one. */
interface PhotosStep {
  tab: PublisherTab
  title: () => unknown
  subtitle: unknown
  /** If a colleague has submitted or deleted an existing draft, its page opens instead of this screen. */
  isExistingItem: boolean
  /** Shown instead of the photo slots, unless it returns undefined. */
  preview?: () => unknown
  /** Shown below the photo slots. */
  footer?: (isLoading: boolean) => unknown
}

/** `address` is '' for an empty slot. */
const slotButton = (slot: number, address: string, onTap: () => void) => {
  const isFirst = slot === 1
  const name = `${Lang_txt[isFirst ? txt.defaultPhoto : txt.additionalPhotos]} ${slot}`
  const emptyIcon = () => (isFirst ? icon('camera', 40) : icon('plus', 24))
  return html`
    <button type="button" class="slot" id="div_Foto_${slot}"
      aria-label="${name}, ${localizedPhotoLabel(address ? 'photo' : 'noPhoto')}" @click=${onTap}>
      ${address ? html`<img src=${address} alt="">` : emptyIcon()}
    </button>`
}

const photosScreen = (publication: Publication, step: PhotosStep) => {
  const { kind, place } = publication
  const id = selectedItemId()
  const slotCount = place.photoLimit?.() ?? maxPhotos
  /**
   * The addresses of the photos, by slot. While they are loading, the user can't add photos, because the app doesn't
   * know which slots are free.
   */
  let photos: string[] | undefined
  let selectedSlot: number | undefined

  /** Slots are numbered from 1. Returns '' for an empty slot. */
  const photoIn = (slot: number) => photos?.[slot - 1] ?? ''

  /** Shows the buttons for the camera and the photo library. */
  const selectSlot = (slot: number) => {
    selectedSlot = slot
    redrawScreen()
    // Scroll to these buttons.
    document.querySelector('#div_Foto_divor, #listfoto_selcte')?.scrollIntoView({ block: 'center' })
  }

  const deselectSlot = () => {
    selectedSlot = undefined
    redrawScreen()
  }

  const fillSlot = (tappedSlot: number, source: PhotoSource) => {
    // The first photo always goes to slot 1, even if the user has tapped another slot.
    const slotNumber = photoIn(1) ? tappedSlot : 1
    openPhotoCapture(publication, source, { itemId: id, slotNumber, currentPhoto: photoIn(slotNumber) })
  }

  const photoButton = (slot: number) => slotButton(slot, photoIn(slot), () => selectSlot(slot))

  const photoSourceButtons = (slot: number, elementId: string) =>
    card(
      [
        button(localizedPhotoLabel('takePhoto'), () => fillSlot(slot, 'camera'), { icon: 'camera' }),
        button(localizedPhotoLabel('choosePhoto'), () => fillSlot(slot, 'library'), { icon: 'images' }),
        button(Lang_txt_G[txtG.cancel], deselectSlot, { kind: 'quiet' }),
      ],
      { id: elementId },
    )

  const furtherSlots = () => {
    const slots = Array.from({ length: slotCount - 1 }, (_, index) => photoButton(index + 2))
    return html`<div class="slots" id="listfoto">${slots}</div>`
  }

  /** The buttons for the selected slot replace either slot 1 or, for any other slot, all slots after slot 1. */
  const slots = () => html`
    <h2>${Lang_txt[txt.defaultPhoto]}</h2>
    ${selectedSlot === 1 ? photoSourceButtons(1, 'div_Foto_divor') : photoButton(1)}
    ${slotCount > 1 ? html`<h2>${Lang_txt[txt.additionalPhotos]}</h2>` : nothing}
    ${selectedSlot && selectedSlot > 1 ? photoSourceButtons(selectedSlot, 'listfoto_selcte') : furtherSlots()}`

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(step.tab),
    resultScreen: ownItemsScreenName(publication),
    guards: [requireSelectedItem(publication), requireItemsSectionAccess(publication)],
    // If a slot is selected, going back only hides its buttons.
    getCloseAction: () => (selectedSlot ? deselectSlot : undefined),
    load: async () => {
      // Every kind of item with this screen has this request.
      const photosVerb = kind.verbs.listPhotos as NonNullable<ItemVerbs['listPhotos']>
      const [response] = await Promise.all([
        sendRequest(photosVerb, () => ({ id })),
        // Leaves this screen if the item can no longer be edited.
        step.isExistingItem && loadItemForEditing(publication, id),
      ])
      photos = response.photos ?? []
    },
    view: () => {
      const preview = step.preview?.()
      const isLoading = !preview && !photos
      return html`
        ${pageHeader(step.title(), { subtitle: step.subtitle, back: goBack })}
        ${isLoading ? loadingMessage() : (preview ?? slots())}
        ${step.footer?.(isLoading)}`
    },
  })
}

export const photosScreenForNewItem = (publication: Publication): ScreenDefinition => {
  const { kind } = publication
  const id = selectedItemId()

  const submitForReview = async () => {
    // No item is selected. Returning undefined makes the button ready again.
    if (!id) return
    const { outcome } = await sendRequest(kind.verbs.submit, () => ({ id }), {
      screenToCheck: itemScreenName(publication, 'myarticle_n'),
    })
    // The item can't be edited during the review, so deselect it.
    if (outcome === outcomes.done) deselectItem()
    if (outcome === outcomes.nothingToDo) {
      // A colleague has deleted the item. This is rare, so the code for messages is only loaded now.
      const { showFlashMessage } = await import('../core/flashMessages')
      showFlashMessage('gone')
    }
    return outcome
  }

  const submitButton = (isLoading: boolean) =>
    buttonWithStatus(Lang_txt_G[txtG.save], submitForReview, {
      id: 'idSaveGo',
      stateId: 'STATE_Btn_idSaveGo',
      icon: 'send',
      disabled: isLoading,
      afterOutcome: {
        [outcomes.done]: () => openItemScreen(publication, 'myarticle_n', { delayMs: 0 }),
        [outcomes.refused]: reloadWithMessage,
      },
    })

  return photosScreen(publication, {
    tab: publisherTab.new,
    ...newItemStepTitle(2),
    isExistingItem: false,
    // New job ads show a preview of their card until the user chooses to add photos. `redrawScreen` then displays the
    // photo slots.
    preview: () => kind.previewWithoutPhotos?.(redrawScreen),
    footer: isLoading => {
      const remarks = kind.remarks?.() ?? Lang_txt[txt.publicationRules]
      return [
        notice(lineBreaksToHtml(remarks.trim()), 'teal', { title: Lang_txt[txt.remarks] }),
        pageFooter(submitButton(isLoading)),
      ]
    },
  })
}

export const itemPhotosEditorScreen = (publication: Publication): ScreenDefinition =>
  photosScreen(publication, {
    tab: publisherTab.own,
    title: () => Lang_txt[txt.editPhotos],
    subtitle: `N° ${selectedItemId()}`,
    isExistingItem: true,
  })
