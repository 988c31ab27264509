// The settings that are stored only on the phone: the language, the theme, and whether to show notifications.
import { html, nothing } from 'lit-html'
import { defaultLanguage } from '../core/constants'
import { Lang_txt_G } from '../core/langjs'
import { languageName } from '../core/langjs/languageName'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { card, select, switchControl } from '../core/ui'
import { languageListCodec } from '../core/wire/choices'
import { defineSettingsScreen, settingsHeader } from './settingsScreen'

// Notifications are on until the user switches them off.
persistent.notifications ??= true

/**
 * Reloads the shell, so that all its frames use the new setting. The shell then reopens this screen. The delay lets the user
 * see that the control has changed.
 */
const reloadShell = (delayMs: number) => openScreen('HomeAplication', { target: 'window', delayMs })

const setLanguage = (language: string) => {
  persistent.language = language
  reloadShell(200)
}

const languageCard = () => {
  const languages = languageListCodec.read(persistent.languages)
  if (!languages.length) return nothing
  // The current language comes first, even if the servers no longer list it.
  const currentKey = persistent.language || defaultLanguage
  const otherLanguages = languages.filter(({ key }) => key !== currentKey)
  return card(
    select({
      id: 'idselectlang',
      label: Lang_txt_G[txtG.language],
      icon: 'globe',
      value: currentKey,
      options: [
        { value: currentKey, label: languageName(currentKey), lang: currentKey },
        ...otherLanguages.map(({ key, label }) => ({ value: key, label, lang: key })),
      ],
      onChange: setLanguage,
    }),
    { id: 'idAfiche_lang' },
  )
}

/** The names under which the themes are stored. */
const themes = { light: 'divor', dark: 'black' }

/** Without a stored theme, the app uses the light one. */
const isDark = () => !['', themes.light].includes(persistent.theme)

const themeSwitch = () =>
  switchControl({
    id: 'id_BTN1_crcl_btn',
    knobId: 'id_BTN1_crcl',
    label: Lang_txt_G[txtG.nightMode],
    checked: isDark(),
    onChange: () => {
      persistent.theme = isDark() ? themes.light : themes.dark
      redrawScreen()
      reloadShell(100)
    },
  })

const notificationSwitch = () =>
  switchControl({
    id: 'id_BTN2_crcl_btn',
    knobId: 'id_BTN2_crcl',
    label: Lang_txt_G[txtG.notifications],
    checked: persistent.notifications ?? true,
    onChange: isOn => {
      persistent.notifications = isOn
      redrawScreen()
    },
  })

export default defineSettingsScreen({
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.generalSettings])}
    ${languageCard()}
    ${card([themeSwitch(), notificationSwitch()])}`,
})
