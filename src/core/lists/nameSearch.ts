// Finds people by name while the user types, from the third letter on.
import { html, nothing, type TemplateResult } from 'lit-html'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { redrawScreen } from '../screen'
import { announce, emptyState, field, iconForRequestState, loadingMessage } from '../ui'
import { moveFocus } from '../ui/focus'
import { lazyCardList } from './longList'

const minLength = 3
const maxLength = 40

const hint = {
  fr: 'Saisissez au moins trois lettres du nom.',
  ar: 'اكتب ثلاثة أحرف على الأقل من الاسم.',
  en: 'Type at least three letters of the name.',
}
/** Announced by screen readers, followed by the number of results. */
const resultCount = { fr: 'Résultats\u00a0:', ar: 'النتائج:', en: 'Results:' }

const listId = 'listcomptegene_list'

/** Moves the focus to the results when the user presses Enter. This also closes the phone's keyboard. */
const focusResultsOnEnter = ({ key }: KeyboardEvent) => {
  if (key === 'Enter') moveFocus(document.getElementById(listId) as HTMLElement)
}

interface NameSearch<Row> {
  /** Requests the people with this name. `isLatest` returns false once the user has typed something else. */
  request: (name: string, isLatest: () => boolean) => Promise<Row[]>
  card: (row: Row) => TemplateResult
}

/**
 * Returns the parts of a screen that finds people by name: `view` is the field with the results below it, and
 * `statusIcon` shows in the page header that a search is running.
 */
export const nameSearchFieldAndResults = <Row>({ request, card }: NameSearch<Row>) => {
  let name = ''
  let results: Row[] | undefined
  let isSearching = false
  /** The number of the last search. Responses can arrive in another order, so only this search may show its results. */
  let latestSearch = 0

  /**
   * Called at each key press. Searches for the typed name, and displays the people found. Shows no results if the name
   * is too short.
   */
  const function_recherche = async () => {
    latestSearch++
    const searchNumber = latestSearch
    const isLatest = () => searchNumber === latestSearch
    const isTooShort = name.length < minLength
    if (isTooShort) {
      isSearching = false
      results = undefined
      redrawScreen()
      return
    }
    // Until the response arrives, the earlier results stay on the screen.
    isSearching = true
    redrawScreen()
    const rows = await request(name, isLatest)
    // The user has typed something else in the meantime, so these results are outdated.
    if (!isLatest()) return
    isSearching = false
    results = rows
    redrawScreen()
    announce(rows.length ? `${localized(resultCount)} ${rows.length}` : Lang_txt_G[txtG.nothingToDisplay])
  }

  /**
   * Returns the people found. If there are none, returns something else instead: a hint if the name is too short, a
   * loading indicator during the first search, or a text that nothing was found.
   */
  const resultList = () => {
    if (!results) return isSearching ? loadingMessage() : emptyState(localized(hint), 'img/svg/search.svg')
    return results.length ? lazyCardList(results, card) : emptyState(Lang_txt_G[txtG.nothingToDisplay])
  }

  return {
    /** Fills in a name and searches for it. */
    search: (newName: string) => {
      name = newName
      return function_recherche()
    },
    /** An icon for the page header. It's visible during a request. */
    statusIcon: () => html`<span id="idbtnMSG">${isSearching ? iconForRequestState('ajax2') : nothing}</span>`,
    view: (label: string) => html`
      <div @keydown=${focusResultsOnEnter}>
        ${field({
          id: 'idname',
          label,
          type: 'search',
          icon: 'search',
          placeholder: label,
          value: name,
          maxlength: maxLength,
          onInput: typed => {
            name = typed.slice(0, maxLength)
            void function_recherche()
          },
        })}
      </div>
      <div id=${listId}>${resultList()}</div>`,
  }
}
