// The screens where users take or select a photo for an item. `photoCaptureScreen` uploads and saves it
// immediately, can try again after a failure, and then returns to the screen with the item's photos.
import { openShell } from '../core/back'
import { photoCaptureScreen } from '../core/capture/photoCapture'
import type { PhotoSource } from '../core/device/camera'
import { waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import type { ScreenDefinition } from '../core/screen'
import { readScreenParams } from '../core/screenParams'
import { uploadedPictureName } from '../core/wire/items'
import { loadItemOrGoBack, ownItemsScreenName } from './navigation'
import type { Publication } from './publication'

/** The file name for an empty slot. */
const noFile = uploadedPictureName('')

/** Leaves out the query, which can differ between responses for the same photo. */
const fileName = (address: string) => uploadedPictureName(address).split('?')[0] ?? ''

/** Returns the addresses of the photos, by slot. */
const loadPhotosOrLeave = async (publication: Publication, id: string, beforeAttempt: () => Promise<void>) => {
  const { listPhotos } = publication.kind.requests
  const [item, response] = await Promise.all([
    loadItemOrGoBack(publication, id, beforeAttempt),
    // Only these file names show whether a photo was already saved, because the item itself may contain other names.
    listPhotos && sendRequest(listPhotos, () => ({ id }), { beforeAttempt }),
  ])
  // Announcements have no request for their photos.
  return response ? (response.photos ?? []) : [item.photo, ...item.photos]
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
    getValues: async (photo, beforeAttempt) => {
      const fileNames = (await loadPhotosOrLeave(publication, id, beforeAttempt)).map(fileName)
      const selectedIndex = Number(slotNumber) - 1
      const indexOfNewFile = fileNames.indexOf(fileName(photo.name))
      // An earlier attempt has saved the photo in another slot, but the response was lost.
      if (indexOfNewFile >= 0 && indexOfNewFile !== selectedIndex) return 'alreadySaved'

      const fileInSelectedSlot = fileNames[selectedIndex] ?? noFile
      // The new file may have the same name as the replaced one, so its name doesn't prove that it was already saved.
      const canUseSelectedSlot = [noFile, fileName(replacedFile), fileName(photo.name)].includes(fileInSelectedSlot)
      // If a colleague has just filled the slot, keep that photo, and use the first free slot instead.
      const index = canUseSelectedSlot ? selectedIndex : fileNames.slice(0, place.photoLimit?.()).indexOf(noFile)
      if (index < 0) {
        // Shows the screen from which the user came.
        openShell(0)
        return waitUntilScreenCloses()
      }
      // The servers number the slots from 1.
      return { ...photo, id, slot: `${index + 1}` }
    },
  })
}
