// Verifies new phones: with codes for the phone number and the e-mail address, and with a QR code for the phone itself.
import { randomInt } from 'node:crypto'
import {
  codeResentCode,
  fetchInstallQrCodeRequest,
  installQrCodes,
  mailVerificationCodes,
  phoneVerificationCodes,
  qrTimeCodec,
  resendEmailCodeRequest,
  resendSmsCodeRequest,
  sendEmailCodeRequest,
  sendSmsCodeRequest,
} from '../../src/core/wire/install'
import { type Context, publicAccess, registerHandler, writeFailedResponse } from '../handlers'
import type { Requester } from '../requesters'
import { terminalCommands } from '../terminal'

/** The QR code that a new phone displays. The phone can be used once the code has been activated. */
interface PhoneQrCode {
  id: string
  device: string
  active: boolean
}

export interface VerificationData {
  /** When each blocked phone number or e-mail address can be used again, or '' if the block is permanent. */
  blockEnds: Record<string, string>
  /** The verification code that was sent to each phone number and e-mail address. */
  codes: Record<string, string>
  /** The QR codes that new phones display. */
  qrCodes: PhoneQrCode[]
}

/** After this time, a user may request another code. */
const secondsToNextCode = '30'

export const createVerificationCode = (): string => String(randomInt(10_000)).padStart(4, '0')

/** The response codes for sending a verification code. They differ between phone numbers and e-mail addresses. */
interface SendingCodes {
  sent: string
  blocked: string
  blockedForNow: string
}

const sendCode =
  (responseCodes: SendingCodes) =>
  ({ contact }: { contact: string }, { world, showMessage }: Context<Requester>) => {
    const { blockEnds, codes } = world.installation
    if (Object.hasOwn(blockEnds, contact)) {
      const blockEnd = blockEnds[contact]!
      const code = blockEnd ? responseCodes.blockedForNow : responseCodes.blocked
      return { code, sentCodeOrBlockEnd: blockEnd, wait: '' }
    }
    // If the response was lost, the app repeats the request and gets the same code.
    codes[contact] ??= createVerificationCode()
    const sentCode = codes[contact]
    // The local platform sends no SMS or e-mail, so it only displays the code in the terminal.
    showMessage(`Code for ${contact}: ${sentCode}`)
    // The response contains the code, because the app itself checks what the user enters.
    return { code: responseCodes.sent, sentCodeOrBlockEnd: sentCode, wait: secondsToNextCode }
  }

const resendCode = ({ contact }: { contact: string }, { world, showMessage }: Context<Requester>) => {
  const { codes } = world.installation
  if (!Object.hasOwn(codes, contact)) return writeFailedResponse
  showMessage(`Code for ${contact}: ${codes[contact]}`)
  return { code: codeResentCode, wait: secondsToNextCode }
}

registerHandler(sendSmsCodeRequest, publicAccess, sendCode(phoneVerificationCodes))
registerHandler(sendEmailCodeRequest, publicAccess, sendCode(mailVerificationCodes))
registerHandler(resendSmsCodeRequest, publicAccess, resendCode)
registerHandler(resendEmailCodeRequest, publicAccess, resendCode)

// The phone repeats this request until the code is activated.
registerHandler(fetchInstallQrCodeRequest, publicAccess, ({ device }, { world, showMessage }) => {
  const { qrCodes } = world.installation
  const existing = qrCodes.find(qrCode => qrCode.device === device)
  const qrCode = existing ?? { device, id: String(qrCodes.length + 1), active: false }
  if (!existing) {
    qrCodes.push(qrCode)
    showMessage('A phone shows its QR code. Type "qr" to activate it.')
  }

  const responseCode = () => {
    if (qrCode.active) return installQrCodes.activated
    return existing ? installQrCodes.renewed : installQrCodes.created
  }
  return {
    code: responseCode(),
    id: qrCode.id,
    // Makes each QR code different.
    key: createVerificationCode(),
    time: qrTimeCodec.write({ made: String(Math.floor(Date.now() / 1000)), refresh: '10' }),
  }
})

terminalCommands.add('qr', 'activates the QR codes that new phones show', ({ world }) => {
  const inactive = world.installation.qrCodes.filter(({ active }) => !active)
  for (const qrCode of inactive) qrCode.active = true
  return inactive.length ? 'Activated.' : 'No phone shows a QR code.'
})
