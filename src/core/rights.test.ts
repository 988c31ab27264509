// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { hasAnyRight, lacksRights, permissions } from './rights'
import { persistent } from './storage/stores'
import { encodeHeldRights, readHeldRights } from './wire/heldRights'
import { appointmentRights, laboratoryRights, patientRights, rightsLayoutOf, unionRights } from './wire/rights'

const as = (kind: string, stored: string) => {
  persistent.accountSummary = `7<_>Nom<_>${kind}<_>vide<_>vide`
  persistent.permissions = stored
  return permissions()
}

const allOff = {
  laboratoire_dentaire: 'n,n-0-0,n,n,n,n-0,n-0-0,n-0-0-0-0-0-0-0-0-0-0,n-0-0-0-0-0@n,n,n,n@n@n@n@n@n',
  orthodontiste: 'n,n-0-0-0,n,n,n-0-0-0-0-0-0-0-0-0,n-0-0-0-0-0@n,n,n,n@n@n@n@n@n@n@n',
}

test('both layouts have the places that the servers write', () => {
  for (const [kind, text] of Object.entries(allOff))
    expect(encodeHeldRights(rightsLayoutOf(kind), new Set())).toBe(text)
})

test.each([
  // A right without its switch, or without its section, is lost.
  ['laboratoire_dentaire', 'y,n-1-1,y,n,y,n-1,y-1-0@n,y,y,y@y', 'y,n-0-0,y,n,y,n-0,y-1-0,n-0'],
  ['laboratoire_dentaire', 'y,y-1-0,n,n,n,y-1,y-1-1', 'y,y-1-0,n,n,n,n-0,n-0-0,n-0'],
  ['laboratoire_dentaire', 'n,y-1-1,y,y', allOff.laboratoire_dentaire.slice(0, 20)],
  // What never shows stays as it is; its last settings hang on the one before them.
  [
    'laboratoire_dentaire',
    'y,n-0-0,n,n,y,n-0,n-0-0,y-1-0-1-0-1-0-1-1-1-1,n',
    'y,n-0-0,n,n,y,n-0,n-0-0,y-1-0-1-0-1-0-0-0-0-0,n',
  ],
  ['dentiste', 'y,Y-1,on,y@y,y', 'y,n-0-0-0,n,n,n-0'],
])('for %s "%s" is written "%s…"', (kind, stored, written) => {
  const layout = rightsLayoutOf(kind)
  const text = encodeHeldRights(layout, readHeldRights(layout, stored))
  expect(text.slice(0, written.length)).toBe(written)
  expect(text).toHaveLength(allOff[kind === 'dentiste' ? 'orthodontiste' : 'laboratoire_dentaire'].length)
})

test.each<[string, string, boolean, boolean]>([
  ['laboratoire_dentaire', 'admin', true, false],
  ['laboratoire_dentaire', 'vide', false, false],
  ['laboratoire_dentaire', '', false, false],
  ['laboratoire_dentaire', allOff.laboratoire_dentaire, false, true],
  ['laboratoire_dentaire', 'n,y-1', true, false],
  ['orthodontiste', allOff.orthodontiste, false, true],
  ['fournisseur', 'admin', false, false],
])('%s with "%s"', (kind, stored, mayEdit, isRefused) => {
  const flags = as(kind, stored)
  expect(hasAnyRight(flags, laboratoryRights.seeCatalogue)).toBe(mayEdit)
  expect(lacksRights(flags, laboratoryRights.seeCatalogue)).toBe(isRefused)
})

test('a flag is read from its own place', () => {
  const flags = as('dentiste', allOff.orthodontiste.replace(/n@n$/, 'y@n'))
  expect([flags[appointmentRights.enter], flags[patientRights.enter], flags[unionRights.enter]]).toEqual([
    'y',
    'n',
    'n',
  ])
  const laboratory = as('laboratoire_dentaire', allOff.laboratoire_dentaire.replace('n-0-0,n,n', 'n-0-1,n,y'))
  expect(Object.entries(laboratory).filter(([, value]) => value === 'y' || value === '1')).toEqual([
    [laboratoryRights.manageCatalogue, '1'],
    [laboratoryRights.editWorkingHours, 'y'],
  ])
})
