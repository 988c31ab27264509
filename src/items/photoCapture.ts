// Takes or selects a photo for one of an item's photo slots, then returns to the screen that asked for it.
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { uploadedPictureName } from '../core/wire/items'
import { loadItemForEditing, ownItemsScreenName } from './navigation'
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
  // Some servers use other file names in `item` than in the response with the photos. Prefer the response, because the
  // screen where the user selected the slot displays the photos from it.
  const addresses = response ? (response.photos ?? []) : [item.photo, ...item.photos]
  return addresses.map(fileName)
}

interface SlotSearch {
  /** The names of the photos that the item has now, by slot. */
  fileNames: string[]
  /** The index of the slot that the user selected. */
  selectedIndex: number
  /** The photo that was in this slot when the user selected it. */
  replacedFile: string
  newFile: string
  photoLimit: number | undefined
}

/**
 * Returns the index of the slot for the new photo: the selected slot or, if a colleague has filled it meanwhile, the
 * first free one. Returns -1 if all slots are taken.
 */
const findSlot = ({ fileNames, selectedIndex, replacedFile, newFile, photoLimit }: SlotSearch) => {
  const currentFile = fileNames[selectedIndex] ?? noFile
  // The slot may already contain `newFile`: upload servers can give the new photo the name of the replaced one.
  const isStillAvailable = [noFile, replacedFile, newFile].includes(currentFile)
  return isStillAvailable ? selectedIndex : fileNames.slice(0, photoLimit).indexOf(noFile)
}

/** Opens the shell, which shows a message that nothing was done. Never resolves, so that the photo isn't saved. */
const leaveWithoutSaving = () => {
  persistent.flashMessage = 'notDone'
  openScreen('HomeAplication', { target: 'window', delayMs: 0 })
  return waitUntilScreenCloses()
}

/**
 * Returns the values for the request that saves the uploaded photo in a slot. Returns undefined if an earlier attempt has
 * already saved the photo: the request is then skipped. If all slots are taken, leaves the screen.
 */
const valuesToSave = async (
  publication: Publication,
  { name, base }: { name: string; base: string },
  [id = '', slotNumber = '', replacedPhoto = '']: string[],
) => {
  const fileNames = await loadFileNames(publication, id)
  const newFile = fileName(name)
  const selectedIndex = Number(slotNumber) - 1

  // If the photo is in another slot, an earlier attempt has saved it there, and only the response was lost.
  const savedIndex = fileNames.indexOf(newFile)
  const isAlreadySaved = savedIndex >= 0 && savedIndex !== selectedIndex
  if (isAlreadySaved) return undefined

  const slotIndex = findSlot({
    fileNames,
    selectedIndex,
    replacedFile: fileName(replacedPhoto),
    newFile,
    photoLimit: publication.photoLimit?.(),
  })
  const isSlotAvailable = slotIndex >= 0
  if (!isSlotAvailable) return leaveWithoutSaving()
  return { id, name, base, slot: String(slotIndex + 1) }
}

/** Returns the screen that takes or selects a photo, uploads it, and saves it in one of the item's slots. */
const captureScreen = (source: 'camera' | 'library') => (publication: Publication) => {
  const { kind, place } = publication
  return photoCaptureScreen({
    source,
    screenParams: { kind: kind.code, home: place.homeScreen },
    resultScreen: ownItemsScreenName(publication),
    uploadScript: kind.uploadScript,
    // The upload server may reuse the name of the replaced photo for the new one.
    uploadParams: ([id = '', _slotNumber, replacedPhoto = noFile]) => ({ n: id, fotoLast: replacedPhoto }),
    verb: kind.verbs.Article_addFoto_up,
    getValues: (photo, params) => valuesToSave(publication, photo, params),
  })
}

export const cameraScreen = captureScreen('camera')
export const photoLibraryScreen = captureScreen('library')
