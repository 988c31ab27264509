import { sendRequest } from '../core/request/sendRequest'
import { fetchOwnCatalogueRequest, type OwnCatalogue } from '../core/wire/laboratoryMenus'
import { selectedPracticeKind } from './screenParams'

/** Requests the laboratory's own catalogue for the selected kind of practice. */
export const fetchOwnCatalogue = (): Promise<OwnCatalogue> =>
  sendRequest(fetchOwnCatalogueRequest, () => ({ practiceKind: selectedPracticeKind() }))
