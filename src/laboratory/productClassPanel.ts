// The panel in which a laboratory selects a class of products, such as repairs: either a new class for its catalogue, or the
// class to which it adds products.
import { html, type TemplateResult } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, reloadScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { iconButton, loadingMessage, tile, tileGrid } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { addProductClassRequest, type EditableClass, type OwnCatalogue } from '../core/wire/laboratoryMenus'
import { productClassPictureOrIconName } from './labels'
import { fetchOwnCatalogue } from './ownCatalogue'
import { selectedClassCodec, selectedPracticeKind, selectionEffectMs } from './screenParams'

/** Never reset, because the screen reloads afterwards. */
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
    // A colleague may have added the class meanwhile. Nothing is sent then.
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

const classTile = (name: string, onTap: () => void) =>
  tile({ icon: productClassPictureOrIconName(name), label: name, onTap })

export const productClassPanel = (
  catalogue: OwnCatalogue,
  { kindToAdd, close }: { kindToAdd: 'class' | 'product'; close: () => void },
): TemplateResult => {
  const idSuffix = kindToAdd === 'class' ? 'C' : 'P'
  const tiles =
    kindToAdd === 'class'
      ? findAddableClasses(catalogue).map(name => classTile(name, () => addClassToCatalogue(name)))
      : catalogue.classes.map(selected => classTile(selected.name, () => openProductAddition(selected)))
  return html`
    <section id="IDDIVCLASS_selec${idSuffix}" class="class_panel">
      <header class="page_head">
        <h2 class="page_head_text">${Lang_txt[txt.chooseFromList]}</h2>
        ${iconButton('x', Lang_txt[txt.cancel], close)}
      </header>
      ${isSavingNewClass ? loadingMessage() : tileGrid(tiles, { id: `idselectClass${idSuffix}` })}
    </section>`
}

// Exported under the names that the platform's documentation uses.
export { addClassToCatalogue as function_selectClassC, openProductAddition as function_selectClassP }
