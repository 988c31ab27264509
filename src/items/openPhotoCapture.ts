// Opens the screens where users take or select a photo for an item, and tells them which slot the photo is for.
import { openScreen, pressEffectMs } from '../core/navigation'
import { uploadedPictureName } from '../core/wire/items'
import { itemScreenName, selectItemForNextScreen } from './navigation'
import type { Publication } from './publication'

/** The file name for an empty slot. */
export const noFile = uploadedPictureName('')

const captureScreens = { camera: 'addFotoUP', library: 'addFotoUPP' } as const
export type PhotoSource = keyof typeof captureScreens

/** Slots are numbered from 1. The new photo replaces `currentPhoto`, which is '' for an empty slot. */
export const openPhotoCapture = (
  publication: Publication,
  source: PhotoSource,
  { itemId, slotNumber, currentPhoto }: { itemId: string; slotNumber: number; currentPhoto: string },
): void => {
  selectItemForNextScreen(publication, itemId, String(slotNumber), uploadedPictureName(currentPhoto))
  openScreen(itemScreenName(publication, captureScreens[source]), { target: 'window', delayMs: pressEffectMs })
}

/** Reads the parameters that `openPhotoCapture` has stored. */
export const readSelectedSlot = ([id = '', slotNumber = '', replacedPhoto = noFile]: string[]) => ({
  id,
  index: Number(slotNumber) - 1,
  replacedPhoto,
})
