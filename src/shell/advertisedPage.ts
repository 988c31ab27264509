// A page that an advertisement opens.
import { html, nothing } from 'lit-html'
import { openFirstSection } from '../core/account/accountScreens'
import { goBack } from '../core/back'
import { redirectDelayMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { readScreenParams, requireScreenParams } from '../core/screenParams'
import { card, lineBreaksToHtml, pageHeader } from '../core/ui'
import { nothingFoundCode, successCode } from '../core/wire/responseCodes'
import { fetchAdvertisedPageRequest } from '../core/wire/shell'

/** Empty if the servers no longer have the page. */
let page = { title: '', message: '' }

export default defineScreen({
  window: 'framed',
  guards: [requireScreenParams(['PAGEPUB'], () => openFirstSection(redirectDelayMs))],
  isHiddenUntilLoaded: true,
  load: async () => {
    const [id = ''] = readScreenParams()
    page = await sendRequest(fetchAdvertisedPageRequest, () => ({ page: id }), {
      codes: [successCode, nothingFoundCode],
    })
  },
  view: () => html`
    ${pageHeader(page.title, { id: 'divtext_txt1', back: goBack })}
    ${page.message ? card(html`<p id="divtext_txt2">${lineBreaksToHtml(page.message)}</p>`) : nothing}`,
})
