// What the settings screens have in common: their header, who may open them, and how they load and save.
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

export const openSettingsMenu = () => openScreen('Gistion', { target: 'content' })

// ---- Screens ----

/** Defines a settings screen. `definition` only says how it differs from the others. */
export const settingsScreen = (definition: Omit<ScreenDefinition, 'window' | 'section'>) =>
  defineScreen({ textTables: 'general', ...definition, window: 'framed', section: logSection.settings })

/** Opens the settings menu if the user has another role in the account. */
const requireRole =
  (...roles: string[]): Guard =>
  () => {
    if (roles.includes(currentAccess().role)) {
      session.screenParams = ''
      return true
    }
    persistent.startScreen = ''
    openSettingsMenu()
    return false
  }

export const requireAdminOrStaff = requireRole('admin', 'user')
export const requireAdmin = requireRole('admin')

export const settingsHeader = (title: unknown, options: Parameters<typeof pageHeader>[1] = {}) =>
  pageHeader(title, { back: goBack, ...options })

/** The heading of the cards below it. */
export const sectionHeading = (text: unknown, { id, picture }: { id?: string; picture?: ImageUrl } = {}) =>
  html`<h2 id=${id ?? nothing} class="settings_heading">${picture ? iconOrImage(picture, 28) : nothing} <span>${text}</span></h2>`

// ---- Loading ----

/** Returns the stored settings. If there are none, opens the settings menu and never resolves. */
export const fetchSettings = async <T>(
  verb: Verb<Record<never, never>, { record: Codec<T | undefined> }>,
  codes = [settingsFoundCode, nothingFoundCode],
): Promise<NonNullable<T>> => {
  const { record } = await ask(verb, () => ({}), { codes, otherCode: 'leaveAccount' })
  if (record) return record
  openSettingsMenu()
  return waitForNextScreen()
}

// ---- Saving ----

interface ChangeOptions {
  /** The accepted response codes, beginning with the one for success. */
  codes?: string[]
  /** The id of the element that shows the state icon of the button. */
  stateId?: string
  /** Runs if the servers refuse the change in all attempts. By default, the screen reloads with the stored settings. */
  onRefused?: () => void
}

const retryDelayMs = 200

/** Sends a change and returns the code of the response. */
export const sendChange = async <V extends Fields>(
  verb: Verb<V>,
  getValues: GetRequestValues<V>,
  { codes = [changedCode], stateId = '', onRefused = reloadScreen }: ChangeOptions = {},
) => {
  const { code } = await ask(verb, getValues, {
    codes,
    otherCode: 'leaveAccount',
    onAttempt: () => function_StateForm(stateId, 'ajax'),
    onUnexpectedCode: () => {
      function_StateForm(stateId, 'off2')
      return new Promise(resolve => setTimeout(resolve, retryDelayMs))
    },
    codeFallback: onRefused,
  })
  return code
}

export const saveButtonIds = { id: 'btn_edit', stateId: 'STATE_btn_edit' }

interface SaveButtonOptions<V extends Fields> extends Pick<ChangeOptions, 'onRefused'> {
  /** The request that saves the form. */
  verb: Verb<V>
  /** Calls `send` with the function that returns the values of the request. */
  save: (send: (getValues: GetRequestValues<V>) => Promise<{ outcome: WriteOutcome }>) => Promise<unknown>
  /** By default "Save changes". */
  label?: string
  onSaved?: () => void
}

/** Whether the user has saved the form since the screen opened. The label of the button then changes to "Edit". */
let isSaved = false

export const saveButton = <V extends Fields>({
  verb,
  save,
  label = Lang_txt_G[txtG.saveChanges],
  onSaved,
  onRefused,
}: SaveButtonOptions<V>) => {
  const function_edit_info = async () => {
    await save(async getValues => {
      await sendChange(verb, getValues, { ...saveButtonIds, onRefused })
      return { outcome: outcomes.done }
    })
    onSaved?.()
    setTimeout(() => {
      isSaved = true
      draw()
    }, 500)
    return outcomes.done
  }
  return outcomeButton(isSaved ? Lang_txt_G[txtG.edit] : label, function_edit_info, { ...saveButtonIds, icon: 'check' })
}
