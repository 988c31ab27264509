// Searches for people by name while the user types. The search starts with the third letter.
import { html, nothing, type TemplateResult } from 'lit-html'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { redrawScreen } from '../screen'
import { announce, emptyState, field, iconForRequestState, loadingMessage } from '../ui'
import { moveFocusTo } from '../ui/focus'
import { lazyCardList } from './longList'

const minLength = 3
const maxLength = 40

const hint = {
  fr: 'Saisissez au moins trois lettres du nom.',
  ar: 'اكتب ثلاثة أحرف على الأقل من الاسم.',
  en: 'Type at least three letters of the name.',
}
/** The text that screen readers announce before the number of results. */
const resultCount = { fr: 'Résultats\u00a0:', ar: 'النتائج:', en: 'Results:' }

const listId = 'listcomptegene_list'

/** Moves the focus to the results when the user presses Enter. This also closes the phone's keyboard. */
const focusResultsOnEnter = ({ key }: KeyboardEvent) => {
  if (key === 'Enter') moveFocusTo(document.getElementById(listId) as HTMLElement)
}

interface NameSearch<Row> {
  /** Requests the people with this name. `isLatest` returns false if the user has typed something else since. */
  request: (name: string, isLatest: () => boolean) => Promise<Row[]>
  card: (row: Row) => TemplateResult
}

/** Creates the search field, the results and the status icon of a screen that searches for people by name. */
export const nameSearchFieldAndResults = <Row>({ request, card }: NameSearch<Row>) => {
  let name = ''
  let results: Row[] | undefined
  let isSearching = false
  /**
   * The number of the latest search. Responses can arrive in a different order, so only the latest search may show its
   * results.
   */
  let latestSearch = 0

  /**
   * Searches for the typed name, and displays the results. Called after each change of the name. If the name is too
   * short, shows a hint instead.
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
    // Keep showing the earlier results until the response arrives.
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
   * Returns the people found, a message that nobody was found, a loading indicator during the first search, or a hint
   * if the name is too short.
   */
  const resultList = () => {
    if (!results) return isSearching ? loadingMessage() : emptyState(localized(hint), 'img/svg/search.svg')
    return results.length ? lazyCardList(results, card) : emptyState(Lang_txt_G[txtG.nothingToDisplay])
  }

  return {
    /** Searches for this name, and shows it in the search field. */
    search: (newName: string) => {
      name = newName
      return function_recherche()
    },
    /** Returns the spinner that the page header displays during a search. */
    statusIcon: () => html`<span id="idbtnMSG">${isSearching ? iconForRequestState('ajax2') : nothing}</span>`,
    /** Returns the search field, and the results below it. */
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
