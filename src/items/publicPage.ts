// The public page of an item: its content, buttons to contact the author, and a way to report the item.
import { html, nothing } from 'lit-html'
import './items.css'
import { isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { publisherTab } from '../core/account/publisherMenu'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { redirectDelayMs, waitUntilScreenCloses } from '../core/navigation'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { mainWindow } from '../core/shell'
import { button, labelWithScreenReaderText, loadingMessage, pageFooter, pageHeader } from '../core/ui'
import { fromAdvertisement, fromNotification, requireItemsSectionAccess, requireSelectedItem } from './guards'
import { openSectionHome, selectedItemId } from './navigation'
import type { CompletePublication, Publication } from './publication'
import type { PublicItem } from './publicItems'
import { createReportSection } from './reportSection'
import { explainUnavailableItem } from './unavailableItem'

const callLabel = { fr: 'Appeler', ar: 'اتصال', en: 'Call' }

const contactButtons = ({ title, phone, whatsapp }: PublicItem) => {
  const message = encodeURIComponent(`${Lang_txt[txt.interestedInAd]}\n\n\n ${title}`)
  const callButton = () =>
    button(localized(callLabel), () => mainWindow().phonecall_globalfonction(phone), { icon: 'phone' })
  const whatsappButton = () =>
    button(Lang_txt_G[txtG.whatsapp], () => mainWindow().whatsapp_globalfonction(whatsapp, message), {
      kind: phone ? 'secondary' : 'primary',
      icon: 'whatsapp',
    })
  return pageFooter(html`
    <div class="pair">${phone ? callButton() : nothing} ${whatsapp ? whatsappButton() : nothing}</div>`)
}

/** Never resolves, so that the page doesn't finish loading without the item. */
const leaveDeletedItem = (publication: Publication) => {
  explainUnavailableItem()
  openSectionHome(publication, redirectDelayMs)
  return waitUntilScreenCloses()
}

const itemFooter = (item: PublicItem | undefined) => {
  if (isGuest()) return guestFooter()
  return item && (item.phone || item.whatsapp) ? contactButtons(item) : nothing
}

export const publicItemScreen = (publication: CompletePublication): ScreenDefinition => {
  const { kind, place } = publication
  const { publicItems } = kind
  const id = selectedItemId()
  let item: PublicItem | undefined
  const renderReportSection = createReportSection(reason => publicItems.report(id, reason))

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.all),
    guards: [
      ...(place.publicPageGuard ? [place.publicPageGuard] : []),
      requireSelectedItem(publication, fromNotification, fromAdvertisement),
      requireItemsSectionAccess(publication),
    ],
    load: async () => {
      item = await publicItems.loadItem(id)
      if (!item) await leaveDeletedItem(publication)
    },
    view: () => {
      const section = publicItems.title()
      const title = item ? labelWithScreenReaderText(section, item.title) : section
      return html`
        ${pageHeader(title, { id: 'txt_nameclass', back: goBack })}
        ${item ? [publicItems.pageContent(item, place), isGuest() ? nothing : renderReportSection()] : loadingMessage()}
        ${itemFooter(item)}`
    },
  })
}
