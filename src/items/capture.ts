// Takes a picture for one place of an item, and returns to the screen that asked for it.
import { photoCapture } from '../core/capture/photoCapture'
import type { Publication } from './publication'

const capture = (from: 'camera' | 'library') => (of: Publication) => {
  const { word, script, verbs } = of.kind
  return photoCapture({
    from,
    handOver: { kind: word, home: of.place.home },
    script,
    query: ([id = '', , replaced = 'vide']) => ({ n: id, fotoLast: replaced }),
    verb: verbs.Article_addFoto_up,
    values: ({ name, base }, [id = '', slot = '']) => ({ id, name, base, slot }),
  })
}

export const camera = capture('camera')
export const library = capture('library')
