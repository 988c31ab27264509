import { sendRequest } from '../core/request/sendRequest'
import { lab_list_ClassProduits as fetchOwnCatalogueRequest, type OwnCatalogue } from '../core/wire/laboratoryMenus'
import { selectedPracticeKind } from './screenParams'

/**
 * Returned in place of a request's values if the same change was already made, for example by a colleague. `sendRequest`
 * then sends nothing, and the outcome is `done`.
 */
export const nothingToSend = undefined

/** Requests the laboratory's own catalogue for the selected kind of practice. */
export const fetchOwnCatalogue = (): Promise<OwnCatalogue> =>
  sendRequest(fetchOwnCatalogueRequest, () => ({ practiceKind: selectedPracticeKind() }))
