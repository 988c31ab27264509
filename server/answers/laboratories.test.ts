import { expect, test } from 'vitest'
import { deleteLaboratoryPhotoRequest, listLaboratoryPhotosRequest } from '../../src/core/wire/laboratories'
import { openSession, request, startPlatform } from '../../tests/request'

test('doesn’t skip a photo on a gallery’s second page after a photo on the first page was deleted and another gallery opened', () => {
  const platform = startPlatform()
  const practice = openSession(platform, '1', '1')
  const openPage = (laboratory: string, offset: string, anchor: string) =>
    request(platform, listLaboratoryPhotosRequest, { laboratory, offset, anchor }, practice).rows

  const firstPage = openPage('4', '0', '0')
  request(platform, deleteLaboratoryPhotoRequest, { id: firstPage[0]!.id }, openSession(platform, '1', '4'))
  // Opening a gallery removes the deleted photos from the data, but only those of this gallery.
  openPage('201', '0', '0')
  expect(openPage('4', '10', firstPage[0]!.time)[0]?.id).toBe('410')
})
