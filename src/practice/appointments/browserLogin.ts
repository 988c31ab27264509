// Signs the user in to the appointment site on a computer, by scanning the QR code that the site displays.
import { currentAccountIdAndRole } from '../../core/account/currentAccount'
import { openShell } from '../../core/back'
import { qrScannerScreen } from '../../core/capture/qrScanner'
import { openScreen } from '../../core/navigation'
import { sendRequest } from '../../core/request/sendRequest'
import { readScreenParams, requireScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { browserLoginCodes, signInBrowserRequest } from '../../core/wire/appointments'

const checkMarkMs = 500

// Not imported from `appointmentsSection.ts`, because this screen would then load too much script.
const [serviceAccountId = ''] = readScreenParams()

export default qrScannerScreen({
  onBackKey: openShell,
  guards: [requireScreenParams(['RENDEZVOUS'], openShell)],
  onText: async (code, showState) => {
    showState('busy')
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
    showState('done')
    // The list of signed-in browsers now contains this one.
    openScreen('HomeAplication_p5-connecteddevices', { target: 'content', delayMs: checkMarkMs })
  },
})
