// Shows that a setting isn't available yet.
import { emptyState, uiText } from '../core/ui'
import { defineSettingsScreen, settingsHeader } from './settingsScreen'

export default defineSettingsScreen({
  view: () => [settingsHeader(uiText('unavailable')), emptyState('')],
})
