// Stands where a section isn't ready yet.
import { html } from 'lit-html'
import { Divor_lang } from '../core/constants'
import { screen } from '../core/screen'
import { persistent } from '../core/stores'
import { emptyState } from '../core/ui'

const texts: Record<string, string> = {
  fr: 'Cette rubrique est en cours de construction. Elle arrive bientôt.',
  ar: 'هذا القسم قيد الإنشاء. سيكون متاحًا قريبًا.',
  en: 'This section is being built. It will be here soon.',
}

export default screen({
  window: 'framed',
  tables: 'none',
  view: () => html`${emptyState(texts[persistent.LSL_CG_lang] ?? texts[Divor_lang] ?? '')}`,
})
