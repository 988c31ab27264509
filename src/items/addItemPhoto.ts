// The screens where users take or select a photo for an item.
import { openShell } from '../core/back'
import { photoCaptureScreen } from '../core/capture/photoCapture'
import type { PhotoSource } from '../core/device/camera'
import { waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import type { ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { uploadedPictureName } from '../core/wire/items'
import { loadEditableItemOrLeave, noFile, ownItemsScreenName, readSelectedSlot } from './navigation'
import type { Publication } from './publication'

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

/** Returns the index of the slot for the new photo, or the reason why there is none. */
const chooseSlot = (
  fileNames: string[],
  newFile: string,
  { index: selectedIndex, replacedPhoto }: ReturnType<typeof readSelectedSlot>,
  slotCount?: number,
): number | 'alreadySaved' | 'allFull' => {
  const indexOfNewFile = fileNames.indexOf(newFile)
  // This may still be the replaced photo, because the new one can have the same file name. So save the new one.
  if (indexOfNewFile === selectedIndex) return selectedIndex
  // An earlier attempt has saved the photo in another slot, but the response was lost.
  if (indexOfNewFile >= 0) return 'alreadySaved'

  const fileInSelectedSlot = fileNames[selectedIndex] ?? noFile
  const isUnchanged = fileInSelectedSlot === fileName(replacedPhoto)
  if (isUnchanged || fileInSelectedSlot === noFile) return selectedIndex
  // A colleague has just filled the slot. Keep that photo, and use the first free slot instead.
  const freeIndex = fileNames.slice(0, slotCount).indexOf(noFile)
  return freeIndex >= 0 ? freeIndex : 'allFull'
}

export const itemPhotoScreen = (publication: Publication, source: PhotoSource): ScreenDefinition => {
  const { kind, place } = publication
  return photoCaptureScreen({
    source,
    requiredParams: { kind: kind.code, fallbackScreen: place.homeScreen },
    retryScreen: ownItemsScreenName(publication),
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
      const index = chooseSlot(fileNames, fileName(photo.name), selectedSlot, place.photoLimit?.())
      if (index === 'alreadySaved') return index
      if (index === 'allFull') {
        persistent.flashMessage = 'notDone'
        openShell(0)
        return waitUntilScreenCloses()
      }
      // The servers number the slots from 1.
      return { ...photo, id, slot: `${index + 1}` }
    },
  })
}
