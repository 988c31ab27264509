// Lets a laboratory select a class of products, such as repairs. One panel offers new classes for the catalogue, and the other
// the catalogue's own classes, to which the laboratory can add products.
import { html, type TemplateResult } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, reloadScreen, reloadWithMessage } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { iconButton, loadingMessage, tile, tileGrid } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { addProductClassRequest, type EditableClass, type OwnCatalogue } from '../core/wire/laboratoryMenus'
import { productClassPictureOrIconName } from './labels'
import { fetchOwnCatalogue } from './ownCatalogue'
import { selectedClassCodec, selectedPracticeKind, selectionEffectMs } from './screenParams'

/** Meanwhile, both panels only show that the app is busy. Never reset, because the screen reloads afterwards. */
let isSavingNewClass = false

const hasClass = ({ classes }: OwnCatalogue, name: string) => classes.some(productClass => productClass.name === name)

export const findAddableClasses = (catalogue: OwnCatalogue): string[] =>
  catalogue.offered.filter(name => !hasClass(catalogue, name))

const addClassToCatalogue = async (name: string): Promise<void> => {
  // The user may select another kind of practice before the request is sent.
  const practiceKind = selectedPracticeKind()
  isSavingNewClass = true
  redrawScreen()
  const { outcome } = await sendRequest(addProductClassRequest, async () => {
    const catalogue = await fetchOwnCatalogue(practiceKind)
    // A colleague may have added the class meanwhile. With 'alreadySaved', nothing is sent.
    if (hasClass(catalogue, name)) return 'alreadySaved'
    // The servers also expect the number of classes after the addition.
    return { name, practiceKind, count: String(catalogue.classes.length + 1) }
  })
  if (outcome === outcomes.refused) reloadWithMessage()
  else reloadScreen()
}

const openProductAddition = (selectedClass: EditableClass): void => {
  session.screenParams = selectedClassCodec.write(selectedClass)
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit', {
    target: 'content',
    delayMs: selectionEffectMs,
  })
}

const selectionPanel = (id: string, tilesId: string, tiles: TemplateResult[], close: () => void) => html`
  <section id=${id} class="class_panel">
    <header class="page_head">
      <h2 class="page_head_text">${Lang_txt[txt.chooseFromList]}</h2>
      ${iconButton('x', Lang_txt[txt.cancel], close)}
    </header>
    ${isSavingNewClass ? loadingMessage() : tileGrid(tiles, { id: tilesId })}
  </section>`

const classTile = (name: string, onTap: () => void) =>
  tile({ icon: productClassPictureOrIconName(name), label: name, onTap })

export const newClassPanel = (catalogue: OwnCatalogue, close: () => void): TemplateResult => {
  const tiles = findAddableClasses(catalogue).map(name => classTile(name, () => addClassToCatalogue(name)))
  return selectionPanel('IDDIVCLASS_selecC', 'idselectClassC', tiles, close)
}

export const classOfNewProductPanel = ({ classes }: OwnCatalogue, close: () => void): TemplateResult => {
  const tiles = classes.map(productClass => classTile(productClass.name, () => openProductAddition(productClass)))
  return selectionPanel('IDDIVCLASS_selecP', 'idselectClassP', tiles, close)
}

// Exported under the names that the platform's documentation uses.
export { addClassToCatalogue as function_selectClassC, openProductAddition as function_selectClassP }
