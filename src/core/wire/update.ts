import { rawText, text, yesNo } from './codec'
import { reads } from './verb'

/**
 * Describes the current release. To end all older ones, the servers switch to the install code of the new release when it is
 * available, return the same code here, and send a new `TVG`. Without the new `TVG`, older releases only report a failed
 * connection.
 */
export const MiseAjour = reads(
  'RD',
  'MiseAjour',
  { country: text, language: text },
  { installId: text, version: text, wipe: yesNo, link: rawText, note: text, text },
  { hasCode: false, servers: 'install', tokens: 'none', passphrase: 'update' },
)
