// Takes or chooses a photo for one of an item's photo slots, then returns to the screen that asked for it.
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { openScreen, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { persistent } from '../core/storage/stores'
import { uploadName } from '../core/wire/items'
import { loadForEdit, ownListScreenName } from './navigation'
import type { Publication } from './publication'

/** The file name that identifies a photo. The end of the photo's address may differ between responses. */
const fileOf = (address: string) => uploadName(address).split('?')[0] ?? ''
const none = uploadName('')

const capture = (from: 'camera' | 'library') => (of: Publication) => {
  const { word, script, verbs } = of.kind
  return photoCaptureScreen({
    source: from,
    screenParams: { kind: word, home: of.place.home },
    resultScreen: ownListScreenName(of),
    uploadScript: script,
    uploadParams: ([id = '', , replaced = 'vide']) => ({ n: id, fotoLast: replaced }),
    verb: verbs.Article_addFoto_up,
    getValues: async ({ name, base }, [id = '', slot = '', replaced = '']) => {
      const list = verbs.Article_addFoto_afiche
      const [item, listed] = await Promise.all([loadForEdit(of, id), list && ask(list, () => ({ id }))])
      // Prefer the photo list, where the user chose the slot: some servers name photos differently in the item itself.
      const files = (listed ? (listed.photos ?? []) : [item.photo, ...item.photos]).map(fileOf)
      const chosen = Number(slot) - 1
      const recorded = files.indexOf(fileOf(name))
      // An earlier attempt, whose response was lost, has already saved the photo in another slot.
      if (recorded >= 0 && recorded !== chosen) return
      // A photo of this name in the chosen slot may be the one to replace, because upload servers may reuse its name.
      const isOwn = [none, fileOf(replaced), fileOf(name)].includes(files[chosen] ?? none)
      // If a colleague has filled the chosen slot meanwhile, use the first free one instead of replacing their photo.
      const place = isOwn ? chosen : files.slice(0, of.slots?.()).indexOf(none)
      if (place >= 0) return { id, name, base, slot: String(place + 1) }
      persistent.flashMessage = 'notDone'
      openScreen('HomeAplication', { target: 'window', delayMs: 0 })
      return waitForNextScreen()
    },
  })
}

export const cameraScreen = capture('camera')
export const photoLibraryScreen = capture('library')
