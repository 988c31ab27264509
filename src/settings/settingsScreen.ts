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
import {
  type ImageUrl,
  iconOrImage,
  outcomeButton,
  pageHeader,
  function_StateForm as showStateIconById,
} from '../core/ui'
import { type Codec, type Fields, outcomes, type WriteOutcome } from '../core/wire/codec'
import { changedCode, nothingFoundCode } from '../core/wire/responseCodes'
import { settingsFoundCode } from '../core/wire/settings'
import type { Verb } from '../core/wire/verb'
import './settings.css'

export const openSettingsMenu = () => openScreen('Gistion', { target: 'content' })

// ---- Screens ----

/** Defines a settings screen. `definition` contains only what this screen doesn't share with the other settings screens. */
export const settingsScreen = (definition: Omit<ScreenDefinition, 'window' | 'section'>) =>
  defineScreen({ textTables: 'general', ...definition, window: 'framed', section: logSection.settings })

/** Returns a guard that only lets users with one of these roles in the account open a screen. Others see the settings menu. */
const requireRole =
  (...roles: string[]): Guard =>
  () => {
    if (roles.includes(currentAccess().role)) {
      // Left over from an earlier screen.
      session.screenParams = ''
      return true
    }
    // The next start of the app chooses the start screen again.
    persistent.startScreen = ''
    openSettingsMenu()
    return false
  }

export const requireAdminOrStaff = requireRole('admin', 'user')
export const requireAdmin = requireRole('admin')

export const settingsHeader = (title: unknown, options: Parameters<typeof pageHeader>[1] = {}) =>
  pageHeader(title, { back: goBack, ...options })

/** A heading for the cards below it, with a picture if there is one. */
export const sectionHeading = (text: unknown, { id, picture }: { id?: string; picture?: ImageUrl } = {}) =>
  html`<h2 id=${id ?? nothing} class="settings_heading">${picture ? iconOrImage(picture, 28) : nothing} <span>${text}</span></h2>`

// ---- Loading ----

/**
 * Requests the settings that the servers have stored. If there are none, opens the settings menu and never resolves. Any
 * response code that isn't in `codes` signs the user out of the account.
 */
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
  /** The id of the element in the save button that shows the state of the request: in progress or refused. */
  stateId?: string
  /** Runs if the servers refuse the change in all attempts. By default, the screen reloads with the stored settings. */
  onRefused?: () => void
}

const retryDelayMs = 200

/**
 * Sends a change, and returns the code of the response. If the servers refuse to save the change, tries again after a short
 * pause. Any unexpected code signs the user out of the account.
 */
export const sendChange = async <V extends Fields>(
  verb: Verb<V>,
  getValues: GetRequestValues<V>,
  { codes = [changedCode], stateId = '', onRefused = reloadScreen }: ChangeOptions = {},
) => {
  const { code } = await ask(verb, getValues, {
    codes,
    otherCode: 'leaveAccount',
    // "ajax" is a spinner, and "off2" the icon for a refused change.
    onAttempt: () => showStateIconById(stateId, 'ajax'),
    onUnexpectedCode: () => {
      showStateIconById(stateId, 'off2')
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
  /** Called when the user taps the button. Calls `send` with a function that returns the values of the request. */
  save: (send: (getValues: GetRequestValues<V>) => Promise<{ outcome: WriteOutcome }>) => Promise<unknown>
  /** By default "Save changes". */
  label?: string
  onSaved?: () => void
}

/** Whether the user has saved the form since the screen opened. */
let isSaved = false

/**
 * A button that saves the form, and shows whether the request is in progress, done or refused. After the first change was
 * saved, the label of the button is "Edit".
 */
export const saveButton = <V extends Fields>({
  verb,
  save,
  label = Lang_txt_G[txtG.saveChanges],
  onSaved,
  onRefused,
}: SaveButtonOptions<V>) => {
  /** Saves the form, and returns the outcome for the button to display. */
  const function_edit_info = async () => {
    await save(async getValues => {
      await sendChange(verb, getValues, { ...saveButtonIds, onRefused })
      // `sendChange` only resolves if the change was saved.
      return { outcome: outcomes.done }
    })
    onSaved?.()
    const changeLabel = () => {
      isSaved = true
      draw()
    }
    // First, the button shows for half a second that the change was saved.
    setTimeout(changeLabel, 500)
    return outcomes.done
  }
  return outcomeButton(isSaved ? Lang_txt_G[txtG.edit] : label, function_edit_info, { ...saveButtonIds, icon: 'check' })
}
