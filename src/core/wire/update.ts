import { rawText, text, yesNo } from './codec'
import { reads } from './verb'

/**
 * Describes the current release. To force all users to update, the servers switch to the install code of a new release as soon
 * as it is available, return that code here, and send a new `TVG`. Without the new `TVG`, older releases only report a failed
 * connection.
 */
export const MiseAjour = reads(
  'RD',
  'MiseAjour',
  { country: text, language: text },
  { installId: text, version: text, wipe: yesNo, link: rawText, note: text, text },
  { hasCode: false, servers: 'install', tokens: 'none', passphrase: 'update' },
)
