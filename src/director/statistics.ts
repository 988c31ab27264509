// The director's home: how many people and accounts there are, and what waits for an answer.
import { html } from 'lit-html'
import './director.css'
import { Lang_txt, langCC } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { ask } from '../core/request/ask'
import { defineScreen } from '../core/screen'
import { card, heroCard, type IconName, type ImageUrl, pageHeader, row } from '../core/ui'
import type { Decoded } from '../core/wire/codec'
import { Administration_p1_AutoLoding, countsCodec } from '../core/wire/director'

type Counts = Decoded<typeof countsCodec>

let known: Counts | undefined

const figure = (id: string, of: keyof Counts) =>
  html`<strong id=${id} class="figure">${known ? known[of] || '0' : '…'}</strong>`

const kinds = [
  'fournisseur',
  'bonne_occasion',
  'dentiste',
  'laboratoire_dentaire',
  'orthodontiste',
  'chirurgien_dentiste',
] as const

const accounts = () =>
  kinds.map((kind, at) =>
    row({
      leading: `photo/typeboutique/${kind}.webp` as ImageUrl,
      title: langCC[kind],
      trailing: figure(`txt_v_2_${at + 1}`, kind),
    }),
  )

/** Somebody waits for these: any but none catches the eye. */
const waiting = (lead: IconName, title: string, id: string, of: keyof Counts) =>
  row({ leading: lead, tone: Number(known?.[of]) ? 'orange' : 'grey', title, trailing: figure(id, of) })

export default defineScreen({
  window: 'framed',
  load: async () => {
    const reply = await ask(Administration_p1_AutoLoding, () => ({}), { otherCode: 'leaveAccount' })
    known = reply.counts ?? countsCodec.read('')
  },
  view: () => html`
    ${pageHeader(Lang_txt[txt.managementAndStatistics], { id: 'txt_p_0' })}
    ${heroCard(html`<p id="txt_p_1">${Lang_txt[txt.userCount]}</p>${figure('txt_v_1', 'users')}`)}
    ${card([html`<h2 id="txt_p_2">${Lang_txt[txt.accountCount]}</h2>`, accounts()], { class: 'account_kinds' })}
    ${card([
      waiting('user-check', Lang_txt[txt.activationRequests], 'txt_v_5', 'activations'),
      waiting('megaphone', Lang_txt[txt.publicationRequests], 'txt_v_6', 'ads'),
    ])}`,
})
