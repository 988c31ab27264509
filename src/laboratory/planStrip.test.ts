// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'

const navigation = vi.hoisted(() => ({ openNamed: vi.fn() }))
vi.mock('../core/navigation', async original => ({ ...(await original<object>()), ...navigation }))

import { session } from '../core/storage/stores'
import { fonction_AbonnementColisBOITE } from './planStrip'

test('an account reaches its own parcel box', () => {
  session.PAGE_GENERALTYPE = '_laboratoire_dentaire_'
  fonction_AbonnementColisBOITE()
  const name = 'HomeAplication_laboratoire_dentaire_p1_AbonnementColisBOITE'
  expect(navigation.openNamed).toHaveBeenCalledWith(name, expect.anything())
})
