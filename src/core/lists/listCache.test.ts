// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { session } from '../storage/stores'
import { forgetList, keepList, keptList } from './listCache'

test('a list reads only what it kept itself', () => {
  keepList('HomeAplication_p4', 'rows', '3')
  expect(keptList('HomeAplication_p4')).toEqual({ rows: 'rows', option: '3' })
  expect(keptList('HomeAplication_p7').rows).toBe('')
  session.PAGEAUTOLODING_name = ''
  expect(keptList('HomeAplication_p7').rows).toBe('rows')
  forgetList()
  expect(keptList('HomeAplication_p7').rows).toBe('')
})
