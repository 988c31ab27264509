// What one staff member may do in the account, as its administrator ticks it. Laboratories and practices have layouts of
// their own; whatever depends on another right stands below that right, and only while it is on.
import { html, nothing, type TemplateResult } from 'lit-html'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, waitForNextScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { ask } from '../core/request/ask'
import { mergingForm, threeWayMerge } from '../core/request/mergingForm'
import { discardInput } from '../core/request/unsavedInput'
import { defineScreen, draw, type ScreenDefinition } from '../core/screen'
import { setCurrentItemKey } from '../core/screenParams'
import { persistent, session } from '../core/storage/stores'
import { announce, card, outcomeButton, pageFooter, pageHeader, tabBar, toggleSwitch } from '../core/ui'
import { blockTapsBriefly } from '../core/ui/misclicks'
import { outcomes } from '../core/wire/codec'
import { encodeHeldRights, parentOf, readHeldRights } from '../core/wire/heldRights'
import { successCode } from '../core/wire/responseCodes'
import {
  laboratoryLayout,
  laboratoryRights,
  practiceLayout,
  type RightName,
  type RightsLayout,
  storeRights,
  subscriptionRights,
} from '../core/wire/rights'
import {
  staffGoneCode,
  supervisorspermissions_Aficheinfo,
  supervisorspermissions_Saveinfo,
} from '../core/wire/settings'
import { sectionsByRight, wordsOf } from './rightsWords'
import { memberToEditCodec, screenParamKind } from './screenParams'
import './settings.css'

const { kind, name, link } = memberToEditCodec.read(session.screenParams)
const isHanded = kind === screenParamKind && !isGuest()
setCurrentItemKey(`${kind}<@>${link}`)

let page: 'home' | 'labo' | 'vazuzozoduv' = 'home'
/** As they are ticked now, and as they stood. */
let held = new Set<string>()
let stood = new Set<string>()
let loaded = false
let hasPlan = false
let changed = false

const toStaff = () => openScreen('Gistion_page_G2_Supervisors', { target: 'content' })

/** What hangs on one of these starts anew when that one was off. */
const forgetful: string[] = [laboratoryRights.seeCatalogue, subscriptionRights.enter]
const remembered = (layout: RightsLayout, all: Set<string>, right: string): boolean => {
  const parent = parentOf(layout, right)
  return !parent || ((all.has(parent) || !forgetful.includes(parent)) && remembered(layout, all, parent))
}

const fetchRights = async (layout: RightsLayout) => {
  const reply = await ask(supervisorspermissions_Aficheinfo, () => ({ link }), { codes: [successCode, staffGoneCode] })
  if (reply.code === staffGoneCode || ['', 'admin'].includes(reply.permissions)) {
    session.screenParams = ''
    // Whoever taps a tab meanwhile doesn't stay with somebody who is gone.
    setTimeout(toStaff, 400)
    return waitForNextScreen()
  }
  hasPlan = reply.plan
  const all = readHeldRights(layout, reply.permissions)
  return [...all].filter(right => remembered(layout, all, right))
}

const inOrder = (rights: Iterable<string>) => ({ rights: [...rights].sort() })

const places = () =>
  new Map([...document.querySelectorAll('.toggle, #btn_Save')].map(one => [one, one.getBoundingClientRect().top]))

const flip = (right: string) => (on: boolean) => {
  if (on) held.add(right)
  else held.delete(right)
  // The switches on the screen before save at once.
  if (!changed) announce(Lang_txt[txt.pressToSave])
  changed = true
  const before = places()
  draw()
  // Whatever it has brought or moved would take a tap that was meant for another right. So would “Save”, which lies over them.
  for (const [one, top] of places()) if (top !== before.get(one) || one.id === 'btn_Save') blockTapsBriefly(one)
}

/**
 * What is ticked on all tabs, behind what was ticked before. As long as it isn't saved, it comes back like a text that
 * somebody typed, on top of what another administrator has ticked meanwhile.
 */
const ticks = () => {
  const putBack = ({ target }: Event) => {
    const [before = [], mine = []] = (target as HTMLInputElement).value.split(' ').map(rights => rights.split(','))
    held = new Set(threeWayMerge(inOrder(stood), { rights: before }, { rights: mine }).rights.filter(Boolean))
    changed = true
    draw()
  }
  const value = [stood, held].map(rights => inOrder(rights).rights.join()).join(' ')
  return html`<input type="hidden" id="input_supervisorspermissions_New" value=${value} @input=${putBack}>`
}

const editor = (layout: RightsLayout, practice: boolean): ScreenDefinition => {
  const rights = layout.flat(2) as RightName[]
  const edit = mergingForm({
    fetchStored: async () => inOrder(await fetchRights(layout)),
    getFormValues: () => inOrder(held),
  })
  const partsOf = (right: RightName) => rights.filter(part => parentOf(layout, part) === right)

  const control = (right: RightName, key: string, lead?: TemplateResult) => {
    const { label = '', info } = wordsOf(right, practice) ?? {}
    return html`
      <div id="idAfiche_${key}" class="right">
        ${toggleSwitch({
          id: sectionsByRight[right] ? `input_ny_${key}` : `input_${key}`,
          knobId: `id_${key}_crcl`,
          label: html`${lead} <b>${label}</b> <small>${info}</small>`,
          checked: held.has(right),
          onChange: flip(right),
        })}
      </div>`
  }

  const tree = (right: RightName): unknown => {
    if (!wordsOf(right, practice) || (right === subscriptionRights.enter && !hasPlan)) return nothing
    const parts = held.has(right) ? partsOf(right) : []
    return [
      control(right, `X${right}`),
      parts.length ? html`<div class="right_parts">${parts.map(tree)}</div>` : nothing,
    ]
  }

  const module = (right: RightName) => {
    const { picture, enabledBy: on } = sectionsByRight[right] ?? {}
    if (on && persistent[on] !== 'y') return nothing
    const lead = html`<img src=${picture} alt="" width="40" height="40">`
    return control(right, right.replace(/^spop|_ny$/g, ''), lead)
  }

  const pages = {
    home: () =>
      card(rights.filter(right => !parentOf(layout, right)).map(module), { id: 'page_SPGonfigHome', class: 'rights' }),
    labo: () =>
      partsOf(laboratoryRights.enter).map(right =>
        tree(right) === nothing ? nothing : card(tree(right), { class: 'rights' }),
      ),
    vazuzozoduv: () => card(partsOf(storeRights.enter).map(tree), { class: 'rights' }),
  }

  const tabs = () => {
    const of = {
      home: Lang_txt_G[txtG.generalRights],
      labo: Lang_txt[txt.laboratories],
      vazuzozoduv: Lang_txt[txt.store],
    }
    const away = { home: false, labo: !held.has(laboratoryRights.enter), vazuzozoduv: !held.has(storeRights.enter) }
    return tabBar(
      (['home', 'labo', 'vazuzozoduv'] as const).map(tab => ({
        id: `id_${tab}`,
        label: of[tab],
        active: tab === page,
        hidden: tab === 'vazuzozoduv' && persistent.hasStore !== 'y',
        // The switches below stay under the finger.
        invisible: away[tab],
        onTap: () => {
          page = tab
          draw()
        },
      })),
      { label: Lang_txt_G[txtG.permissions] },
    )
  }

  /** Another administrator's ticks stay as they are. */
  const function_idSaveGo = async () => {
    const outcome = await edit.save(
      ({ rights }) => ({ link, permissions: encodeHeldRights(layout, new Set(rights)) }),
      values => ask(supervisorspermissions_Saveinfo, values),
    )
    // Also what was ticked on the other tabs.
    if (outcome === outcomes.done) discardInput()
    return outcome
  }

  const save = () =>
    pageFooter(
      outcomeButton(Lang_txt[txt.saveChanges], function_idSaveGo, {
        id: 'btn_Save',
        stateId: 'STATE_btn_Save',
        icon: 'check',
        afterOutcome: {
          [outcomes.done]: reloadScreen,
          [outcomes.refused]: reloadWithMessage,
          [outcomes.nothingToDo]: reloadScreen,
        },
      }),
      { id: 'page_btnsave' },
    )

  return defineScreen({
    window: 'framed',
    slidesIn: false,
    isHiddenUntilLoaded: true,
    setsContentScreen: isHanded ? undefined : false,
    resultScreen: 'Gistion_page_G2_Supervisors',
    load: async () => {
      if (!isHanded) return
      stood = new Set(await fetchRights(layout))
      held = new Set(stood)
      edit.setBaseline(inOrder(held))
      loaded = true
    },
    view: () => html`
      ${pageHeader(Lang_txt_G[txtG.permissions], { back: goBack, subtitle: isHanded && name })}
      ${loaded ? [ticks(), tabs(), pages[page](), changed ? save() : nothing] : nothing}`,
  })
}

export const laboratoryRightsScreen = editor(laboratoryLayout, false)
export const practiceRightsScreen = editor(practiceLayout, true)
