// The screen for a read-only list of users, accounts or ads.
import { html, nothing } from 'lit-html'
import './director.css'
import { accountKindLabel } from '../core/account'
import { waitForNextPaint } from '../core/draw'
import { accountKindNames, Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs } from '../core/navigation'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import { emptyState, labelWithScreenReaderText, loadingMessage, pageHeader, tabBar } from '../core/ui'
import { textOrVide } from '../core/wire/codec'
import type { ScreenName } from '../core/wire/screenNames'

/** A list entry for a user, an account or an ad. */
interface Entry {
  id: string
  accountKind?: string
  heading: unknown
  lines: [unknown, string]
  note?: unknown
  /** Only for ads: the address of the photo, or '' if there is none. */
  photo?: string
}

export interface DirectorList {
  title: () => string
  /** The tabs for switching between this list and a related one. */
  tabs?: { label: () => string; screen: ScreenName }[]
  activeTab?: number
  /** The CSS class of the list. */
  style: 'people' | 'online' | 'ads'
  load: () => Promise<Entry[]>
}

export const accountKindText = (kind: string) => accountKindNames[kind] ?? accountKindLabel(kind) ?? kind

const entryView = ({ id, accountKind, heading, lines, note, photo }: Entry) => {
  const image =
    photo === undefined
      ? nothing
      : html`<img src=${textOrVide.read(photo) || 'img/webp/nofoto.webp'} alt="" loading="lazy">`
  const kindText = accountKind === undefined ? nothing : html`<bdi>( ${accountKindText(accountKind)} )</bdi> `
  return html`<div id="afiche_${id}" class="entry">${image}<strong>${kindText}${heading}</strong><span>${lines[0]}</span><span>${lines[1]}</span><small>${note}</small></div>`
}

const entriesPerPart = 50

/** The style sheet makes the browser render only the visible parts, because a list can have ten thousand entries. */
const splitIntoParts = (entries: Entry[]) =>
  Array.from({ length: Math.ceil(entries.length / entriesPerPart) }, (_, index) =>
    entries.slice(index * entriesPerPart, (index + 1) * entriesPerPart),
  )

const entriesView = (entries: Entry[], style: DirectorList['style']) => {
  if (entries.length === 0) return emptyState(Lang_txt[txt.nothingToDisplay])
  return html`
    <div id="VENTEACHAT_list_div" class="director_list ${style}">
      ${splitIntoParts(entries).map(part => html`<div class="part">${part.map(entryView)}</div>`)}
    </div>`
}

const listHeader = ({ title, tabs = [], activeTab = 0 }: DirectorList) => {
  // The lists of two tabs have the same title, so for the second tab, screen readers also read the label of the tab.
  const secondTab = activeTab > 0 ? tabs[activeTab] : undefined
  const fullTitle = secondTab ? labelWithScreenReaderText(title(), secondTab.label()) : title()
  const tabButtons = tabs.map(({ label, screen }, index) => ({
    id: `idgoto_p${index + 1}`,
    // The labels are numbered from 2, because `txt_p_1` is the id of the screen's title.
    textId: `txt_p_${index + 2}`,
    label: label(),
    active: index === activeTab,
    onTap: () => openScreen(screen, { target: 'content', delayMs: pressEffectMs }),
  }))
  return html`
    <div class="director_head">
      ${pageHeader(fullTitle, { id: 'txt_p_1' })} ${tabs.length ? tabBar(tabButtons, { label: title() }) : nothing}
    </div>`
}

export const listScreen = (list: DirectorList): ScreenDefinition => {
  /** Undefined until the first entries are loaded. */
  let displayedEntries: Entry[] | undefined
  return defineScreen({
    window: 'framed',
    load: async () => {
      const entries = await list.load()
      // First display only the first entries, because rendering all of them can take a while.
      displayedEntries = entries.slice(0, entriesPerPart)
      redrawScreen()
      await waitForNextPaint()
      // The screen is rendered again when `load` has ended, now with all entries.
      displayedEntries = entries
    },
    view: () =>
      html`${listHeader(list)}${displayedEntries ? entriesView(displayedEntries, list.style) : loadingMessage()}`,
  })
}
