// Confirms a delivery: the user scans the order's QR code, which the courier shows them.
import { openShell } from '../core/back'
import { qrScannerScreen } from '../core/capture/qrScanner'
import type { Guard } from '../core/guards'
import { localized } from '../core/langjs'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { outcomes } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { confirmDeliveryRequest } from '../core/wire/store'

/** From the list of orders. Undefined if the value belongs to another screen. */
const [, orderId] = (sessionStorage.getItem('PAGE_TempValue') ?? '').split('VENTACHATLIVRAISON<@@>')

const resultDurationMs = 2000

const words = {
  fr: { unknown: 'Ce code n’existe pas', failed: 'La livraison n’a pas été confirmée' },
  ar: { unknown: 'هذا الرمز غير موجود', failed: 'لم يتم تأكيد الاستلام' },
  en: { unknown: 'This code doesn’t exist', failed: 'The delivery wasn’t confirmed' },
}

const requireOrder: Guard = () => {
  if (orderId !== undefined) return true
  openShell()
  return false
}

export default qrScannerScreen({
  onBackKey: openShell,
  guards: [requireOrder],
  onText: async (scannedId, showState) => {
    if (scannedId !== orderId) return reloadScreen(resultDurationMs)
    const { code, outcome } = await sendRequest(confirmDeliveryRequest, () => ({ id: scannedId }), {
      // This screen displays refusals itself.
      codes: () => true,
      // The shell opens the list of orders again, which shows whether the delivery is confirmed.
      fallback: openShell,
    })
    if (code !== successCode) return openShell(resultDurationMs)
    if (outcome === outcomes.done) {
      showState('done')
      return openShell(resultDurationMs)
    }
    const { unknown, failed } = localized(words)
    showState('refused', outcome === outcomes.nothingToDo ? unknown : failed)
    reloadScreen(resultDurationMs)
  },
})
