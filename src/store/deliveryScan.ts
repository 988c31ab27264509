// At the door: the courier shows the code of the order, and the person takes the delivery by scanning it.
import { onBackKeyDown3 } from '../core/back'
import { qrScannerScreen } from '../core/capture/qrScanner'
import { localized } from '../core/langjs'
import { openScreen, reopen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { Mirvale_list_Stors_Produit_ListcommandProduitQR } from '../core/wire/store'
import { handedOrderId } from './delivery'

const order = handedOrderId()

const shown = 2000

const words = {
  fr: { unknown: 'Ce code n’existe pas', failed: 'Une erreur s’est produite pendant la modification' },
  ar: { unknown: 'هذا الرمز غير موجود', failed: 'حدث خطأ أثناء التعديل' },
  en: { unknown: 'This code doesn’t exist', failed: 'An error occurred during the change' },
}

export default qrScannerScreen({
  backKey: onBackKeyDown3,
  guards: [
    () => {
      if (order !== undefined) return true
      openScreen('HomeAplication')
      return false
    },
  ],
  onText: async (text, { show, stop }) => {
    if (text !== order) {
      show('img/webp/imgscan_last.webp')
      return reopen(shown)
    }
    const { code, outcome } = await ask(Mirvale_list_Stors_Produit_ListcommandProduitQR, () => ({ id: text }), {
      codes: 'any',
      anyState: true,
      seenOn: 'HomeAplication_p2_HistoryListCommand',
    })
    if (code === '1174' && outcome !== 'ON') {
      show('img/webp/imgscan_last.webp', localized(words)[outcome === 'ERROR' ? 'unknown' : 'failed'])
      return reopen(shown)
    }
    show(code === '1174' ? 'img/webp/imgscan_check.png' : 'img/webp/imgscan_last.webp')
    setTimeout(() => {
      stop()
      openScreen('HomeAplication')
    }, shown)
  },
})
