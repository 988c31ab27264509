// Finds people by name, from the third letter on.
import { html, nothing, type TemplateResult } from 'lit-html'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { draw } from '../screen'
import { announce, emptyState, field, loadingState, requestStateIcon } from '../ui'
import { moveFocus } from '../ui/focus'
import { longList } from './longList'

const fewest = 3
const hint = {
  fr: 'Saisissez au moins trois lettres du nom.',
  ar: 'اكتب ثلاثة أحرف على الأقل من الاسم.',
  en: 'Type at least three letters of the name.',
}
/** Who hears the app learns how many there are, and reads on there. */
const results = { fr: 'Résultats\u00a0:', ar: 'النتائج:', en: 'Results:' }
const most = 40

const listId = 'listcomptegene_list'

/** The keyboard's own key for searching makes room for what was found. */
const onKey = ({ key }: KeyboardEvent) => {
  if (key === 'Enter') moveFocus(document.getElementById(listId) as HTMLElement)
}

interface NameSearch<Row> {
  /** `isLatest` turns false when something else stands there by now: nobody waits for that answer any more. */
  request: (name: string, isLatest: () => boolean) => Promise<Row[]>
  card: (row: Row) => TemplateResult
}

export const nameSearch = <Row>({ request, card }: NameSearch<Row>) => {
  let name = ''
  let found: Row[] | undefined
  /** Answers come in any order. */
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
    const rows = await request(name, isLatest)
    if (!isLatest()) return
    searching = false
    found = rows
    draw()
    announce(rows.length ? `${localized(results)} ${rows.length}` : Lang_txt_G[txtG.nothingToDisplay])
  }

  return {
    /** Begins with what is already known. */
    start: (known: string) => {
      name = known
      return function_recherche()
    },
    /** Turns while an answer is on its way; it belongs into the page head. */
    mark: () => html`<span id="idbtnMSG">${searching ? requestStateIcon('ajax2') : nothing}</span>`,
    view: (label: string) => {
      const content = () => {
        if (!found) return searching ? loadingState() : emptyState(localized(hint), 'img/svg/search.svg')
        return found.length ? longList(found, card) : emptyState(Lang_txt_G[txtG.nothingToDisplay])
      }
      return html`
        <div @keydown=${onKey}>
          ${field({
            id: 'idname',
            label,
            type: 'search',
            icon: 'search',
            placeholder: label,
            value: name,
            maxlength: most,
            onInput: typed => {
              name = typed.slice(0, most)
              void function_recherche()
            },
          })}
        </div>
        <div id=${listId}>${content()}</div>`
    },
  }
}
