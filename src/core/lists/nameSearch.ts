// Searches for people by name while the user types. The search starts with the third letter.
import { html, nothing, type TemplateResult } from 'lit-html'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { redrawScreen } from '../screen'
import { announce, emptyState, field, iconForRequestState } from '../ui'
import { moveFocusTo } from '../ui/focus'
import { cardList } from './cardList'

const minLength = 3

/** The text that screen readers announce before the number of results. */
const resultCount = { fr: 'Résultats\u00a0:', ar: 'النتائج:', en: 'Results:' }

const listId = 'listcomptegene_list'

/** Moving the focus also closes the phone's keyboard. */
const focusResultsOnEnter = ({ key }: KeyboardEvent) => {
  if (key === 'Enter') moveFocusTo(document.getElementById(listId) as HTMLElement)
}

interface NameSearch<Row> {
  request: (name: string) => Promise<Row[]>
  card: (row: Row) => TemplateResult
}

export const nameSearchFieldAndResults = <Row>({ request, card }: NameSearch<Row>) => {
  let name = ''
  let results: Row[] | undefined
  let isSearching = false
  /** Responses can arrive in a different order, so only the latest search may show its results. */
  let latestSearch = 0

  const search = async (newName: string) => {
    name = newName
    const searchNumber = ++latestSearch
    isSearching = name.length >= minLength
    if (!isSearching) results = undefined
    redrawScreen()
    if (!isSearching) return
    const rows = await request(name)
    if (searchNumber !== latestSearch) return
    isSearching = false
    results = rows
    redrawScreen()
    announce(rows.length ? `${localized(resultCount)} ${rows.length}` : Lang_txt_G[txtG.nothingToDisplay])
  }

  const resultList = () => {
    if (!results) return emptyState('', 'img/svg/search.svg')
    return results.length ? cardList(results, card) : emptyState(Lang_txt_G[txtG.nothingToDisplay])
  }

  return {
    /** For the page header. */
    statusIcon: () => html`<span id="idbtnMSG">${isSearching ? iconForRequestState('busy') : nothing}</span>`,
    view: (label: string) => html`
      <div @keydown=${focusResultsOnEnter}>
        ${field({
          id: 'idname',
          label,
          type: 'search',
          icon: 'search',
          placeholder: label,
          value: name,
          maxlength: 40,
          onInput: typed => void search(typed),
        })}
      </div>
      <div id=${listId}>${resultList()}</div>`,
  }
}
