// The screens where users take or select a photo for an item. `photoCaptureScreen` uploads and saves it
// immediately, can try again after a failure, and then returns to the screen with the item's photos.
import { openShell } from '../core/back'
import { photoCaptureScreen } from '../core/capture/photoCapture'
import type { PhotoSource } from '../core/device/camera'
import { waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import type { ScreenDefinition } from '../core/screen'
import { readScreenParams } from '../core/screenParams'
import { persistent } from '../core/storage/stores'
import { uploadedPictureName } from '../core/wire/items'
import { loadEditableItemOrLeave, ownItemsScreenName } from './navigation'
import type { Publication } from './publication'

/** The file name for an empty slot. */
const noFile = uploadedPictureName('')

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

interface NewPhoto {
  newFile: string
  /** The file in the selected slot when the user tapped it. */
  replacedFile: string
  selectedIndex: number
}

/** Returns the index of the slot for the new photo, or the reason why there is none. */
const chooseSlot = (
  { newFile, replacedFile, selectedIndex }: NewPhoto,
  fileNames: string[],
  slotCount?: number,
): number | 'alreadySaved' | 'allFull' => {
  const indexOfNewFile = fileNames.indexOf(newFile)
  // This may still be the replaced photo, because the new one can have the same file name. So save the new one.
  if (indexOfNewFile === selectedIndex) return selectedIndex
  // An earlier attempt has saved the photo in another slot, but the response was lost.
  if (indexOfNewFile >= 0) return 'alreadySaved'

  const fileInSelectedSlot = fileNames[selectedIndex] ?? noFile
  const isUnchanged = fileInSelectedSlot === replacedFile
  if (isUnchanged || fileInSelectedSlot === noFile) return selectedIndex
  // A colleague has just filled the slot. Keep that photo, and use the first free slot instead.
  const freeIndex = fileNames.slice(0, slotCount).indexOf(noFile)
  return freeIndex >= 0 ? freeIndex : 'allFull'
}

export const itemPhotoScreen = (publication: Publication, source: PhotoSource): ScreenDefinition => {
  const { kind, place } = publication
  const [id = '', slotNumber = '', replacedFile = noFile] = readScreenParams()
  return photoCaptureScreen({
    source,
    requiredParams: { kind: kind.code, fallbackScreen: place.homeScreen },
    retryScreen: ownItemsScreenName(publication),
    uploadScript: kind.uploadScript,
    // The server may give the new photo the name of the replaced one.
    uploadParams: { n: id, fotoLast: replacedFile },
    verb: kind.requests.addPhoto,
    getValues: async photo => {
      const photos = await loadPhotosOrLeave(publication, id)
      const newPhoto = {
        newFile: fileName(photo.name),
        replacedFile: fileName(replacedFile),
        selectedIndex: Number(slotNumber) - 1,
      }
      const index = chooseSlot(newPhoto, photos.map(fileName), place.photoLimit?.())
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
