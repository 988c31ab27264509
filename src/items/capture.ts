// Takes a picture for one place of an item, and returns to the screen that asked for it.
import { photoCapture } from '../core/capture/photoCapture'
import { openScreen, untilNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { session } from '../core/storage/stores'
import { baseName, photoSlots } from '../core/wire/items'
import type { Publication } from './publication'

/** Where a colleague has put a picture meanwhile, this one goes to the next free place, if there is one. */
const freeSlot = (photos: string[], slot: string, replaced: string, count: number) => {
  const there = photos[Number(slot) - 1]
  if (!there || baseName(there) === replaced) return slot
  const free = Array.from({ length: count }, (_, at) => photos[at]).findIndex(photo => !photo)
  return free < 0 ? undefined : String(free + 1)
}

const capture = (from: 'camera' | 'library') => (of: Publication) => {
  const { word, script, verbs } = of.kind
  return photoCapture({
    from,
    handOver: { kind: word, home: of.place.home },
    script,
    query: ([id = '', , replaced = 'vide']) => ({ n: id, fotoLast: replaced }),
    verb: verbs.Article_addFoto_up,
    values: async ({ name, base }, [id = '', slot = '', replaced = '']) => {
      const verb = verbs.Article_addFoto_afiche
      const photos = (verb && (await ask(verb, () => ({ id }))).photos) ?? []
      // An attempt whose answer got lost has put it there.
      if (photos.some(photo => baseName(photo) === baseName(name))) return
      const place = freeSlot(photos, slot, replaced, of.slots?.() ?? photoSlots)
      if (place) return { id, name, base, slot: place }
      session.news = 'moved'
      openScreen('HomeAplication', { in: 'window', after: 0 })
      return untilNextScreen()
    },
  })
}

export const camera = capture('camera')
export const library = capture('library')
