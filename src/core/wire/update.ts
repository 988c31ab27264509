import { rawText, text, yesNo } from './codec'
import { reads } from './verb'

/**
 * What the person is told of a new release. To end the older ones, servers change to its install code once people can get
 * it, give that code here, too, and announce a new `TVG`: without that, older ones only see a broken connection.
 */
export const MiseAjour = reads(
  'RD',
  'MiseAjour',
  { country: text, language: text },
  { installId: text, version: text, wipe: yesNo, link: rawText, note: text, text },
  { coded: false, servers: 'install', tokens: 'none', passphrase: 'update' },
)
