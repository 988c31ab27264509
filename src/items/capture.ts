// Takes a picture for one place of an item, and returns to the screen that asked for it.
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { openScreen, untilNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { persistent } from '../core/storage/stores'
import { uploadName } from '../core/wire/items'
import { loadForEdit, ownListScreenName } from './navigation'
import type { Publication } from './publication'

/** What a picture is known by. Its address may end differently in each reply. */
const fileOf = (address: string) => uploadName(address).split('?')[0] ?? ''
const none = uploadName('')

const capture = (from: 'camera' | 'library') => (of: Publication) => {
  const { word, script, verbs } = of.kind
  return photoCaptureScreen({
    from,
    handOver: { kind: word, home: of.place.home },
    foundOn: ownListScreenName(of),
    script,
    query: ([id = '', , replaced = 'vide']) => ({ n: id, fotoLast: replaced }),
    verb: verbs.Article_addFoto_up,
    values: async ({ name, base }, [id = '', slot = '', replaced = '']) => {
      const list = verbs.Article_addFoto_afiche
      const [item, listed] = await Promise.all([loadForEdit(of, id), list && ask(list, () => ({ id }))])
      // The item itself may name them otherwise than the list that they were chosen from.
      const files = (listed ? (listed.photos ?? []) : [item.photo, ...item.photos]).map(fileOf)
      const chosen = Number(slot) - 1
      const recorded = files.indexOf(fileOf(name))
      // An attempt whose answer got lost has put it into another place.
      if (recorded >= 0 && recorded !== chosen) return
      // An upload server may give it the name of the one that it replaces.
      const isOwn = [none, fileOf(replaced), fileOf(name)].includes(files[chosen] ?? none)
      // A colleague's picture stays, and this one goes to the next free place.
      const place = isOwn ? chosen : files.slice(0, of.slots?.()).indexOf(none)
      if (place >= 0) return { id, name, base, slot: String(place + 1) }
      persistent.flashMessage = 'notDone'
      openScreen('HomeAplication', { in: 'window', after: 0 })
      return untilNextScreen()
    },
  })
}

export const cameraScreen = capture('camera')
export const photoLibraryScreen = capture('library')
