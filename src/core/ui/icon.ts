// Icons and pictures.
import { html, type TemplateResult } from 'lit-html'
import { text } from '../wire/codec'
import type { IconName } from './icons'

/** The address of a picture. It always contains a "/", unlike the name of an icon. */
export type ImageUrl = `${string}/${string}`
export type Tone = 'teal' | 'orange' | 'violet' | 'pink' | 'blue' | 'olive' | 'red' | 'green' | 'grey'

// `index.html` contains all icons as text, because parsing them as SVG would take longer than rendering a whole screen.
const iconShapes = (name: IconName) =>
  document.getElementById('icons')?.textContent.match(new RegExp(`"icon-${name}"[^>]*>(.*?)</symbol>`))?.[1] ?? ''

/** Screen readers skip the icon, so it needs a label beside it. */
export const icon = (name: IconName, size = 22): TemplateResult => html`
  <svg class="icon" width=${size} height=${size} viewBox="0 0 24 24" aria-hidden="true" .innerHTML=${iconShapes(name)}></svg>`

export const isImageUrl = (name: IconName | ImageUrl): name is ImageUrl => name.includes('/')

export const iconOrImage = (name: IconName | ImageUrl, size: number): TemplateResult =>
  isImageUrl(name) ? html`<img src=${name} alt="" width=${size} height=${size}>` : icon(name, size)

/** The picture for people and companies that have none. */
export const defaultAvatar: ImageUrl = 'img/webp/avatar_80-81.webp'

export const avatar = (picture = ''): TemplateResult =>
  html`<img class="avatar" src=${text.read(picture) || defaultAvatar} alt="">`
