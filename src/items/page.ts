// The public page of an item: its content, buttons to contact the author, and a form to report the item.
import { html, nothing } from 'lit-html'
import './items.css'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { capitalize } from '../core/formats/capitalize'
import { guestFooter } from '../core/guest'
import { Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { publisherTab } from '../core/menus'
import { waitForNextScreen } from '../core/navigation'
import { defineScreen, draw } from '../core/screen'
import { shell } from '../core/shell'
import {
  button,
  card,
  labelWithContext,
  loadingState,
  notice,
  outcomeButton,
  pageFooter,
  pageHeader,
  select,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { openHome, requireItem, requireItemsEnabled, selectedItemId } from './navigation'
import type { Kind, Publication, PublicItem } from './publication'
import { leaveUnavailableItem, reportUnavailableItem } from './unavailableItem'

const words = {
  fr: { call: 'Appeler', report: 'Signaler', send: 'Envoyer' },
  ar: { call: 'اتصال', report: 'إبلاغ', send: 'إرسال' },
  en: { call: 'Call', report: 'Report', send: 'Send' },
}

const reasons = () => ({
  1: Lang_txt[txt.inaccurateImage],
  2: Lang_txt[txt.invalidPhoneNumber],
  3: Lang_txt[txt.fakeAd],
  4: Lang_txt[txt.wrongPrice],
})

export const publicItemScreen = (of: Publication) => {
  const { kind, place } = of
  const all = kind.all as NonNullable<Kind['all']>
  const id = selectedItemId()
  let item: PublicItem | undefined
  let reporting: 'no' | 'choosing' | 'done' = 'no'
  let reason = '1'

  const report = async () => {
    const { outcome } = await all.report(id, reason)
    if (outcome === outcomes.done) {
      reporting = 'done'
      draw()
    }
    return outcome
  }

  const reports = () => {
    if (reporting === 'done') return notice(Lang_txt[txt.reportSent], 'green')
    const { report: label, send } = localized(words)
    if (reporting === 'no') {
      const choose = () => {
        reporting = 'choosing'
        draw()
        document.getElementById('idSaveGo')?.scrollIntoView({ block: 'center' })
      }
      return button(label, choose, { id: 'idWarning', kind: 'quiet', icon: 'alert' })
    }
    const form = card([
      select({
        id: 'imput_WarningMSG',
        label,
        value: reason,
        options: Object.entries(reasons()).map(([value, label]) => ({ value, label: capitalize(label) })),
        onChange: value => {
          reason = value
        },
      }),
      outcomeButton(send, report, {
        id: 'idSaveGo',
        stateId: 'STATE_Btn_idSaveGo',
        icon: 'send',
        afterOutcome: { [outcomes.nothingToDo]: leaveUnavailableItem },
      }),
    ])
    return html`<div data-first>${form}</div>`
  }

  const contacts = ({ title, phone, whatsapp }: PublicItem) => {
    const message = encodeURIComponent(`${Lang_txt[txt.interestedInAd]}\n\n\n ${title}`)
    return pageFooter(html`
      <div class="pair">
        ${phone ? button(localized(words).call, () => shell().phonecall_globalfonction(phone), { icon: 'phone' }) : nothing}
        ${
          whatsapp
            ? button(Lang_txt_G[txtG.whatsapp], () => shell().whatsapp_globalfonction(whatsapp, message), {
                kind: phone ? 'secondary' : 'primary',
                icon: 'whatsapp',
              })
            : nothing
        }
      </div>`)
  }

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.all),
    guards: [...(place.gate ? [place.gate(of)] : []), requireItem(of, 'NOTIFICATION', 'ADS'), requireItemsEnabled(of)],
    load: async () => {
      item = await all.load(id)
      if (item) return
      reportUnavailableItem()
      openHome(of, 100)
      await waitForNextScreen()
    },
    view: () => html`
      ${pageHeader(item ? labelWithContext(all.title(), item.title) : all.title(), { id: 'txt_nameclass', back: goBack })}
      ${item ? [all.body(item, place), isGuest() ? nothing : reports()] : loadingState()}
      ${isGuest() ? guestFooter() : item && (item.phone || item.whatsapp) ? contacts(item) : nothing}`,
  })
}
