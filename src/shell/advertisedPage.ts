// One page that an advertisement leads to.
import { html } from 'lit-html'
import { accountScreen, openAccountScreen } from '../core/account'
import { goBack } from '../core/back'
import { handedValues, requireHandOver } from '../core/handOver'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { screen } from '../core/screen'
import { card, emptyState, pageHead, withLineBreaks } from '../core/ui'
import { GOPAGEPUB } from '../core/wire/shell'

let page: { title: string; message: string } | undefined

const leave = () => {
  if (!openAccountScreen(accountScreen.home, 100)) openScreen('HomeAplication_p0', { in: 'content', after: 100 })
}

export default screen({
  window: 'framed',
  guards: [requireHandOver(['PAGEPUB'], leave)],
  waits: true,
  load: async () => {
    const [id = ''] = handedValues()
    const { code, title, message } = await ask(GOPAGEPUB, () => ({ page: id }), { codes: ['1174', '1163'] })
    if (code === '1174') page = { title, message }
  },
  view: () => html`
    ${pageHead(page?.title ?? '', { id: 'divtext_txt1', back: goBack })}
    ${page ? card(html`<p id="divtext_txt2">${withLineBreaks(page.message)}</p>`) : emptyState(Lang_txt[txt.nothingToDisplay])}`,
})
