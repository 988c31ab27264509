import { expect, test } from 'vitest'
import { readUsableRights } from './heldRights'
import { laboratoryRights, subscriptionRights } from './rights'
import { laboratoryLayout } from './rightsLayouts'

test('turns off rights within the catalogue or the subscription if the member may not open it, but no others', () => {
  const { enter, seeCatalogue, editProducts } = laboratoryRights
  const { enter: openSubscription, editSettings } = subscriptionRights
  const usableRights = (stored: string) => [...readUsableRights(laboratoryLayout, stored)]
  expect(usableRights('y,n-1,n,n,y,n-1')).toEqual([enter, openSubscription, editSettings])
  expect(usableRights('n,y-1,n,n,n,y-1')).toEqual([seeCatalogue, editProducts])
})
