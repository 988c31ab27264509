// A paged list whose rows open. Back from one of them, the person goes on where it stands.
import { keptList, type ListOwner } from '../core/lists/listCache'
import { type PagedList, pagedList } from '../core/lists/pagedList'
import { draw } from '../core/screen'
import { handedId } from './ways'

interface PagedItems<Row> extends PagedList<Row> {
  owner: ListOwner
}

export const pagedItems = <Row extends { id: string }>(of: PagedItems<Row>) => {
  const items = pagedList({ ...of, left: ({ id }) => id === handedId() })
  return {
    ...items,
    load: async () => {
      const seen = keptList(of.owner).rows !== ''
      await items.load()
      if (!seen) return
      draw()
      // What is above it gets drawn, and its true height, on the way there.
      for (let frame = 0; frame < 3; frame++) {
        document.getElementById(`afiche_${handedId()}`)?.scrollIntoView({ block: 'center' })
        await new Promise(requestAnimationFrame)
      }
    },
  }
}
