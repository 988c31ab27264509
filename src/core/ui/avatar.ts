import { html, type TemplateResult } from 'lit-html'
import { text } from '../wire/codec'
import type { ImageUrl } from './icon'

/** The picture for people and companies that have none. */
export const defaultAvatar: ImageUrl = 'img/webp/avatar_80-81.webp'

export const avatar = (picture = ''): TemplateResult =>
  html`<img class="avatar" src=${text.read(picture) || defaultAvatar} alt="">`
