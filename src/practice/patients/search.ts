// Finds a patient by name, from the third letter on.
import { html, nothing } from 'lit-html'
import { ask } from '../../core/ask'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import { draw, screen } from '../../core/screen'
import { emptyState, field, iconButton, pageHead, stateIcon } from '../../core/ui'
import { DENTISTEPATIENT_listRecherche, type Invitation } from '../../core/wire/patients'
import { fromHome, goHome, invitationCard, patientTabs } from './service'

const fewest = 3
const most = 40

let name = ''
let found: Invitation[] | undefined
/** Answers come in any order; only the one to what stands there now counts. */
let latest = 0
let searching = false

const function_recherche = async () => {
  latest++
  const search = latest
  const isLatest = () => search === latest
  searching = name.length >= fewest
  if (!searching) found = undefined
  draw()
  if (!searching) return
  const reply = await ask(DENTISTEPATIENT_listRecherche, () => ({ name }), { before: isLatest, logged: false })
  if (!isLatest()) return
  searching = false
  found = reply.patients
  draw()
}

const patient = (of: Invitation) =>
  invitationCard(of, { title: of.name, text: html`${of.phone}<br>${of.date}` }, [
    iconButton('info', Lang_txt[205], () => {}, { unavailable: true }),
    iconButton('receipt', Lang_txt[450], () => {}, { unavailable: true }),
  ])

const results = () => {
  if (!found) return emptyState('')
  return found.length ? found.map(patient) : emptyState(Lang_txt_G[207])
}

export default screen({
  window: 'framed',
  checks: [fromHome],
  view: () => html`
    ${patientTabs('recherche')}
    ${pageHead(Lang_txt[454], {
      back: goHome,
      actions: html`<span id="idbtnMSG" role="status">${searching ? stateIcon('ajax2') : nothing}</span>`,
    })}
    ${field({
      id: 'idname',
      label: Lang_txt[455],
      type: 'search',
      icon: 'search',
      placeholder: Lang_txt[455],
      value: name,
      maxlength: most,
      onInput: typed => {
        name = typed.slice(0, most)
        void function_recherche()
      },
    })}
    <div id="listcomptegene_list" aria-live="polite">${results()}</div>`,
})
