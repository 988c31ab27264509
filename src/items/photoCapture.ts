// Takes or selects a photo for one of an item's photo slots, then returns to the screen that asked for it.
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { openScreen, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { persistent } from '../core/storage/stores'
import { uploadName } from '../core/wire/items'
import { loadForEdit, ownListScreenName } from './navigation'
import type { Publication } from './publication'

/** The file name that identifies a photo. The end of the photo's address may differ between responses. */
const fileName = (address: string) => uploadName(address).split('?')[0] ?? ''

/** Stands for the photo of an empty slot. */
const noFile = uploadName('')

/** The file names of an item's photos, by slot. */
const loadFileNames = async (publication: Publication, id: string) => {
  const listVerb = publication.kind.verbs.Article_addFoto_afiche
  const [item, response] = await Promise.all([loadForEdit(publication, id), listVerb && ask(listVerb, () => ({ id }))])
  // Prefer the photo list, where the user selected the slot: some servers name photos differently in the item itself.
  const addresses = response ? (response.photos ?? []) : [item.photo, ...item.photos]
  return addresses.map(fileName)
}

interface SlotRequest {
  fileNames: string[]
  /** The index of the slot that the user selected. */
  selectedIndex: number
  /** The photo that was in this slot at that time. */
  replacedFile: string
  newFile: string
  photoLimit: number | undefined
}

/** Returns the index of the slot for the new photo, or -1 if all slots are taken. */
const findSlot = ({ fileNames, selectedIndex, replacedFile, newFile, photoLimit }: SlotRequest) => {
  const currentFile = fileNames[selectedIndex] ?? noFile
  // The slot may already contain a photo with the new name, because upload servers can reuse the replaced photo's name.
  const isUnchanged = [noFile, replacedFile, newFile].includes(currentFile)
  if (isUnchanged) return selectedIndex
  // A colleague has filled the slot meanwhile. Use the first free one instead of replacing their photo.
  return fileNames.slice(0, photoLimit).indexOf(noFile)
}

const captureScreen = (source: 'camera' | 'library') => (publication: Publication) => {
  const { kind, place } = publication
  return photoCaptureScreen({
    source,
    screenParams: { kind: kind.code, home: place.homeScreen },
    resultScreen: ownListScreenName(publication),
    uploadScript: kind.uploadScript,
    uploadParams: ([id = '', , replacedPhoto = 'vide']) => ({ n: id, fotoLast: replacedPhoto }),
    verb: kind.verbs.Article_addFoto_up,
    getValues: async ({ name, base }, [id = '', slotNumber = '', replacedPhoto = '']) => {
      const fileNames = await loadFileNames(publication, id)
      const newFile = fileName(name)
      const selectedIndex = Number(slotNumber) - 1

      const savedIndex = fileNames.indexOf(newFile)
      // An earlier attempt, whose response was lost, has already saved the photo in another slot.
      if (savedIndex >= 0 && savedIndex !== selectedIndex) return

      const slotIndex = findSlot({
        fileNames,
        selectedIndex,
        replacedFile: fileName(replacedPhoto),
        newFile,
        photoLimit: publication.photoLimit?.(),
      })
      if (slotIndex >= 0) return { id, name, base, slot: String(slotIndex + 1) }

      persistent.flashMessage = 'notDone'
      openScreen('HomeAplication', { target: 'window', delayMs: 0 })
      return waitForNextScreen()
    },
  })
}

export const cameraScreen = captureScreen('camera')
export const photoLibraryScreen = captureScreen('library')
