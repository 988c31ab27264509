import { rawText, text, yesNo } from './codec'
import { reads } from './verb'

/**
 * The servers encrypt most responses with an install code, which each release contains. To force all users to update to
 * a new release, the servers have to:
 * 1. encrypt responses with the install code of the new release,
 * 2. return this code as `installCode`,
 * 3. change `TVG`, a token in each response. Older releases then start the installation again, and ask the user to update.
 *    Without a new `TVG`, they would only report a failed connection.
 */
export const fetchNewestReleaseRequest = reads(
  'RD',
  'MiseAjour',
  { country: text, language: text },
  { installCode: rawText, version: rawText, mustRepeatInstallation: yesNo, link: rawText, note: text, text },
  { hasCode: false, transport: { servers: 'install', tokens: 'none', passphrase: 'update' } },
)
