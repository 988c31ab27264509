// The words of an item: the first of the two steps of a new one, or a change of an own one.
import { html, nothing } from 'lit-html'
import './items.css'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G, ownWords } from '../core/langjs'
import { type Check, draw, screen } from '../core/screen'
import { busyState, button, foot, notice, outcomeButton, pageHead } from '../core/ui'
import type { ItemForm, OwnItem, Publication } from './publication'
import { handedId, handItem, itemInHand, leaveItem, openRole, section } from './ways'

const refusal = {
  fr: 'Refusé. Vérifiez ce que vous avez écrit, ou réessayez plus tard.',
  ar: 'تم الرفض. تحقق مما كتبته، أو أعد المحاولة لاحقا.',
  en: 'This was refused. Check what you wrote, or try again later.',
}

/** A new item that exists by now goes on with its pictures. */
const stillNew =
  (of: Publication): Check =>
  () => {
    const id = handedId()
    if (!id || id === 'new') return true
    openRole(of, 'addFoto', { after: 100 })
    return false
  }

const words = (editing: boolean) => (of: Publication) => {
  const { kind, place } = of
  const id = handedId()
  /** It begins when the texts are there. */
  let form: ItemForm<OwnItem>
  let loaded = false
  let changed = !editing
  let refused = false

  const write = async () => {
    if (editing) {
      const outcome = (await form.edit(id))?.outcome
      if (outcome === 'vide') await leaveItem()
      return outcome
    }
    const sent = await form.add()
    if (sent?.outcome === 'on') handItem(of, sent.id)
    return sent?.outcome
  }

  const send = async () => {
    const outcome = await write()
    refused = outcome === 'off'
    draw()
    return outcome
  }

  const touched = () => {
    changed = true
    refused = false
    draw()
  }
  /** Boxes and lists say it too, but before they know their own new value. */
  const typed = ({ target }: Event) => {
    if ((target as Element).matches('textarea, input:not([type=checkbox], [type=radio])')) touched()
  }

  const goOn = () => openRole(of, editing ? 'myarticle_afiche' : 'addFoto', { after: 0 })
  const look = { icon: editing ? 'check' : 'chevron-right' } as const

  return screen({
    window: 'framed',
    menu: () => place.menu(editing ? 'my' : 'add'),
    checks: [itemInHand(of), ...(editing ? [] : [stillNew(of)]), section(of)],
    load: async () => {
      form = await (kind.form as () => Promise<ItemForm<OwnItem>>)()
      if (editing) {
        const item = await kind.own.load(id, 'form')
        if (!item) return leaveItem()
        form.fill(item)
      } else {
        await form.load?.()
      }
      loaded = true
    },
    view: () => {
      const label = Lang_txt_G[editing ? 212 : 10]
      const missing = loaded ? form.missing?.() : undefined
      const ready = loaded && changed && form.ready() && !missing
      return html`
        ${pageHead(Lang_txt[editing ? 99 : 80], {
          subtitle: editing ? `N° ${id}` : '1/2',
          back: goBack,
        })}
        <div class="item_form" @input=${typed} @change=${touched}>
          ${loaded ? form.view() : busyState()}
        </div>
        ${
          loaded && form.closed?.()
            ? nothing
            : foot([
                refused ? notice(ownWords(refusal), 'red') : nothing,
                missing ? notice(missing, 'orange') : nothing,
                button(label, () => {}, { id: 'idSave', disabled: true, hidden: ready, ...look }),
                outcomeButton(label, send, {
                  id: 'idSaveGo',
                  stateId: 'STATE_Btn_idSaveGo',
                  hidden: !ready,
                  next: { on: goOn },
                  ...look,
                }),
              ])
        }`
    },
  })
}

export const newWords = words(false)
export const editWords = words(true)
