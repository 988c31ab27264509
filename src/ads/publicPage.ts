// The page of a published ad, with buttons to contact its author, and a way to report it.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { goBack } from '../core/back'
import { capitalize } from '../core/formats/strings'
import { requireSectionToBeOpen } from '../core/guards'
import { Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { redirectDelayMs, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import { mainWindow } from '../core/shell'
import { clearListCache } from '../core/storage/listCache'
import {
  button,
  buttonWithStatus,
  card,
  labelWithScreenReaderText,
  loadingMessage,
  notice,
  pageFooter,
  pageHeader,
  select,
} from '../core/ui'
import type { Ad } from '../core/wire/ads'
import { outcomes } from '../core/wire/codec'
import {
  deselectItemAndGoBack,
  fromAdvertisement,
  fromNotification,
  openSectionHome,
  requireItemsSectionAccess,
  requireSelectedItem,
  selectedItemId,
} from '../items/navigation'
import { publisherTab } from '../items/publisherMenu'
import { authorDetail, detailsCard } from './adDetails'
import type { AdPublication, AdRequests } from './adPublication'

export const publicAdScreen = (publication: AdPublication): ScreenDefinition => {
  const { kind, place } = publication
  const id = selectedItemId()
  let ad: Ad | undefined

  const adView = (ad: Ad) => [
    kind.mainContent(ad),
    detailsCard(ad, [
      ...(place.isForAdvertisers ? [authorDetail(ad)] : []),
      { label: Lang_txt[txt.adEndDate], value: ad.end, id: 'txt_dateDell' },
    ]),
    isGuest() ? nothing : reportSection(kind.requests, id),
  ]

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.all),
    guards: [
      // The platform can switch off this kind of ad for laboratories and practices.
      requireSectionToBeOpen(() => place.isForAdvertisers || kind.settings().enabled),
      requireSelectedItem(publication, fromNotification, fromAdvertisement),
      requireItemsSectionAccess(publication),
    ],
    load: async () => {
      const response = await sendRequest(kind.requests.fetchPublished, () => ({ id }))
      ad = response.ad
      if (ad) return
      // The cached list still contains the deleted ad.
      clearListCache()
      openSectionHome(publication, redirectDelayMs)
      // The page must not finish loading without the ad.
      await waitUntilScreenCloses()
    },
    view: () => {
      const section = kind.title()
      const title = ad ? labelWithScreenReaderText(section, ad.title) : section
      return html`
        ${pageHeader(title, { id: 'txt_nameclass', back: goBack })}
        ${ad ? adView(ad) : loadingMessage()}
        ${footer(ad)}`
    },
  })
}

// ---- Contacting the author ----

const footer = (ad?: Ad) => {
  if (isGuest()) return guestFooter()
  return ad && (ad.phone || ad.whatsapp) ? contactButtons(ad) : nothing
}

const callLabel = { fr: 'Appeler', ar: 'اتصال', en: 'Call' }

const contactButtons = ({ title, phone, whatsapp }: Ad) => {
  const message = encodeURIComponent(`${Lang_txt[txt.interestedInAd]}\n\n\n ${title}`)
  const callButton = () => button(localized(callLabel), () => mainWindow().dialNumber(phone), { icon: 'phone' })
  const whatsappButton = () =>
    button(Lang_txt_G[txtG.whatsapp], () => mainWindow().openWhatsApp(whatsapp, message), {
      kind: 'secondary',
      icon: 'whatsapp',
    })
  return pageFooter(html`
    <div class="pair">${phone ? callButton() : nothing} ${whatsapp ? whatsappButton() : nothing}</div>`)
}

// ---- Reporting the ad ----

const reportTexts = {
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

let reportStep: 'closed' | 'selectingReason' | 'sent' = 'closed'
/** A key of `reportReasons`. */
let reportReason = '1'

const goToReportStep = (step: typeof reportStep) => {
  reportStep = step
  redrawScreen()
}

const reportSection = (requests: AdRequests, id: string) => {
  const { report: label, send } = localized(reportTexts)
  if (reportStep === 'sent') return notice(Lang_txt[txt.reportSent], 'green')
  if (reportStep === 'closed') {
    return button(label, () => goToReportStep('selectingReason'), { id: 'idWarning', kind: 'quiet', icon: 'alert' })
  }
  const report = async () => (await sendRequest(requests.report, () => ({ id, reason: reportReason }))).outcome
  return card([
    select({
      id: 'imput_WarningMSG',
      label,
      value: reportReason,
      options: Object.entries(reportReasons()).map(([value, text]) => ({ value, label: capitalize(text) })),
      onChange: reason => {
        reportReason = reason
      },
    }),
    buttonWithStatus(send, report, {
      id: 'idSaveGo',
      stateId: 'STATE_Btn_idSaveGo',
      icon: 'send',
      doneDisplayMs: 0,
      // After a refusal, the user can try again.
      afterOutcome: {
        [outcomes.done]: () => goToReportStep('sent'),
        // The ad has been deleted in the meantime.
        [outcomes.nothingToDo]: deselectItemAndGoBack,
      },
    }),
  ])
}
