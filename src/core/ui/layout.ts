// What stands on a screen: its head, cards, tiles, rows and pictures of people.
import { html, nothing, type TemplateResult } from 'lit-html'
import { ref } from 'lit-html/directives/ref.js'
import { textOrVide } from '../wire/codec'
import { badge, withLtrNumbers } from './feedback'
import { type ImageUrl, icon, iconOrImage, isImageUrl, type Tone } from './icon'
import type { IconName } from './icons'
import { showPressedThen } from './pressEffect'
import { uiText } from './uiTexts'

/** People write many titles and texts themselves, and numbers in them. */
const inOrder = (text: unknown) => (typeof text === 'string' ? withLtrNumbers(text) : text)

interface PageHead {
  /** The id of the title itself. */
  id?: string
  back?: () => void
  /** Who or what the screen is about, as an `avatar(…)`. */
  lead?: TemplateResult
  actions?: TemplateResult | TemplateResult[]
  subtitle?: unknown
}

export const pageHeader = (title: unknown, { id, back, lead, actions, subtitle }: PageHead = {}) => html`
  <header class="page_head ${back || lead || actions ? 'low' : ''}">
    ${back && html`<button type="button" class="round" aria-label=${uiText('back')} @click=${back}>${icon('back')}</button>`}
    ${lead}
    <div class="page_head_text">
      <h1 id=${id ?? nothing} ?hidden=${!title}>${inOrder(title)}</h1>
      ${subtitle ? html`<p>${subtitle}</p>` : nothing}
    </div>
    ${actions && html`<div class="page_head_actions">${actions}</div>`}
  </header>`

interface IconButton {
  id?: string
  count?: string | number
  hidden?: boolean
  /** Nothing belongs to it yet. */
  unavailable?: boolean
}

/** A round button with an icon only, as the page head carries them. The label is what it is called. */
export const iconButton = (
  name: IconName,
  label: string,
  onTap: (event: Event) => void,
  { id, count, hidden = false, unavailable = false }: IconButton = {},
) => html`
  <button type="button" id=${id ?? nothing} class="round" ?hidden=${hidden} ?disabled=${unavailable} @click=${onTap}>
    ${icon(name)} <span class="unseen">${label}${unavailable ? `, ${uiText('unavailable')}` : nothing}</span>
    ${count ? badge(count, 'red') : nothing}
  </button>`

export const card = (content: unknown, { id, class: name = '' }: { id?: string; class?: string } = {}) =>
  html`<section id=${id ?? nothing} class="card ${name}">${content}</section>`

/** The one card of a screen that catches the eye: on the main colour, with a picture at its side. */
export const hero = (
  content: unknown,
  { id, picture = 'img/hero-header-1.webp' }: { id?: string; picture?: ImageUrl } = {},
) => html`<section id=${id ?? nothing} class="hero"><img src=${picture} alt="">${content}</section>`

/** The styles need to know how high it is. When it grows too high to stay, whoever works in it goes along. */
const measure = (element?: Element) => {
  const foot = element as HTMLElement | undefined
  const tell = () => {
    foot?.style.setProperty('--height', `${foot.clientHeight}px`)
    if (foot?.matches(':focus-within')) requestAnimationFrame(() => foot.scrollIntoView({ block: 'nearest' }))
  }
  if (foot) new ResizeObserver(tell).observe(foot)
}

/** Stays at the bottom of the screen, for the button that goes on and whatever belongs beside it. */
export const pageFooter = (content: unknown, { id }: { id?: string } = {}) =>
  html`<footer id=${id ?? nothing} class="foot" ${ref(measure)}>${content}</footer>`

interface Tile {
  id?: string
  icon: IconName | ImageUrl
  label: unknown
  /** The id of the label itself. */
  labelId?: string
  badge?: string | number
  onTap: (event: Event) => void
  hidden?: boolean
  /** For what the app doesn't offer: it says so and takes no tap. */
  unavailable?: boolean
}

export const tile = ({
  id,
  icon: name,
  label,
  labelId,
  badge: count,
  onTap,
  hidden = false,
  unavailable = false,
}: Tile) => html`
  <button type="button" id=${id ?? nothing} class="tile tone_${unavailable ? 'grey' : 'teal'}" ?hidden=${hidden} ?disabled=${unavailable}
    @click=${showPressedThen(onTap)}>
    <span class=${isImageUrl(name) ? 'tile_picture' : 'tile_icon'}>${iconOrImage(name, isImageUrl(name) ? 56 : 24)}</span>
    <span class="tile_label" id=${labelId ?? nothing}>${label}${unavailable ? html`<small>${uiText('unavailable')}</small>` : nothing}</span>
    ${count ? badge(count, 'red') : nothing}
  </button>`

/** Tiles stand two to a row. */
export const tileGrid = (content: unknown, { id }: { id?: string } = {}) =>
  html`<div id=${id ?? nothing} class="tiles">${content}</div>`

interface Row {
  id?: string
  /** An icon's name, a picture's address, or an `avatar(…)`. */
  lead?: IconName | ImageUrl | TemplateResult
  tone?: Tone
  title: unknown
  text?: unknown
  /** What stands at the end; controls in it keep their own taps. */
  trail?: unknown
  onTap?: (event: Event) => void
}

export const row = ({ id, lead, tone = 'teal', title, text, trail, onTap }: Row) => {
  const front = (name: IconName | ImageUrl) =>
    isImageUrl(name)
      ? html`<img class="avatar" src=${name} alt="">`
      : html`<span class="lead tone_${tone}">${icon(name)}</span>`
  const words = html`<span class="row_title">${inOrder(title)}</span>${text && html`<span class="row_text">${inOrder(text)}</span>`}`
  return html`
    <div id=${id ?? nothing} class="row">
      ${typeof lead === 'string' ? front(lead) : lead}
      ${
        onTap
          ? html`<button type="button" class="row_words row_tap" @click=${onTap}>${words}</button>`
          : html`<div class="row_words">${words}</div>`
      }
      ${trail === undefined && !onTap ? nothing : html`<div class="row_trail">${trail ?? icon('chevron-right', 20)}</div>`}
    </div>`
}

interface Fact {
  id?: string
  label: unknown
  value: unknown
}

/** What there is to know of a thing, two facts to a row. Empty ones are left out. */
export const factList = (of: Fact[]) => html`
  <dl class="fact_list">
    ${of
      .filter(({ value }) => value)
      .map(({ id, label, value }) => html`<div><dt>${label}</dt><dd id=${id ?? nothing}>${value}</dd></div>`)}
  </dl>`

interface Goods {
  picture: string
  name: string
  /** A few quiet words above the name. */
  note?: unknown
  /** Mostly a `price(…)`. */
  price?: unknown
}

/** A thing for sale: what a button on a `productGrid` holds. */
export const productTile = ({ picture, name, note, price }: Goods) => html`
  <span class="goods">
    <img src=${textOrVide.read(picture) || 'img/webp/nofoto.webp'} alt="" loading="lazy" width="240" height="240">
    ${note && html`<small>${note}</small>`} <strong class="clamped">${withLtrNumbers(name)}</strong> ${price}
  </span>`

/** Things for sale stand two to a row. */
export const productGrid = (content: unknown, { id }: { id?: string } = {}) =>
  html`<div id=${id ?? nothing} class="shelf">${content}</div>`

const tones: Tone[] = ['teal', 'orange', 'violet', 'blue', 'pink', 'olive']

const initials = (name: string) => {
  const words = name.split(/[\s’'.-]+/).filter(word => /^\p{L}/u.test(word))
  // "du" and "des" tell nobody apart.
  const telling = words.filter(word => !/^\p{Ll}/u.test(word))
  const [first = '', second = ''] = telling.length > 1 ? telling : words
  // Arabic letters would join up into a word of their own.
  const short = /\p{Script=Arabic}/u.test(first)
    ? first.replace(/^ال/, '').slice(0, 1)
    : first.slice(0, 1) + second.slice(0, 1)
  return short.toUpperCase()
}

/** Stands for whoever has no picture. */
export const defaultAvatar: ImageUrl = 'img/webp/avatar_80-81.webp'

/** A person's or a house's picture; without one, the letters of the name on a colour that stays the name's own. */
export const avatar = (name: string, picture = '', tone?: Tone) => {
  const shown = textOrVide.read(picture)
  if (shown || !name.trim()) {
    const missing = ({ target }: Event) => {
      const image = target as HTMLImageElement
      if (!image.src.endsWith(defaultAvatar)) image.src = defaultAvatar
    }
    return html`<img class="avatar" src=${shown || defaultAvatar} alt="" @error=${missing}>`
  }
  const index = [...name].reduce((sum, letter) => sum + (letter.codePointAt(0) ?? 0), 0) % tones.length
  return html`<span class="avatar tone_${tone ?? tones[index]}" aria-hidden="true">${initials(name)}</span>`
}
