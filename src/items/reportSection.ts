// The part of an item's public page where users report the item: a button, then a form, and finally a confirmation.
import { html } from 'lit-html'
import { capitalize } from '../core/formats/strings'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { redrawScreen } from '../core/screen'
import { button, buttonWithStatus, card, notice, select } from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import { showItemUnavailableAndGoBack } from './unavailableItem'

const texts = {
  fr: { report: 'Signaler', send: 'Envoyer' },
  ar: { report: 'إبلاغ', send: 'إرسال' },
  en: { report: 'Report', send: 'Send' },
}

/** The keys are the servers' codes. */
const reportReasons = () => ({
  1: Lang_txt[txt.inaccurateImage],
  2: Lang_txt[txt.invalidPhoneNumber],
  3: Lang_txt[txt.fakeAd],
  4: Lang_txt[txt.wrongPrice],
})

/** Returns a function that renders the current step. `sendReason` gets a key of `reportReasons`. */
export const createReportSection = (sendReason: (reason: string) => Promise<{ outcome: WriteOutcome }>) => {
  let reportStep: 'closed' | 'selectingReason' | 'sent' = 'closed'
  let reason = '1'

  const openReportForm = () => {
    reportStep = 'selectingReason'
    redrawScreen()
    document.getElementById('idSaveGo')?.scrollIntoView({ block: 'center' })
  }

  const sendReport = async () => {
    const { outcome } = await sendReason(reason)
    if (outcome === outcomes.done) {
      reportStep = 'sent'
      redrawScreen()
    }
    return outcome
  }

  const reportForm = () => {
    const { report: label, send } = localized(texts)
    const form = card([
      select({
        id: 'imput_WarningMSG',
        label,
        value: reason,
        options: Object.entries(reportReasons()).map(([value, text]) => ({ value, label: capitalize(text) })),
        onChange: value => {
          reason = value
        },
      }),
      buttonWithStatus(send, sendReport, {
        id: 'idSaveGo',
        stateId: 'STATE_Btn_idSaveGo',
        icon: 'send',
        // The outcome is `nothingToDo` if the item has been deleted in the meantime.
        afterOutcome: { [outcomes.nothingToDo]: showItemUnavailableAndGoBack },
      }),
    ])
    // `data-first` keeps advertisements from opening while the user fills in the form.
    return html`<div data-first>${form}</div>`
  }

  return () => {
    if (reportStep === 'sent') return notice(Lang_txt[txt.reportSent], 'green')
    if (reportStep === 'selectingReason') return reportForm()
    return button(localized(texts).report, openReportForm, { id: 'idWarning', kind: 'quiet', icon: 'alert' })
  }
}
