// The screens where users take or select a photo for an item.
import { openShell } from '../core/back'
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import type { ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { uploadedPictureName } from '../core/wire/items'
import { noFile, ownItemsScreenName, type PhotoSource, readSelectedSlot } from './navigation'
import type { Publication } from './publication'
import { loadEditableItemOrLeave } from './unavailableItem'

/** Leaves out the query, which can differ between responses for the same photo. */
const fileName = (address: string) => uploadedPictureName(address).split('?')[0] ?? ''

/** Returns the addresses of the photos, by slot. */
const loadPhotosOrLeave = async (publication: Publication, id: string) => {
  const { listPhotos } = publication.kind.requests
  const [item, response] = await Promise.all([
    loadEditableItemOrLeave(publication, id),
    // Only these file names show whether a photo was already saved, because the item itself may contain other names.
    listPhotos && sendRequest(listPhotos, () => ({ id })),
  ])
  // Announcements have no request for their photos.
  return response ? (response.photos ?? []) : [item.photo, ...item.photos]
}

type SlotChoice = { status: 'found'; index: number } | { status: 'alreadySaved' | 'allFull' }

const chooseSlot = (
  fileNames: string[],
  newFile: string,
  { index: selectedIndex, replacedPhoto }: ReturnType<typeof readSelectedSlot>,
  slotCount?: number,
): SlotChoice => {
  const selectedSlot: SlotChoice = { status: 'found', index: selectedIndex }
  const indexOfNewFile = fileNames.indexOf(newFile)
  // This may still be the replaced photo, because the new one can have the same file name. So save the new one.
  if (indexOfNewFile === selectedIndex) return selectedSlot
  // An earlier attempt has saved the photo in another slot, but the response was lost.
  if (indexOfNewFile >= 0) return { status: 'alreadySaved' }

  const fileInSelectedSlot = fileNames[selectedIndex] ?? noFile
  const isUnchanged = fileInSelectedSlot === fileName(replacedPhoto)
  if (isUnchanged || fileInSelectedSlot === noFile) return selectedSlot
  // A colleague has just filled the slot. Keep that photo, and use the first free slot instead.
  const freeIndex = fileNames.slice(0, slotCount).indexOf(noFile)
  return freeIndex >= 0 ? { status: 'found', index: freeIndex } : { status: 'allFull' }
}

/** Never resolves, so the photo isn't saved. */
const leaveWithoutSaving = () => {
  persistent.flashMessage = 'notDone'
  openShell(0)
  return waitUntilScreenCloses()
}

const captureScreen = (publication: Publication, source: PhotoSource) => {
  const { kind, place } = publication
  return photoCaptureScreen({
    source,
    requiredParams: { kind: kind.code, fallbackScreen: place.homeScreen },
    resultScreen: ownItemsScreenName(publication),
    uploadScript: kind.uploadScript,
    uploadParams: slotParams => {
      const { id, replacedPhoto } = readSelectedSlot(slotParams)
      // The file name of the replaced photo may be reused for the new one.
      return { n: id, fotoLast: replacedPhoto }
    },
    verb: kind.requests.addPhoto,
    getValues: async (photo, slotParams) => {
      const selectedSlot = readSelectedSlot(slotParams)
      const { id } = selectedSlot
      const fileNames = (await loadPhotosOrLeave(publication, id)).map(fileName)
      const slot = chooseSlot(fileNames, fileName(photo.name), selectedSlot, place.photoLimit?.())
      // The servers number the slots from 1.
      if (slot.status === 'found') return { ...photo, id, slot: `${slot.index + 1}` }
      return slot.status === 'allFull' ? leaveWithoutSaving() : 'alreadySaved'
    },
  })
}

export const cameraScreen = (publication: Publication): ScreenDefinition => captureScreen(publication, 'camera')
export const photoLibraryScreen = (publication: Publication): ScreenDefinition => captureScreen(publication, 'library')
