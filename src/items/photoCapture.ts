// Takes or selects a photo for one of an item's photo slots, then returns to the screen that asked for it.
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import type { ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { uploadedPictureName } from '../core/wire/items'
import { loadItemForEditing, ownItemsScreenName, type PhotoSource } from './navigation'
import type { Publication } from './publication'

/** Returns a photo's file name without the query, because the same photo can have another query in each response. */
const fileName = (address: string) => uploadedPictureName(address).split('?')[0] ?? ''

/** The file name for an empty slot. */
const noFile = uploadedPictureName('')

/** Loads the file names of an item's photos, by slot. If the item can no longer be edited, opens its page instead. */
const loadFileNames = async (publication: Publication, id: string) => {
  // Undefined for announcements, whose photos are only part of the announcement.
  const photosVerb = publication.kind.verbs.Article_addFoto_afiche
  const [item, response] = await Promise.all([
    loadItemForEditing(publication, id),
    photosVerb && sendRequest(photosVerb, () => ({ id })),
  ])
  // Some servers use other file names in `item` than in `response`. If there is a response, use its names: they are
  // compared with the name of the replaced photo, which the previous screen has read from the same kind of response.
  const addresses = response ? (response.photos ?? []) : [item.photo, ...item.photos]
  return addresses.map(fileName)
}

/** Opens the shell, which shows a message that nothing was done. Never resolves, so that the photo isn't saved. */
const leaveWithoutSaving = () => {
  persistent.flashMessage = 'notDone'
  openScreen('HomeAplication', { target: 'window', delayMs: 0 })
  return waitUntilScreenCloses()
}

/**
 * True if an earlier attempt has saved the photo in another slot than the selected one, and only the response was lost.
 * In the selected slot, the file name proves nothing, because the new photo may get the name of the replaced one.
 */
const isSavedInOtherSlot = (fileNames: string[], newFile: string, selectedIndex: number) => {
  const index = fileNames.indexOf(newFile)
  return index >= 0 && index !== selectedIndex
}

/**
 * Returns the values for the request that saves the uploaded photo in the selected slot. If a colleague has put another
 * photo there meanwhile, uses the first free slot, or leaves the screen if there is none. Returns undefined if an
 * earlier attempt has saved the photo in another slot: no request is sent then.
 */
const valuesToSave = async (
  publication: Publication,
  { name, base }: { name: string; base: string },
  [id = '', slotNumber = '', replacedPhoto = '']: string[],
) => {
  const fileNames = await loadFileNames(publication, id)
  const newFile = fileName(name)
  const selectedIndex = Number(slotNumber) - 1
  if (isSavedInOtherSlot(fileNames, newFile, selectedIndex)) return undefined

  // The selected slot may be empty, or contain the photo to replace. After an earlier attempt, it may also contain the
  // new photo. Any other photo comes from a colleague.
  const expectedFiles = [noFile, fileName(replacedPhoto), newFile]
  const isFilledByColleague = !expectedFiles.includes(fileNames[selectedIndex] ?? noFile)
  const firstFreeIndex = fileNames.slice(0, publication.photoLimit?.()).indexOf(noFile)
  const slotIndex = isFilledByColleague ? firstFreeIndex : selectedIndex
  const hasFoundSlot = slotIndex >= 0
  if (!hasFoundSlot) return leaveWithoutSaving()
  return { id, name, base, slot: String(slotIndex + 1) }
}

/**
 * Returns the screen that takes or selects a photo, uploads it, and saves it in one of the item's slots. Its parameters
 * come from `openPhotoCapture`: the item's id, the number of the slot, and the photo that the slot contained.
 */
const captureScreen = (publication: Publication, source: PhotoSource) => {
  const { kind, place } = publication
  return photoCaptureScreen({
    source,
    screenParams: { kind: kind.code, home: place.homeScreen },
    resultScreen: ownItemsScreenName(publication),
    uploadScript: kind.uploadScript,
    // `fotoLast` tells the upload server which photo is replaced. The new photo may get the same file name.
    uploadParams: ([id = '', _slotNumber, replacedPhoto = noFile]) => ({ n: id, fotoLast: replacedPhoto }),
    verb: kind.verbs.Article_addFoto_up,
    getValues: (photo, params) => valuesToSave(publication, photo, params),
  })
}

export const cameraScreen = (publication: Publication): ScreenDefinition => captureScreen(publication, 'camera')
export const photoLibraryScreen = (publication: Publication): ScreenDefinition => captureScreen(publication, 'library')
