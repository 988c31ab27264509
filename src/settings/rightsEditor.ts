// Edits the rights of a staff member, and saves them all at once.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, reloadWithMessage, waitUntilScreenCloses } from '../core/navigation'
import { createEditMerger, threeWayMerge } from '../core/request/mergingForm'
import { sendRequest } from '../core/request/sendRequest'
import { discardUnsavedInput } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../core/screen'
import { setCurrentItemFromParams } from '../core/screenParams'
import { persistent, session } from '../core/storage/stores'
import { buttonWithStatus, pageFooter, pageHeader, type Tab, tabBar } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { laboratoryRights, storeRights } from '../core/wire/rights'
import { changeStaffRightsRequest, fetchStaffRightsRequest, staffGoneCode } from '../core/wire/settings'
import { encodeRights, readUsableRights } from './memberRights'
import { rightsEditorParamsCodec, rightsEditorParamsKind } from './openRightsEditor'
import { laboratoriesTab, type RightsForm, sectionsTab, storeTab } from './rightSwitches'
import './settings.css'

const staffScreen = 'Gistion_page_G2_Supervisors'

const { kind: paramsKind, name: memberName, link: memberId } = rightsEditorParamsCodec.read(session.screenParams)
/** Without a selected staff member, and for guests, the screen shows only its title. */
const hasMember = paramsKind === rightsEditorParamsKind && !isGuest()
// Unsaved changes are only restored for the same staff member.
setCurrentItemFromParams(`${paramsKind}<@>${memberId}`)

let form: RightsForm | undefined

// ---- Loading ----

const fetchRights = async () => {
  const { code, permissions, plan } = await sendRequest(fetchStaffRightsRequest, () => ({ link: memberId }), {
    codes: [successCode, staffGoneCode],
  })
  const areEditable = code !== staffGoneCode && permissions !== '' && permissions !== 'admin'
  return areEditable ? { rights: readUsableRights(permissions), plan } : undefined
}

/** Called if the member's rights can't be edited. Never resolves, so that neither loading nor saving continues. */
const openStaffList = () => {
  // Don't use the option `delayMs` of `openScreen`. A tap on a tab would cancel the delay, and the editor would stay open.
  setTimeout(() => openScreen(staffScreen, { target: 'content', params: '' }), 400)
  return waitUntilScreenCloses()
}

/** Sorts the rights, so that a different order doesn't count as a change. */
const toSortedList = (rights: Iterable<string>): string[] => [...rights].sort()

const editMerger = createEditMerger({
  fetchStoredValues: async () => ({ rights: toSortedList((await fetchRights())?.rights ?? (await openStaffList())) }),
  getFormValues: () => ({ rights: toSortedList(form?.heldRights ?? []) }),
})

const loadRights = async () => {
  if (!hasMember) return
  const { rights, plan } = (await fetchRights()) ?? (await openStaffList())
  form = { storedRights: rights, heldRights: new Set(rights), hasChanges: false, hasParcelPlan: plan }
  editMerger.setBaseline({ rights: toSortedList(rights) })
}

// ---- The tabs ----

const tabContents = { sections: sectionsTab, laboratories: laboratoriesTab, store: storeTab }
type TabName = keyof typeof tabContents
let currentTab: TabName = 'sections'

const tab = (name: TabName, options: Omit<Tab, 'active' | 'onTap'>): Tab => ({
  ...options,
  active: name === currentTab,
  onTap: () => {
    currentTab = name
    redrawScreen()
  },
})

const tabs = ({ heldRights }: RightsForm) =>
  tabBar(
    [
      tab('sections', { id: 'id_home', label: Lang_txt_G[txtG.generalRights] }),
      tab('laboratories', {
        id: 'id_labo',
        label: Lang_txt[txt.laboratories],
        // If the member may not open the section, hide its tab but keep the tab's space, so that the switches below don't move.
        invisible: !heldRights.has(laboratoryRights.enter),
      }),
      tab('store', {
        // "vazuzozoduv" stands for the store, as in the names of the rights for the store.
        id: 'id_vazuzozoduv',
        label: Lang_txt[txt.store],
        invisible: !heldRights.has(storeRights.enter),
        hidden: persistent.hasStore !== 'y',
      }),
    ],
    { label: Lang_txt_G[txtG.permissions] },
  )

// ---- Unsaved changes ----
// If the administrator leaves without saving, the app stores and restores the value of a hidden field like typed text. For
// example, "a,b a,c" means that `b` was switched off and `c` was switched on. If another administrator has switched on `d` in the
// meantime, the restored rights are `a`, `c` and `d`.

const restoreUnsavedRights = (form: RightsForm, unsavedRights: string) => {
  // Without `filter`, an empty list would be read as one right without a name.
  const [before = [], after = []] = unsavedRights.split(' ').map(list => list.split(',').filter(Boolean))
  const merged = threeWayMerge({
    current: { rights: toSortedList(form.storedRights) },
    before: { rights: before },
    after: { rights: after },
  })
  form.heldRights = new Set(merged.rights)
  form.hasChanges = true
  redrawScreen()
}

const unsavedRightsField = (form: RightsForm) => {
  const value = `${toSortedList(form.storedRights).join()} ${toSortedList(form.heldRights).join()}`
  const onRestored = ({ target }: Event) => restoreUnsavedRights(form, (target as HTMLInputElement).value)
  return html`<input type="hidden" id="input_supervisorspermissions_New" value=${value} @input=${onRestored}>`
}

// ---- Saving ----

const saveRights = async () => {
  const outcome = await editMerger.save(changeStaffRightsRequest, ({ rights }) => ({
    link: memberId,
    permissions: encodeRights(rights),
  }))
  // All tabs were saved, but `sendRequest` only discards the stored input of the current one.
  if (outcome === outcomes.done) discardUnsavedInput()
  return outcome
}

// After any outcome, the screen reloads and shows the rights that the member has now.
const saveButton = () =>
  buttonWithStatus(Lang_txt[txt.saveChanges], saveRights, {
    id: 'btn_Save',
    stateId: 'STATE_btn_Save',
    icon: 'check',
    afterOutcome: {
      [outcomes.done]: reloadScreen,
      [outcomes.refused]: reloadWithMessage,
      [outcomes.nothingToDo]: reloadScreen,
    },
  })

// ---- The screen ----

const content = (loadedForm: RightsForm) => [
  unsavedRightsField(loadedForm),
  tabs(loadedForm),
  tabContents[currentTab](loadedForm),
  loadedForm.hasChanges ? pageFooter(saveButton(), { id: 'page_btnsave' }) : nothing,
]

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  isHiddenUntilLoaded: true,
  setsContentScreen: hasMember,
  resultScreen: staffScreen,
  load: loadRights,
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.permissions], { back: goBack, subtitle: hasMember && memberName })}
    ${form ? content(form) : nothing}`,
})

// Exported under the name that the platform's documentation uses.
export { saveRights as function_idSaveGo }
