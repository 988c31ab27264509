// Shows the address of the practice's public page.
import { html } from 'lit-html'
import { openExternalPage } from '../../core/device/links'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { openScreen, pressEffectMs, waitUntilScreenCloses } from '../../core/navigation'
import { button, card, tapHandlerWithPressEffect } from '../../core/ui'
import { fetchPublicPageAddressRequest } from '../../core/wire/appointments'
import { successCode } from '../../core/wire/responseCodes'
import { defineAppointmentsScreen, fetchFromAppointmentService } from './appointmentsSection'

let address: string | undefined

const fonction_sitego = tapHandlerWithPressEffect(() =>
  setTimeout(openExternalPage, pressEffectMs, `http://${address}`),
)

export default defineAppointmentsScreen({
  name: 'websitelink',
  load: async () => {
    const { code, content } = await fetchFromAppointmentService(fetchPublicPageAddressRequest)
    if (code !== successCode) {
      // The practice has no public page yet, so return to the start screen of the section.
      openScreen('HomeAplication_p5', { target: 'content', delayMs: pressEffectMs })
      return waitUntilScreenCloses()
    }
    address = content
  },
  view: () =>
    address &&
    card(
      html`
        <h2 id="txt_websitelink">${Lang_txt[txt.pageLink]}</h2>
        ${button(html`<bdi>${address}</bdi>`, fonction_sitego, { id: 'idlist_websitelink', icon: 'link' })}`,
      { id: 'page_websitelink' },
    ),
})
