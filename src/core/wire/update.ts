import { raw, text, yes } from './notation'
import { reads } from './verb'

/** What the person is told of a new release. */
export const MiseAjour = reads(
  'RD',
  'MiseAjour',
  { country: text, language: text },
  { installId: text, version: text, wipe: yes, link: raw, note: text, text },
  { coded: false, servers: 'install', tokens: 'none', passphrase: 'update' },
)
