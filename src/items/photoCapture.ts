// The screens where users take or select a photo for an item.
import { openShell } from '../core/back'
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import type { ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { uploadedPictureName } from '../core/wire/items'
import { loadItemForEditing } from './loadItemForEditing'
import { ownItemsScreenName, type PhotoSource } from './navigation'
import type { Publication } from './publication'

/** Leaves out the query, which can differ between responses for the same photo. */
const fileName = (address: string) => uploadedPictureName(address).split('?')[0] ?? ''

/** The file name for an empty slot. */
const noFile = uploadedPictureName('')

/** Loads the addresses of an item's photos, by slot. If the item can no longer be edited, opens its page instead. */
const loadPhotos = async (publication: Publication, id: string) => {
  const photosVerb = publication.kind.verbs.Article_addFoto_afiche
  const [item, response] = await Promise.all([
    loadItemForEditing(publication, id),
    // Only these file names show whether a photo was already saved, because the item itself may contain other names.
    photosVerb && sendRequest(photosVerb, () => ({ id })),
  ])
  // Announcements have no request for their photos.
  return response ? (response.photos ?? []) : [item.photo, ...item.photos]
}

/** `slotParams` are the screen parameters that `openPhotoCapture` has stored. */
const readSlot = ([id = '', slotNumber = '', replacedPhoto = noFile]: string[]) => ({
  id,
  index: Number(slotNumber) - 1,
  replacedPhoto,
})

/** Returns the index of the slot for the new photo, or the reason not to save it. */
const findSlot = (
  { place }: Publication,
  fileNames: string[],
  newFile: string,
  { index: selectedIndex, replacedPhoto }: ReturnType<typeof readSlot>,
) => {
  const indexOfNewFile = fileNames.indexOf(newFile)
  // This may still be the replaced photo, because the new one can have the same file name. So save the new one.
  if (indexOfNewFile === selectedIndex) return selectedIndex
  // An earlier attempt has saved the photo in another slot, but the response was lost.
  if (indexOfNewFile >= 0) return 'alreadySaved'

  const fileInSelectedSlot = fileNames[selectedIndex] ?? noFile
  const isUnchanged = fileInSelectedSlot === fileName(replacedPhoto)
  if (isUnchanged || fileInSelectedSlot === noFile) return selectedIndex
  // A colleague has just filled the slot. Keep that photo, and use the first free slot instead.
  const freeIndex = fileNames.slice(0, place.photoLimit?.()).indexOf(noFile)
  return freeIndex >= 0 ? freeIndex : 'allFull'
}

const valuesToSave = async (publication: Publication, photo: { name: string; base: string }, slotParams: string[]) => {
  const selectedSlot = readSlot(slotParams)
  const { id } = selectedSlot
  const fileNames = (await loadPhotos(publication, id)).map(fileName)
  const slot = findSlot(publication, fileNames, fileName(photo.name), selectedSlot)
  if (slot === 'alreadySaved') return 'alreadySaved'
  if (slot === 'allFull') {
    persistent.flashMessage = 'notDone'
    openShell(0)
    // Never resolves, so the photo isn't saved.
    return waitUntilScreenCloses()
  }
  // The servers number the slots from 1.
  return { ...photo, id, slot: `${slot + 1}` }
}

const captureScreen = (publication: Publication, source: PhotoSource) => {
  const { kind, place } = publication
  return photoCaptureScreen({
    source,
    requiredParams: { kind: kind.code, fallbackScreen: place.homeScreen },
    resultScreen: ownItemsScreenName(publication),
    uploadScript: kind.uploadScript,
    uploadParams: slotParams => {
      const { id, replacedPhoto } = readSlot(slotParams)
      // The file name of the replaced photo may be reused for the new one.
      return { n: id, fotoLast: replacedPhoto }
    },
    verb: kind.verbs.Article_addFoto_up,
    getValues: (photo, slotParams) => valuesToSave(publication, photo, slotParams),
  })
}

export const cameraScreen = (publication: Publication): ScreenDefinition => captureScreen(publication, 'camera')
export const photoLibraryScreen = (publication: Publication): ScreenDefinition => captureScreen(publication, 'library')
