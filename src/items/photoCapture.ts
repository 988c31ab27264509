// The screens where users take or select a photo for an item.
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import type { ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { uploadedPictureName } from '../core/wire/items'
import { loadItemForEditing, ownItemsScreenName, type PhotoSource } from './navigation'
import type { Publication } from './publication'

/** Returns a photo's file name without the query, which can differ between responses for the same photo. */
const fileName = (address: string) => uploadedPictureName(address).split('?')[0] ?? ''

/** The file name for an empty slot. */
const noFile = uploadedPictureName('')

/**
 * Requests an item's photos. Their file names show whether a photo was already saved, but the item itself may contain
 * other names for them. Returns undefined for announcements, which have no such request.
 */
const requestPhotos = ({ kind }: Publication, id: string) => {
  const photosVerb = kind.verbs.Article_addFoto_afiche
  return photosVerb && sendRequest(photosVerb, () => ({ id }))
}

/** Loads the addresses of an item's photos, by slot. If the item can no longer be edited, opens its page instead. */
const loadPhotos = async (publication: Publication, id: string) => {
  const [item, response] = await Promise.all([loadItemForEditing(publication, id), requestPhotos(publication, id)])
  const isAnnouncement = response === undefined
  return isAnnouncement ? [item.photo, ...item.photos] : (response.photos ?? [])
}

/** Reads the selected item, slot and photo from the screen parameters that `openPhotoCapture` has stored. */
const readSlot = ([id = '', slotNumber = '', replacedPhoto = noFile]: string[]) => ({
  id,
  index: Number(slotNumber) - 1,
  replacedPhoto,
})
type SelectedSlot = ReturnType<typeof readSlot>

/** Opens the shell, which shows a message that nothing was done. Never resolves, so that the photo isn't saved. */
const leaveWithoutSaving = () => {
  persistent.flashMessage = 'notDone'
  openScreen('HomeAplication', { target: 'window', delayMs: 0 })
  return waitUntilScreenCloses()
}

/** True if an earlier attempt has already saved the photo in another slot, and only the response was lost. */
const isSavedInOtherSlot = (fileNames: string[], newFile: string, selectedIndex: number) => {
  const index = fileNames.indexOf(newFile)
  // Ignore the selected slot, because the replaced photo may have the same file name as the new one.
  return index >= 0 && index !== selectedIndex
}

/**
 * True if a colleague has put another photo in the selected slot. Otherwise, the slot is empty, or it contains the
 * photo to replace, or the new photo, which an earlier attempt may have saved.
 */
const isFilledByColleague = (fileInSlot: string, replacedPhoto: string, newFile: string) =>
  ![noFile, fileName(replacedPhoto), newFile].includes(fileInSlot)

/**
 * Decides in which of the item's slots to save the new photo, and returns the slot's index. Returns 'alreadySaved' if an
 * earlier attempt has already saved the photo in another slot, and 'allFull' if no slot is left for the photo.
 */
const findSlot = (
  { photoLimit }: Publication,
  fileNames: string[],
  newFile: string,
  { index: selectedIndex, replacedPhoto }: SelectedSlot,
) => {
  if (isSavedInOtherSlot(fileNames, newFile, selectedIndex)) return 'alreadySaved'
  const fileInSelectedSlot = fileNames[selectedIndex] ?? noFile
  if (!isFilledByColleague(fileInSelectedSlot, replacedPhoto, newFile)) return selectedIndex
  // Keep the colleague's photo, and use the first free slot instead.
  const freeIndex = fileNames.slice(0, photoLimit?.()).indexOf(noFile)
  return freeIndex >= 0 ? freeIndex : 'allFull'
}

/** Returns the values for saving an uploaded photo in one of the item's slots, or 'alreadySaved' if nothing has to be sent. */
const valuesToSave = async (publication: Publication, photo: { name: string; base: string }, slotParams: string[]) => {
  const selectedSlot = readSlot(slotParams)
  const { id } = selectedSlot
  const fileNames = (await loadPhotos(publication, id)).map(fileName)
  const slot = findSlot(publication, fileNames, fileName(photo.name), selectedSlot)
  if (slot === 'alreadySaved') return 'alreadySaved'
  // Never resolves, so nothing is sent.
  if (slot === 'allFull') return leaveWithoutSaving()
  // The servers number the slots from 1.
  return { ...photo, id, slot: `${slot + 1}` }
}

/** `fotoLast` is the photo to replace. Its file name may be reused for the new photo. */
const uploadParams = (slotParams: string[]) => {
  const { id, replacedPhoto } = readSlot(slotParams)
  return { n: id, fotoLast: replacedPhoto }
}

/**
 * Returns the screen where the user takes or selects a photo, which is then uploaded and saved in one of the item's
 * slots. If no item is selected, the section's home screen opens instead.
 */
const captureScreen = (publication: Publication, source: PhotoSource) => {
  const { kind, place } = publication
  const savePhotoRequest = kind.verbs.Article_addFoto_up
  return photoCaptureScreen({
    source,
    requiredParams: { kind: kind.code, fallbackScreen: place.homeScreen },
    resultScreen: ownItemsScreenName(publication),
    uploadScript: kind.uploadScript,
    uploadParams,
    verb: savePhotoRequest,
    getValues: (photo, slotParams) => valuesToSave(publication, photo, slotParams),
  })
}

export const cameraScreen = (publication: Publication): ScreenDefinition => captureScreen(publication, 'camera')
export const photoLibraryScreen = (publication: Publication): ScreenDefinition => captureScreen(publication, 'library')
