// What a person's phone does around the app: it gives photos, dials, and opens other apps.
import type { Locator, Page } from '@playwright/test'
import sharp from 'sharp'

/** Taps a control that wants a photo, and gives it one. */
export const givePhoto = async (page: Page, control: Locator, background = '#2aa5a5') => {
  const asked = page.waitForEvent('filechooser')
  await control.click()
  const picture = sharp({ create: { width: 800, height: 600, channels: 3, background } })
  const buffer = await picture.jpeg().toBuffer()
  await (await asked).setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer })
}

/** The numbers that are dialled and the pages that are opened from now on, in order; none of them really opens. */
export const outside = async (page: Page) => {
  const opened: string[] = []
  await page.exposeFunction('noteOpened', (address: string) => opened.push(address))
  await page.addInitScript(() => {
    window.open = address => {
      ;(window as unknown as { noteOpened: (address: string) => void }).noteOpened(String(address))
      return null
    }
  })
  return opened
}
