// @vitest-environment happy-dom
import { render } from 'lit-html'
import { expect, test } from 'vitest'
import { photoGallery } from './photoGallery'

test('shows the main photo until the user selects another one, and thumbnails if there are others', () => {
  /** Returns the large photo, followed by the thumbnails. */
  const displayed = (...pictures: string[]) => {
    render(photoGallery({ name: 'Loupe', pictures }), document.body)
    return [...document.querySelectorAll('img')].map(image => image.getAttribute('src'))
  }
  expect(displayed('1', '', '')).toEqual(['1'])
  expect(displayed('1', '', '3')).toEqual(['1', '1', '3'])
  expect(displayed('', '', '3')).toEqual(['img/webp/nofoto.webp', '3'])
  document.querySelector<HTMLElement>('.photos_thumbnails button')?.click()
  expect(displayed('', '', '3')).toEqual(['3', '3'])
  // Another product opens on the same screen.
  expect(displayed('4', '5')).toEqual(['4', '4', '5'])
})
