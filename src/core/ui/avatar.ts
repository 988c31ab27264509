import { html, type TemplateResult } from 'lit-html'
import { text } from '../wire/codec'
import type { ImageUrl, Tone } from './icon'

/** "Cabinet du Parc" becomes "CP". Words in lower case only count if fewer than two other words remain. */
const initials = (name: string) => {
  const words = name.split(/[\s’'.-]+/).filter(word => /^\p{L}/u.test(word))
  const withoutParticles = words.filter(word => !/^\p{Ll}/u.test(word))
  const [first = '', second = ''] = withoutParticles.length >= 2 ? withoutParticles : words
  const isArabic = /\p{Script=Arabic}/u.test(first)
  // Two Arabic letters would look like a word, so only take the first one after the article "ال".
  const letters = isArabic ? first.replace(/^ال/, '').slice(0, 1) : first.slice(0, 1) + second.slice(0, 1)
  return letters.toUpperCase()
}

const avatarTones: Tone[] = ['teal', 'orange', 'violet', 'blue', 'pink', 'olive']

/** The same name always gets the same colour. */
const toneForName = (name: string) => {
  const sum = [...name].reduce((total, letter) => total + (letter.codePointAt(0) ?? 0), 0)
  return avatarTones[sum % avatarTones.length]
}

/** The picture for people and companies that have none. */
export const defaultAvatar: ImageUrl = 'img/webp/avatar_80-81.webp'

const showDefaultAvatar = ({ target }: Event) => {
  const image = target as HTMLImageElement
  // If the default picture can't be loaded either, setting it again would cause the same error again and again.
  if (!image.src.endsWith(defaultAvatar)) image.src = defaultAvatar
}

/** Shows the picture of a person or company, or their initials on a coloured background if they have none. */
export const avatar = (name: string, picture = '', tone = toneForName(name)): TemplateResult => {
  const address = text.read(picture)
  if (address || !name.trim())
    return html`<img class="avatar" src=${address || defaultAvatar} alt="" @error=${showDefaultAvatar}>`
  return html`<span class="avatar tone_${tone}" aria-hidden="true">${initials(name)}</span>`
}
