// Shows the address of the practice's public page.
import { html } from 'lit-html'
import { openExternalPage } from '../../core/device/links'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { openScreen, pressEffectMs } from '../../core/navigation'
import { button, card, loadingMessage, tapHandlerWithPressEffect } from '../../core/ui'
import { fetchPublicPageAddressRequest } from '../../core/wire/appointments'
import { appointmentsHeader, defineAppointmentsScreen, fetchFromAppointmentService } from './appointmentsSection'

let address = ''

const openPublicPage = tapHandlerWithPressEffect(() => setTimeout(openExternalPage, pressEffectMs, `http://${address}`))

const addressCard = () =>
  card(
    html`
      <h2 id="txt_websitelink">${Lang_txt[txt.pageLink]}</h2>
      ${button(html`<bdi>${address}</bdi>`, openPublicPage, { id: 'idlist_websitelink', icon: 'link' })}`,
    { id: 'page_websitelink' },
  )

export default defineAppointmentsScreen({
  load: async () => {
    address = (await fetchFromAppointmentService(fetchPublicPageAddressRequest)).content
    // Without a public page, return to the start screen of the section.
    if (!address) openScreen('HomeAplication_p5', { target: 'content', delayMs: pressEffectMs })
  },
  view: () => [appointmentsHeader('websitelink'), address ? addressCard() : loadingMessage()],
})

// Exported under the name that the platform's documentation uses.
export { openPublicPage as fonction_sitego }
