// One page that an advertisement leads to.
import { html } from 'lit-html'
import { ask } from '../core/ask'
import { Lang_txt } from '../core/langjs'
import { openNamed, openScreen } from '../core/navigation'
import { handOver, screen } from '../core/screen'
import { session } from '../core/stores'
import { card, emptyState, pageHead } from '../core/ui'
import { GOPAGEPUB } from '../core/wire/shell'
import { goHome } from './startScreens'

let page: { title: string; message: string } | undefined

const leave = () => {
  const options = { in: 'content', after: 100 } as const
  if (!openNamed(`HomeAplication${session.PAGE_GENERALTYPE}p1`, options)) openScreen('HomeAplication_p0', options)
}

export default screen({
  window: 'framed',
  checks: [handOver(['PAGEPUB'], leave)],
  waits: true,
  load: async () => {
    const [, id = ''] = session.PAGE_TempValue.split('<@@>')
    const { code, title, message } = await ask(GOPAGEPUB, () => ({ page: id }), { codes: ['1174', '1163'] })
    if (code === '1174') page = { title, message }
  },
  view: () => html`
    ${pageHead(page?.title ?? '', { id: 'divtext_txt1', back: goHome })}
    ${page ? card(html`<p id="divtext_txt2">${page.message}</p>`) : emptyState(Lang_txt[255])}`,
})
