// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { persistent } from '../storage/stores'
import { encodeHeldRights, readHeldRights, readUsableRights } from '../wire/heldRights'
import { appointmentRights, laboratoryRights, patientRights, subscriptionRights, unionRights } from '../wire/rights'
import { laboratoryLayout, rightsLayoutFor } from '../wire/rightsLayouts'
import {
  Function_localStorageSupervisorsPermissions_dentiste,
  Function_localStorageSupervisorsPermissions_lab,
  hasAnyRight,
  hasNoneOfRights,
} from './rights'

const allOff = {
  laboratoire_dentaire: 'n,n-0-0,n,n,n,n-0,n-0-0,n-0-0-0-0-0-0-0-0-0-0,n-0-0-0-0-0@n,n,n,n@n@n@n@n@n',
  orthodontiste: 'n,n-0-0-0,n,n,n-0-0-0-0-0-0-0-0-0,n-0-0-0-0-0@n,n,n,n@n@n@n@n@n@n@n',
}

test('encodes access rights in the format that the servers expect', () => {
  for (const [kind, text] of Object.entries(allOff)) {
    expect(encodeHeldRights(rightsLayoutFor(kind), new Set())).toBe(text)
  }
})

test.each([
  // A right is dropped if its section, or the right that it depends on, is off.
  ['laboratoire_dentaire', 'y,n-1-1,y,n,y,n-1,y-1-0@n,y,y,y@y', 'y,n-0-0,y,n,y,n-0,y-1-0,n-0'],
  ['laboratoire_dentaire', 'y,y-1-0,n,n,n,y-1,y-1-1', 'y,y-1-0,n,n,n,n-0,n-0-0,n-0'],
  ['laboratoire_dentaire', 'n,y-1-1,y,y', allOff.laboratoire_dentaire.slice(0, 20)],
  // Rights that aren't displayed are kept. The last ones depend on the one before them.
  [
    'laboratoire_dentaire',
    'y,n-0-0,n,n,y,n-0,n-0-0,y-1-0-1-0-1-0-1-1-1-1,n',
    'y,n-0-0,n,n,y,n-0,n-0-0,y-1-0-1-0-1-0-0-0-0-0,n',
  ],
  ['dentiste', 'y,Y-1,on,y@y,y', 'y,n-0-0-0,n,n,n-0'],
])('in an account of kind "%s", parses the access rights "%s" and encodes them as "%s…"', (kind, stored, written) => {
  const layout = rightsLayoutFor(kind)
  const text = encodeHeldRights(layout, readHeldRights(layout, stored))
  expect(text.slice(0, written.length)).toBe(written)
  expect(text).toHaveLength(allOff[kind === 'dentiste' ? 'orthodontiste' : 'laboratoire_dentaire'].length)
})

test('turns off rights within the catalogue or the subscription if the member may not open it, but no others', () => {
  const { enter, seeCatalogue, editProducts } = laboratoryRights
  const { enter: openSubscription, editSettings } = subscriptionRights
  const usableRights = (stored: string) => [...readUsableRights(laboratoryLayout, stored)]
  expect(usableRights('y,n-1,n,n,y,n-1')).toEqual([enter, openSubscription, editSettings])
  expect(usableRights('n,y-1,n,n,n,y-1')).toEqual([seeCatalogue, editProducts])
})

test.each<[string, string, boolean, boolean]>([
  ['laboratoire_dentaire', 'admin', true, false],
  ['laboratoire_dentaire', 'vide', false, false],
  ['laboratoire_dentaire', '', false, false],
  ['laboratoire_dentaire', allOff.laboratoire_dentaire, false, true],
  ['laboratoire_dentaire', 'n,y-1', true, false],
  ['orthodontiste', allOff.orthodontiste, false, true],
  ['fournisseur', 'admin', false, false],
])(
  'in an account of kind "%s" with the access rights "%s", shows the catalogue: %s, reports a missing right: %s',
  (kind, stored, hasRight, isRefused) => {
    persistent.accountSummary = `7<_>Nom<_>${kind}<_>vide<_>vide`
    persistent.permissions = stored
    expect(hasAnyRight(laboratoryRights.seeCatalogue)).toBe(hasRight)
    expect(hasNoneOfRights(laboratoryRights.seeCatalogue)).toBe(isRefused)
  },
)

test('reads the correct access rights from the stored permissions', () => {
  persistent.permissions = allOff.orthodontiste.replace(/n@n$/, 'y@n')
  expect(Function_localStorageSupervisorsPermissions_dentiste()).toMatchObject({
    SupervisorsPermissions_OP: 'supervisors',
    [appointmentRights.enter]: 'y',
    [patientRights.enter]: 'n',
    [unionRights.enter]: 'n',
  })
  persistent.permissions = allOff.laboratoire_dentaire.replace('n-0-0,n,n', 'n-0-1,n,y')
  const laboratory = Function_localStorageSupervisorsPermissions_lab()
  expect(Object.entries(laboratory).filter(([, value]) => value === 'y' || value === '1')).toEqual([
    [laboratoryRights.manageCatalogue, '1'],
    [laboratoryRights.editWorkingHours, 'y'],
  ])
})
