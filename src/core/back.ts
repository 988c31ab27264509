// The way back, for the phone's key and the arrow in a title alike: what lies on top closes first, else it leads one level
// up, until the account's first screen.
import { contentFrame, openScreen, redirectApp } from './navigation'
import { shell } from './shell'
import { currentAccountStart } from './startScreens'
import { session } from './storage/stores'
import { dismiss } from './ui/dismiss'
import type { ScreenName } from './wire/screenNames'
import { screenOf } from './wire/screenOf'

/** What a screen knows about its own way back. */
export interface BackOptions {
  /** How that closes which is open on the screen, if anything is. A dialog needs no word. */
  closes?: () => (() => void) | undefined
  /** Where the screen's subject belongs, when its name doesn't tell. */
  above?: () => ScreenName | undefined
}

/** Whether the person comes back to this screen. */
export const { isReturning } = shell()

let here: BackOptions & { name: ScreenName }

// ---- Where screens belong ----

const staff = 'Gistion_page_G2_Supervisors'

/** Some screens are named for something else than what leads to them. */
const elsewhere: Partial<Record<ScreenName, ScreenName>> = {
  'HomeAplication_laboratoire_dentaire_p-Supervisors': staff,
  'HomeAplication_p-Supervisors': staff,
  Gistion_page_G2_Relocate: staff,
  'HomeAplication_fournisseur_p1-add': 'HomeAplication_fournisseur_p1-myarticle_yne',
}

/** The name of a screen begins with the name of what leads there. */
const leader = (name: string): ScreenName | undefined => {
  const shorter = name.replace(/[-_]?[^-_]*$/, '')
  return shorter ? (screenOf(shorter) ?? leader(shorter)) : undefined
}

const above = (name: ScreenName): ScreenName => {
  // An item's editors and the steps of a new one belong to the item.
  const item = screenOf(name.replace(/(addFoto|myarticle_Edit(Txt|Foto))$/, 'myarticle_afiche'))
  if (item && item !== name) return item
  const found = elsewhere[name] ?? leader(name)
  // Sections belong to the account's first screen.
  return found && found !== 'HomeAplication' ? found : currentAccountStart().start
}

const isBelow = (name: ScreenName, top: ScreenName): boolean => {
  const next = above(name)
  return next === top || (next !== currentAccountStart().start && isBelow(next, top))
}

// ---- The way back ----

const forget = () => {
  session.returnScreen = ''
  session.returnOrigin = ''
}

/** Opens a screen from which the way back leads here, with what was handed over, wherever that screen belongs. */
export const openFromHere = (name: ScreenName, options?: Parameters<typeof openScreen>[1]) => {
  const from = screenOf(session.contentScreen)
  if (from && from !== name && from !== above(name) && !isBelow(from, name)) {
    session.returnScreen = from
    session.returnOrigin = name
    session.returnHandOver = session.handOver
  }
  openScreen(name, options)
}

/** How that closes which lies on top, if anything does. */
export const topmostCloser = () => {
  const dialog = [...document.querySelectorAll<HTMLDialogElement>('dialog[open]')].at(-1)
  return dialog ? () => dismiss(dialog) : here.closes?.()
}

/** Closes what lies on top, as its own button would; false when nothing does. */
export const closeTop = () => {
  const close = topmostCloser()
  close?.()
  return close !== undefined
}

/** One level up, whatever lies on top. */
export const goUp = () => {
  const { name } = here
  if (name === currentAccountStart().start) return
  const { returnOrigin: opened } = session
  const from = screenOf(session.returnScreen)
  const returns = from && from !== name && ['', name].includes(opened)
  if (returns && opened) session.handOver = session.returnHandOver
  // Nor does the screen above lead down here again.
  if (returns || from === name) forget()
  // The shell knows how far each screen was scrolled.
  shell().isReturning = true
  openScreen(returns ? from : (here.above?.() ?? above(name)), { in: 'content' })
}

export const goBack = () => {
  if (!closeTop()) goUp()
}

/** Tells which screen this is. The shell hands the phone's back key to the one in its content. */
export const initBackNavigation = (
  name: ScreenName,
  { window: place, closes, above }: BackOptions & { window: string },
) => {
  here = { name, closes, above }
  if (place !== 'framed') return
  Object.assign(window, { fonction_onBackKeyDown: goBack })
  // Whoever goes on elsewhere from what was opened aside isn't led back from there.
  const opened = screenOf(session.returnOrigin)
  if (name === currentAccountStart().start || (opened && opened !== name && !isBelow(name, opened))) forget()
}

// ---- What the phone's back key does on a screen of the whole window ----

/** In the shell it is the key of the screen inside; without one the quick menu opens. */
export const onBackKeyDown = () => {
  const content = contentFrame()?.contentWindow as (Window & { fonction_onBackKeyDown?: () => void }) | undefined
  if (!session.contentScreen || !content) return redirectApp('PageEvents_backbutton', 500)
  content.fonction_onBackKeyDown?.()
}

/** The back key does nothing. */
export const onBackKeyDown2 = () => {}

/** Back to the shell, in the whole window. */
export const onBackKeyDown3 = () => openScreen('HomeAplication', { in: 'window' })
