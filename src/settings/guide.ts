// Questions about the sections of the app, with their answers and videos. One answer is open at a time.
import { html, nothing } from 'lit-html'
import { currentAccount, isGuest } from '../core/account'
import { type AppSection, appSections } from '../core/appSections'
import { openExternalPage } from '../core/device/links'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { card, emptyState, icon, loadingMessage, markNumbersAsLtr, scrollToExpandedElement } from '../core/ui'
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

/** A section of the app that the guide explains. */
interface ExplainedSection extends AppSection {
  /** The kinds of accounts that have this section of the app. By default, all kinds have it. */
  accountKinds?: readonly string[]
}

const explainedSections: Record<GuideSectionName, ExplainedSection> = {
  labo: { ...appSections[laboratoryRights.enter], accountKinds: professionalKinds },
  stors: { ...appSections[storeRights.enter], accountKinds: professionalKinds },
  vendeur: { ...appSections[supplierRights.enter], accountKinds: [...professionalKinds, 'fournisseur'] },
  bricolage: { ...appSections[tradeRights.enter], accountKinds: professionalKinds },
  deriririveriv: { ...appSections[secondHandRights.enter], accountKinds: [...professionalKinds, 'bonne_occasion'] },
  jobestage: { ...appSections[jobRights.enter], accountKinds: [...professionalKinds, 'bonne_occasion'] },
  forum: { ...appSections[unionRights.enter], accountKinds: professionalKinds },
  rendezvous: { ...appSections[appointmentRights.enter], accountKinds: practiceKinds },
  gistion: { label: () => Lang_txt_G[txtG.generalSettings], picture: 'photo/rendezvous/settings.png' },
}

/**
 * Whether the current account has this section of the app. The servers can switch off sections that have an `enabledBy`
 * setting.
 */
const isAvailable = ({ accountKinds, enabledBy }: ExplainedSection) => {
  const isForAccount = !accountKinds || accountKinds.includes(currentAccount().kind)
  const isEnabled = !enabledBy || persistent[enabledBy] === 'y'
  return isForAccount && isEnabled
}

// ---- Loading ----

type GuideEntries = Record<GuideSectionName, GuideEntry[]>
/** The questions and answers of the guide. Undefined until they are loaded. */
let loadedEntries: GuideEntries | undefined

const isEmpty = (entries: GuideEntries) => guideSectionNames.every(name => !entries[name].length)

/** Returns which sections the current account has, so that only their questions are requested. */
const requestedSections = () => {
  const flags = guideSectionNames.map(name => [name, isAvailable(explainedSections[name])])
  return Object.fromEntries(flags) as Record<GuideSectionName, boolean>
}

const fetchEntries = (accountKind: string) =>
  sendRequest(fetchGuideRequest, () => ({ kind: accountKind, language: persistent.language, ...requestedSections() }))

/** Sent instead of the account's kind, to request the guide for guests. */
const guestKind = 'vide'

/** Loads the guide for the current kind of account. Guests see a guide of their own, if there is one. */
const loadGuide = async () => {
  if (isGuest()) loadedEntries = await fetchEntries(guestKind)
  const hasGuestGuide = loadedEntries !== undefined && !isEmpty(loadedEntries)
  if (!hasGuestGuide) loadedEntries = await fetchEntries(currentAccount().kind)
}

// ---- The view ----

const watchVideoText = { fr: 'Voir la vidéo', ar: 'شاهد الفيديو', en: 'Watch the video' }

let openEntryId = ''

/** Opens the answer to a question and closes the previous one. If the answer is already open, closes it. */
const toggleAnswer = (id: string): void => {
  const isOpen = openEntryId === id
  openEntryId = isOpen ? '' : id
  redrawScreen()
  scrollToExpandedElement(document.getElementById(`guide_${openEntryId}`))
}

/** The servers' spelling of "video". */
const videoKind = 'vido'

/** Displays the answer to a question, which is a text or a video. */
const answer = ({ kind, content }: GuideEntry) => {
  if (kind !== videoKind) return html`<p dir="auto">${markNumbersAsLtr(content)}</p>`
  return html`
    <button type="button" class="guide_video" @click=${() => openExternalPage(content)}>
      <img src="img/social/youtube.svg" alt="" width="56" height="56"> <span>${localized(watchVideoText)}</span>
    </button>`
}

/** Returns a button with a question, and below it the answer. Tapping the question shows or hides the answer. */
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

/**
 * Returns a heading with the section's name and picture. Questions about a section that the account doesn't have are displayed
 * without a heading.
 */
const sectionHeading = (section: ExplainedSection) =>
  isAvailable(section) ? settingsGroupHeading(section.label(), { picture: section.picture }) : nothing

/** Displays the heading of a section, and the questions about this section in a card. */
const guideSection = (name: GuideSectionName, entries: GuideEntry[]) => {
  if (!entries.length) return nothing
  return html`
    ${sectionHeading(explainedSections[name])}
    ${card(entries.map(questionWithAnswer), { class: 'guide_section' })}`
}

/** Displays all sections of the guide, or a message if the guide is empty. */
const allSections = (entries: GuideEntries) =>
  isEmpty(entries)
    ? emptyState(Lang_txt_G[txtG.noInformation])
    : guideSectionNames.map(name => guideSection(name, entries[name]))

export default defineSettingsScreen({
  textTables: 'all',
  load: loadGuide,
  view: () => {
    if (!loadedEntries) return [settingsHeader(Lang_txt_G[txtG.guide]), loadingMessage()]
    return html`
      ${settingsHeader(Lang_txt_G[txtG.guide])}
      ${allSections(loadedEntries)}`
  },
})

// Exported under the name that the platform's documentation uses.
export { toggleAnswer as function_openlist }
