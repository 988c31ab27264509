// @vitest-environment happy-dom
import { html, render } from 'lit-html'
import { expect, test, vi } from 'vitest'
import { announce, drawWithoutAnnouncing, liveText } from './screenReaders'

test('announces what appears after a screen was drawn, but not a message that has disappeared again', async () => {
  vi.useFakeTimers()
  document.body.innerHTML = '<p id="spoken"></p><main></main>'
  const page = document.querySelector('main') as HTMLElement
  const draw = (hint: string, state?: string) =>
    render(html`<p ${liveText()}>${hint}</p>${state && html`<b>${liveText(state)}</b>`}`, page)
  const announcedTexts = () => Array.from(document.querySelectorAll('#spoken span'), ({ textContent }) => textContent)

  drawWithoutAnnouncing(() => draw('Six digits'))
  await vi.advanceTimersByTimeAsync(1000)
  expect(announcedTexts()).toEqual([])

  draw('Four digits are missing', 'Loading…')
  await vi.advanceTimersByTimeAsync(100)
  draw('Four digits are missing')
  announce('Saved')
  await vi.advanceTimersByTimeAsync(1000)
  expect(announcedTexts()).toEqual(['Four digits are missing', 'Saved'])
})
