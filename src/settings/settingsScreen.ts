// What the settings screens share.
import { html, nothing, type TemplateResult } from 'lit-html'
import { currentAccountIdAndRole } from '../core/account/currentAccount'
import { goBack } from '../core/back'
import { logSection } from '../core/console'
import type { Guard } from '../core/guards'
import { openScreen, reloadScreen, runWhenPressEffectEnds, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { type ImageUrl, iconOrImage, pageHeader, type Tab } from '../core/ui'
import type { Codec } from '../core/wire/codec'
import { nothingFoundCode } from '../core/wire/responseCodes'
import { settingsFoundCode } from '../core/wire/settings'
import type { Verb } from '../core/wire/verb'
import './settings.css'

export const defineSettingsScreen = (definition: Omit<ScreenDefinition, 'window' | 'section'>): ScreenDefinition =>
  defineScreen({ textTables: 'general', ...definition, window: 'framed', section: logSection.settings })

/** Never resolves, so that the caller doesn't continue. */
export const openSettingsMenu = (): Promise<never> => {
  openScreen('Gistion', { target: 'content' })
  return waitUntilScreenCloses()
}

// ---- Who may open the screen ----

/** Opens the settings menu instead of a screen that the user isn't allowed to see. */
export const requireAccess =
  (hasAccess: () => boolean): Guard =>
  () => {
    if (hasAccess()) {
      // Clear old screen parameters, so that a later screen doesn't read them by mistake.
      session.screenParams = ''
      return true
    }
    // Without a stored start screen, the next start of the app opens the default one.
    persistent.startScreen = ''
    void openSettingsMenu()
    return false
  }

const hasRole = (...roles: string[]) => roles.includes(currentAccountIdAndRole().role)

export const requireAdminOrStaff = requireAccess(() => hasRole('admin', 'user'))
export const requireAdmin = requireAccess(() => hasRole('admin'))

// ---- Loading ----

/** If the servers have no such settings, opens the settings menu instead, and never resolves. */
export const fetchSettingsOrOpenMenu = async <Settings>(
  verb: Verb<Record<never, never>, { record: Codec<Settings | undefined> }>,
  codes = [settingsFoundCode, nothingFoundCode],
): Promise<NonNullable<Settings>> => {
  // After a response code that isn't in `codes`, the app leaves the account.
  const { record } = await sendRequest(verb, () => ({}), { codes, unexpectedCodeAction: 'leaveAccount' })
  return record ?? openSettingsMenu()
}

// ---- Parts of the view ----

export const settingsHeader = (title: unknown, options: Parameters<typeof pageHeader>[1] = {}): TemplateResult =>
  pageHeader(title, { back: goBack, ...options })

export const settingsGroupHeading = (
  text: unknown,
  { id, picture }: { id?: string; picture?: ImageUrl } = {},
): TemplateResult =>
  html`<h2 id=${id ?? nothing} class="settings_heading">${picture ? iconOrImage(picture, 28) : nothing} <span>${text}</span></h2>`

/** The screen opens on this tab, so a tap just reloads it. */
export const firstTab = (options: Pick<Tab, 'icon' | 'label' | 'active'>): Tab => ({
  ...options,
  id: 'idgoto_p1',
  onTap: () => runWhenPressEffectEnds(reloadScreen),
})
