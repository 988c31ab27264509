import type { TemplateResult } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { persistent } from '../core/storage/stores'
import { segmentedControl, select } from '../core/ui'
import type { InstallChoices } from './installChoices'

/** Lets the user select a language. The first installation screen reloads to show it. */
export const languageControl = ({ languages, language, sentPosition }: InstallChoices): TemplateResult => {
  const control = languages.length > 4 ? select : segmentedControl
  return control({
    id: 'idselectlang',
    label: Lang_txt_G[txtG.chooseLanguage],
    options: languages.map(({ key, label }) => ({ value: key, label, lang: key })),
    value: language,
    onChange: selected => {
      persistent.language = selected
      // Deleted when the servers had received it. Without it, the reloaded screen would ask for the location again.
      persistent.position = sentPosition
      reloadScreen(200)
    },
  })
}
