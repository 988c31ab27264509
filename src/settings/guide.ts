// Questions and answers for what an account can do, and films. One answer is open at a time.
import { html, nothing } from 'lit-html'
import { currentAccount, isGuest } from '../core/account'
import { type AppSection, appSections } from '../core/appSections'
import { openExternalPage } from '../core/device/links'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { ask } from '../core/request/ask'
import { draw } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { card, emptyState, icon, loadingState, scrollToOpenedPart, withLtrNumbers } from '../core/ui'
import { practiceKinds, professionalKinds } from '../core/wire/professions'
import {
  appointmentRights,
  jobRights,
  laboratoryRights,
  secondHandRights,
  storeRights,
  supplierRights,
  tradeRights,
  unionRights,
} from '../core/wire/rights'
import { Guide, type GuideEntry, type GuideSectionName, guideSectionNames } from '../core/wire/settings'
import { heading, settingsHead, settingsScreen } from './settingsScreen'

/** The kinds of account that have it; without any, everybody does. */
type GuideTopic = AppSection & { kinds?: readonly string[] }

const topics: Record<GuideSectionName, GuideTopic> = {
  labo: { ...appSections[laboratoryRights.enter], kinds: professionalKinds },
  stors: { ...appSections[storeRights.enter], kinds: professionalKinds },
  vendeur: { ...appSections[supplierRights.enter], kinds: [...professionalKinds, 'fournisseur'] },
  bricolage: { ...appSections[tradeRights.enter], kinds: professionalKinds },
  deriririveriv: { ...appSections[secondHandRights.enter], kinds: [...professionalKinds, 'bonne_occasion'] },
  jobestage: { ...appSections[jobRights.enter], kinds: [...professionalKinds, 'bonne_occasion'] },
  forum: { ...appSections[unionRights.enter], kinds: professionalKinds },
  rendezvous: { ...appSections[appointmentRights.enter], kinds: practiceKinds },
  gistion: { label: () => Lang_txt_G[txtG.generalSettings], picture: 'photo/rendezvous/settings.png' },
}

const has = ({ kinds, enabledBy: on }: GuideTopic) =>
  (!kinds || kinds.includes(currentAccount().kind)) && (!on || persistent[on] === 'y')

const watch = { fr: 'Voir la vidéo', ar: 'شاهد الفيديو', en: 'Watch the video' }

let entries: Record<GuideSectionName, GuideEntry[]> | undefined
let opened = ''

const function_openlist = (id: string) => {
  opened = opened === id ? '' : id
  draw()
  scrollToOpenedPart(document.getElementById(`guide_${opened}`))
}

const answer = ({ kind, content }: GuideEntry) =>
  kind === 'vido'
    ? html`
        <button type="button" class="guide_film" @click=${() => openExternalPage(content)}>
          <img src="img/social/youtube.svg" alt="" width="56" height="56"> <span>${localized(watch)}</span>
        </button>`
    : html`<p dir="auto">${withLtrNumbers(content)}</p>`

const question = (entry: GuideEntry) => {
  const open = entry.id === opened
  return html`
    <div class="guide_entry">
      <button type="button" aria-expanded=${open} aria-controls="guide_${entry.id}" @click=${() => function_openlist(entry.id)}>
        ${icon('help', 20)} <span class="guide_title" dir="auto">${entry.title}</span> ${icon('chevron-down', 20)}
      </button>
      <div id="guide_${entry.id}" class="guide_answer" ?hidden=${!open}>${answer(entry)}</div>
    </div>`
}

const section = (name: GuideSectionName, entries: GuideEntry[]) => {
  if (!entries.length) return nothing
  const { label, picture: lead } = topics[name]
  return html`
    ${has(topics[name]) ? heading(label(), { lead }) : nothing}
    ${card(entries.map(question), { class: 'guide_section' })}`
}

const entriesFor = (kind: string) =>
  ask(Guide, () => ({
    kind,
    language: persistent.language,
    ...(Object.fromEntries(guideSectionNames.map(name => [name, has(topics[name])])) as Record<
      GuideSectionName,
      boolean
    >),
  }))

const isEmpty = (of: Record<GuideSectionName, GuideEntry[]>) => guideSectionNames.every(name => !of[name].length)

export default settingsScreen({
  textTables: 'both',
  load: async () => {
    // Guests look around in an account, but its staff and its orders aren't theirs.
    if (isGuest()) entries = await entriesFor('vide')
    // Not every server tells them apart.
    if (!entries || isEmpty(entries)) entries = await entriesFor(currentAccount().kind)
  },
  view: () => {
    const known = entries
    if (!known) return [settingsHead(Lang_txt_G[txtG.guide]), loadingState()]
    return html`
      ${settingsHead(Lang_txt_G[txtG.guide])}
      ${isEmpty(known) ? emptyState(Lang_txt_G[txtG.noInformation]) : guideSectionNames.map(name => section(name, known[name]))}`
  },
})
