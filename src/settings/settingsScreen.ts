// How the settings open, load and save. A screen states what differs.
import { html, nothing } from 'lit-html'
import { currentAccess } from '../core/account'
import { goBack } from '../core/back'
import { logSection } from '../core/console'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import type { GetRequestValues } from '../core/request/attempts'
import { defineScreen, draw, type Guard, type ScreenDefinition } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { function_StateForm, type ImageUrl, iconOrImage, outcomeButton, pageHeader } from '../core/ui'
import { type Codec, type Fields, outcomes, type WriteOutcome } from '../core/wire/codec'
import { changedCode, nothingFoundCode } from '../core/wire/responseCodes'
import { settingsFoundCode } from '../core/wire/settings'
import type { Verb } from '../core/wire/verb'
import './settings.css'

export const toMenu = () => openScreen('Gistion', { target: 'content' })

export const settingsHead = (title: unknown, more: Parameters<typeof pageHeader>[1] = {}) =>
  pageHeader(title, { back: goBack, ...more })

/** What the cards below it have in common. */
export const heading = (text: unknown, { id, lead }: { id?: string; lead?: ImageUrl } = {}) =>
  html`<h2 id=${id ?? nothing} class="settings_heading">${lead ? iconOrImage(lead, 28) : nothing} <span>${text}</span></h2>`

/** Whoever has another role in the account finds the menu instead. */
const onlyFor =
  (...roles: string[]): Guard =>
  () => {
    if (roles.includes(currentAccess().role)) {
      session.screenParams = ''
      return true
    }
    persistent.startScreen = ''
    toMenu()
    return false
  }

export const requireStaffRole = onlyFor('admin', 'user')
export const requireAdmin = onlyFor('admin')

export const settingsScreen = (of: Omit<ScreenDefinition, 'window' | 'section'>) =>
  defineScreen({ textTables: 'general', ...of, window: 'framed', section: logSection.settings })

/** What the servers know; when that is nothing, the menu opens. */
export const fetchRecord = async <T>(
  verb: Verb<Record<never, never>, { record: Codec<T | undefined> }>,
  codes = [settingsFoundCode, nothingFoundCode],
): Promise<NonNullable<T>> => {
  const { record } = await ask(verb, () => ({}), { codes, otherCode: 'leaveAccount' })
  if (record) return record
  toMenu()
  return waitForNextScreen()
}

interface Change {
  codes?: string[]
  /** The slot of a button that shows how it goes. */
  stateId?: string
  /** What follows when it was of no use; the screen starts over with what the servers hold unless stated. */
  giveUp?: () => void
}

/** Sends a change and gives the code by which it was answered. A database that refuses gets time. */
export const sendChange = async <V extends Fields>(
  verb: Verb<V>,
  values: GetRequestValues<V>,
  { codes = [changedCode], stateId = '', giveUp = reloadScreen }: Change = {},
) => {
  const { code } = await ask(verb, values, {
    codes,
    otherCode: 'leaveAccount',
    onAttempt: () => function_StateForm(stateId, 'ajax'),
    onUnexpectedCode: () => {
      function_StateForm(stateId, 'off2')
      return new Promise(resolve => setTimeout(resolve, 200))
    },
    codeFallback: giveUp,
  })
  return code
}

export const saveButtonIds = { id: 'btn_edit', stateId: 'STATE_btn_edit' }
let saved = false

/** One change at a time. Once it is saved, the button offers the next one. */
export const saveButton = <V extends Fields>(
  verb: Verb<V>,
  save: (send: (values: GetRequestValues<V>) => Promise<{ outcome: WriteOutcome }>) => Promise<unknown>,
  {
    label = Lang_txt_G[txtG.saveChanges],
    onSaved = () => {},
    giveUp,
  }: { label?: string; onSaved?: () => void } & Pick<Change, 'giveUp'> = {},
) => {
  const function_edit_info = async () => {
    await save(async values => {
      await sendChange(verb, values, { ...saveButtonIds, giveUp })
      return { outcome: outcomes.done }
    })
    onSaved()
    setTimeout(() => {
      saved = true
      draw()
    }, 500)
    return outcomes.done
  }
  return outcomeButton(saved ? Lang_txt_G[txtG.edit] : label, function_edit_info, {
    ...saveButtonIds,
    icon: 'check',
  })
}
