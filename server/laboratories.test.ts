// Tests what practices see of laboratories.
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { IDLABO_list_gallery, IDLABO_list_LABO_gallery_dell } from '../src/core/wire/laboratories'
import { request } from '../tests/request'
import { createPlatform } from './platform'
import { sampleWorld } from './world'

/** Signs the first user in to a practice and to a laboratory. */
const start = () => {
  const platform = createPlatform(sampleWorld(), JSON.parse(readFileSync('release.json', 'utf8')))
  platform.world.users[0]!.sessions = [
    { token: 'practice', device: 'd1', link: '401', heard: 0 },
    { token: 'laboratory', device: 'd2', link: '404', heard: 0 },
  ]
  const openPage = (laboratory: string, offset: string, anchor: string) =>
    request(platform, IDLABO_list_gallery, { laboratory, offset, anchor }, 'practice').photos
  const deletePhoto = (id: string) => request(platform, IDLABO_list_LABO_gallery_dell, { id }, 'laboratory')
  return { openPage, deletePhoto }
}

test('skips no photo of a gallery when a photo is deleted and somebody opens another gallery', () => {
  const { openPage, deletePhoto } = start()
  const firstPage = openPage('4', '0', '0')
  deletePhoto(firstPage[0]!.id)
  openPage('201', '0', '0')
  expect(openPage('4', '10', firstPage[0]!.time)[0]?.id).toBe('410')
})

test('repeats no photo of a gallery when a photo further down is deleted', () => {
  const { openPage, deletePhoto } = start()
  const anchor = openPage('4', '0', '0')[0]!.time
  deletePhoto('412')
  const secondPage = openPage('4', '10', anchor)
  expect(openPage('4', String(10 + secondPage.length), anchor)[0]?.id).toBe('420')
})
