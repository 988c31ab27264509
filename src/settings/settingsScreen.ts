// What all settings screens share: the header, the access check, and the way back to the settings menu.
import { html, nothing, type TemplateResult } from 'lit-html'
import { currentAccountIdAndRole } from '../core/account/currentAccount'
import { goBack } from '../core/back'
import { logSection } from '../core/console'
import type { Guard } from '../core/guards'
import { openScreen, reloadScreen, runWhenPressEffectEnds, waitUntilScreenCloses } from '../core/navigation'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { type ImageUrl, iconOrImage, pageHeader, type Tab } from '../core/ui'
import './settings.css'

/** Never resolves, so that the caller doesn't continue. */
export const openSettingsMenu = (): Promise<never> => {
  openScreen('Gistion', { target: 'content' })
  return waitUntilScreenCloses()
}

export const defineSettingsScreen = (definition: Omit<ScreenDefinition, 'window' | 'section'>): ScreenDefinition =>
  defineScreen({ textTables: 'general', ...definition, window: 'framed', section: logSection.settings })

/** Opens the settings menu instead of a screen that the user isn't allowed to see. */
export const redirectToSettingsMenu = (): void => {
  // Without a stored start screen, the next start of the app opens the default one.
  persistent.startScreen = ''
  void openSettingsMenu()
}

const requireRoleAndClearParams = (roles: string[]) => {
  if (!roles.includes(currentAccountIdAndRole().role)) {
    redirectToSettingsMenu()
    return false
  }
  // Clear old screen parameters, so that a later screen doesn't read them by mistake.
  session.screenParams = ''
  return true
}

export const requireAdminOrStaff: Guard = () => requireRoleAndClearParams(['admin', 'user'])
export const requireAdmin: Guard = () => requireRoleAndClearParams(['admin'])

export const settingsHeader = (title: unknown, options: Parameters<typeof pageHeader>[1] = {}): TemplateResult =>
  pageHeader(title, { back: goBack, ...options })

export const settingsGroupHeading = (
  text: unknown,
  { id, picture }: { id?: string; picture?: ImageUrl } = {},
): TemplateResult =>
  html`<h2 id=${id ?? nothing} class="settings_heading">${picture ? iconOrImage(picture, 28) : nothing} <span>${text}</span></h2>`

/** A tap reloads the screen, which then shows this tab with the saved values. */
export const firstTab = (options: Pick<Tab, 'icon' | 'label' | 'active'>): Tab => ({
  ...options,
  id: 'idgoto_p1',
  onTap: () => runWhenPressEffectEnds(reloadScreen),
})
