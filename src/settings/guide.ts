// Questions about the sections of the app, with their answers and videos. One answer is open at a time.
import { html, nothing } from 'lit-html'
import { type AppSection, appSections } from '../core/account/appSections'
import { currentAccount } from '../core/account/currentAccount'
import { openExternalPage } from '../core/device/links'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { card, emptyState, icon, loadingMessage, markNumbersAsLtr } from '../core/ui'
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
import { fetchGuideRequest, type GuideEntry, type GuideSectionName, guideSectionNames } from '../core/wire/settings'
import { defineSettingsScreen, settingsGroupHeading, settingsHeader } from './settingsScreen'

interface ExplainedSection extends AppSection {
  /** The kinds of accounts that have this section. By default, all kinds have it. */
  accountKinds?: readonly string[]
}

const explainedSections: Record<GuideSectionName, ExplainedSection> = {
  laboratories: { ...appSections[laboratoryRights.enter], accountKinds: professionalKinds },
  store: { ...appSections[storeRights.enter], accountKinds: professionalKinds },
  suppliers: { ...appSections[supplierRights.enter], accountKinds: [...professionalKinds, 'fournisseur'] },
  trades: { ...appSections[tradeRights.enter], accountKinds: professionalKinds },
  secondHand: { ...appSections[secondHandRights.enter], accountKinds: [...professionalKinds, 'bonne_occasion'] },
  jobs: { ...appSections[jobRights.enter], accountKinds: [...professionalKinds, 'bonne_occasion'] },
  unions: { ...appSections[unionRights.enter], accountKinds: professionalKinds },
  appointments: { ...appSections[appointmentRights.enter], accountKinds: practiceKinds },
  settings: { label: () => Lang_txt_G[txtG.generalSettings], picture: 'photo/rendezvous/settings.png' },
}

const isAvailable = ({ accountKinds, enabledBy }: ExplainedSection) => {
  const isForAccount = !accountKinds || accountKinds.includes(currentAccount().kind)
  const isEnabled = !enabledBy || persistent[enabledBy]
  return isForAccount && isEnabled
}

type GuideEntries = Record<GuideSectionName, GuideEntry[]>
let loadedEntries: GuideEntries | undefined

const loadGuide = async () => {
  loadedEntries = await sendRequest(fetchGuideRequest, () => {
    const sectionFlags = guideSectionNames.map(name => [name, isAvailable(explainedSections[name])])
    const requestedSections = Object.fromEntries(sectionFlags) as Record<GuideSectionName, boolean>
    return { kind: currentAccount().kind, language: persistent.language, ...requestedSections }
  })
}

const watchVideoText = { fr: 'Voir la vidéo', ar: 'شاهد الفيديو', en: 'Watch the video' }

let openEntryId = ''

const toggleAnswer = (id: string): void => {
  openEntryId = openEntryId === id ? '' : id
  redrawScreen()
}

const answer = ({ kind, content }: GuideEntry) => {
  // The servers spell "video" like this.
  if (kind !== 'vido') return html`<p dir="auto">${markNumbersAsLtr(content)}</p>`
  return html`
    <button type="button" class="guide_video" @click=${() => openExternalPage(content)}>
      <img src="img/social/youtube.svg" alt="" width="56" height="56"> <span>${localized(watchVideoText)}</span>
    </button>`
}

const questionWithAnswer = (entry: GuideEntry) => {
  const isOpen = entry.id === openEntryId
  return html`
    <div class="guide_entry">
      <button type="button" aria-expanded=${isOpen} aria-controls="guide_${entry.id}" @click=${() => toggleAnswer(entry.id)}>
        ${icon('help', 20)} <span class="guide_title" dir="auto">${entry.title}</span> ${icon('chevron-down', 20)}
      </button>
      <div id="guide_${entry.id}" class="guide_answer" ?hidden=${!isOpen}>${answer(entry)}</div>
    </div>`
}

/** The servers may send questions about a section that the account doesn't have. These are displayed without a heading. */
const sectionHeading = (section: ExplainedSection) =>
  isAvailable(section) ? settingsGroupHeading(section.label(), { picture: section.picture }) : nothing

const guideSection = (name: GuideSectionName, entries: GuideEntry[]) => {
  if (!entries.length) return nothing
  return html`
    ${sectionHeading(explainedSections[name])}
    ${card(entries.map(questionWithAnswer), { class: 'guide_section' })}`
}

const allSections = (entries: GuideEntries) => {
  const isEmpty = guideSectionNames.every(name => !entries[name].length)
  if (isEmpty) return emptyState(Lang_txt_G[txtG.noInformation])
  return guideSectionNames.map(name => guideSection(name, entries[name]))
}

export default defineSettingsScreen({
  textTables: 'all',
  load: loadGuide,
  view: () => [settingsHeader(Lang_txt_G[txtG.guide]), loadedEntries ? allSections(loadedEntries) : loadingMessage()],
})

// Exported under the name that the platform's documentation uses.
export { toggleAnswer as function_openlist }
