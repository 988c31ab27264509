// Signs the user in to the appointment site on a computer, by scanning the QR code that the site displays.
import { currentAccountIdAndRole } from '../../core/account/currentAccount'
import { openShell } from '../../core/back'
import { qrScannerScreen } from '../../core/capture/qrScanner'
import { localized } from '../../core/langjs'
import { openScreen } from '../../core/navigation'
import { sendRequest } from '../../core/request/sendRequest'
import { readScreenParams, requireScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { browserLoginCodes, signInBrowserRequest } from '../../core/wire/appointments'

const scanInstructions = {
  fr: 'Placez dans le cadre le code QR que le site de rendez-vous affiche sur votre ordinateur',
  ar: 'ضع داخل الإطار رمز QR الذي يعرضه موقع المواعيد على حاسوبك',
  en: 'Place in the frame the QR code that the appointment site shows on your computer',
}

const checkMarkMs = 500

// The same id as in `appointmentsSection.ts`, which says why it's read only once. Not imported from there, because this screen
// would then load too much script.
const [serviceAccountId = ''] = readScreenParams()

export default qrScannerScreen({
  hint: () => localized(scanInstructions),
  onBackKey: openShell,
  guards: [requireScreenParams(['RENDEZVOUS'], openShell)],
  onText: async (code, show) => {
    await sendRequest(
      signInBrowserRequest,
      () => ({
        user: persistent.userId,
        language: persistent.language,
        practiceId: currentAccountIdAndRole().account,
        account: serviceAccountId,
        name: persistent.userName,
        code,
      }),
      { codes: [browserLoginCodes.loggedIn] },
    )
    show('done')
    // The list of signed-in browsers now contains this one.
    openScreen('HomeAplication_p5-connecteddevices', { target: 'content', delayMs: checkMarkMs })
  },
})
