import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { deleteLaboratoryPhotoRequest, listLaboratoryPhotosRequest } from '../src/core/wire/laboratories'
import { request } from '../tests/request'
import { createPlatform } from './platform'
import { sampleWorld } from './world'

test('doesn’t skip a photo on a gallery’s second page after a photo on the first page was deleted and another gallery opened', () => {
  const platform = createPlatform(sampleWorld(), JSON.parse(readFileSync('release.json', 'utf8')))
  platform.world.users[0]!.sessions = [
    { token: 'practice', device: 'd1', link: '401', heard: 0 },
    { token: 'laboratory', device: 'd2', link: '404', heard: 0 },
  ]
  const openPage = (laboratory: string, offset: string, anchor: string) =>
    request(platform, listLaboratoryPhotosRequest, { laboratory, offset, anchor }, 'practice').photos

  const firstPage = openPage('4', '0', '0')
  request(platform, deleteLaboratoryPhotoRequest, { id: firstPage[0]!.id }, 'laboratory')
  // Opening a gallery removes the deleted photos from the data, but only those of this gallery.
  openPage('201', '0', '0')
  expect(openPage('4', '10', firstPage[0]!.time)[0]?.id).toBe('410')
})
