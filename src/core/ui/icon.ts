import { html } from 'lit-html'
import type { IconName } from './icons'

/** The address of a picture: it has a folder, which no icon's name has. */
export type ImageUrl = `${string}/${string}`
export type Tone = 'teal' | 'orange' | 'violet' | 'pink' | 'blue' | 'olive' | 'red' | 'green' | 'grey'

/** The page brings all icons as one text. As elements they would take longer than a whole screen. */
const shapes = (name: IconName) =>
  document.getElementById('icons')?.textContent.match(new RegExp(`"icon-${name}"[^>]*>(.*?)</symbol>`))?.[1] ?? ''

/** An icon of the family in the colour of the text around it. It is decoration: the words beside it name it. */
export const icon = (name: IconName, size = 22) => html`
  <svg class="icon" width=${size} height=${size} viewBox="0 0 24 24" aria-hidden="true" .innerHTML=${shapes(name)}></svg>`

/** People's names may hold a slash too. */
export const isImageUrl = (name: string): name is ImageUrl =>
  /^([a-z]+:|\/|img\/|photo\/)\S|\/\S+\.(png|jpe?g|webp|svg|gif)$/i.test(name)

export const iconOrImage = (name: IconName | ImageUrl, size?: number) =>
  isImageUrl(name) ? html`<img src=${name} alt="" width=${size ?? 40} height=${size ?? 40}>` : icon(name, size)
