// The request to join an account as staff. Not in `accounts.ts`, to keep its screen's script small: this screen also loads the
// QR code reader.
import { text } from './codec'
import { writesOnce } from './verb'

export const joinAccountCodes = { joined: '1169', unknownInvitation: '1168' } as const

export const joinAccountRequest = writesOnce(
  'RD',
  'Gistion_CompteGeneral_VirificationQR',
  { user: text, language: text, invitation: text },
  {},
)
