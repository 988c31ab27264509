// What the phone itself keeps: the language, the theme, and whether notifications are shown.
import { html, nothing } from 'lit-html'
import { Divor_lang } from '../core/constants'
import { Function_Lang_List, Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { draw } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { card, labelWithContext, select, toggleSwitch } from '../core/ui'
import { languageListCodec } from '../core/wire/choices'
import { accountKindListCodec } from '../core/wire/enteredAccount'
import { translateKind } from '../core/wire/kindWords'
import { settingsHead, settingsScreen } from './settingsScreen'

persistent.notifications ||= 'on'

/** The row that leads here has the name of all settings. */
const ofApp = { fr: 'application', ar: 'التطبيق', en: 'app' }

/** The shell and all that stands in it are drawn anew, and the person comes back here. */
const restart = (after: number) => openScreen('HomeAplication', { target: 'window', delayMs: after })

const speak = (language: string) => {
  persistent.language = language
  // The sign-in brought these words in the language of that time.
  persistent.accountKinds = accountKindListCodec.write(
    accountKindListCodec.read(persistent.accountKinds).map(kind => ({
      ...kind,
      label: translateKind(kind.kind, language) ?? kind.label,
    })),
  )
  restart(200)
}

const languages = () => {
  const current = persistent.language || Divor_lang
  const offered = languageListCodec.read(persistent.languages)
  if (!offered.length) return nothing
  const chosen = offered.find(({ key }) => key === current)
  const others = offered
    .filter(({ key }) => key !== current)
    .map(({ key: value, label }) => ({ value, label, lang: value }))
  return card(
    select({
      id: 'idselectlang',
      label: Lang_txt_G[txtG.language],
      icon: 'globe',
      value: current,
      options: [{ value: current, label: chosen?.label ?? Function_Lang_List(current), lang: current }, ...others],
      onChange: speak,
    }),
    { id: 'idAfiche_lang' },
  )
}

const isDark = () => !['', 'divor'].includes(persistent.theme)

export default settingsScreen({
  view: () => html`
    ${settingsHead(labelWithContext(Lang_txt_G[txtG.generalSettings], localized(ofApp)))}
    ${languages()}
    ${card([
      toggleSwitch({
        id: 'id_BTN1_crcl_btn',
        knobId: 'id_BTN1_crcl',
        label: Lang_txt_G[txtG.nightMode],
        checked: isDark(),
        onChange: () => {
          persistent.theme = isDark() ? 'divor' : 'black'
          draw()
          restart(100)
        },
      }),
      toggleSwitch({
        id: 'id_BTN2_crcl_btn',
        knobId: 'id_BTN2_crcl',
        label: Lang_txt_G[txtG.notifications],
        checked: persistent.notifications === 'on',
        onChange: on => {
          persistent.notifications = on ? 'on' : 'off'
          draw()
        },
      }),
    ])}`,
})
