import { sendRequest } from '../core/request/sendRequest'
import { fetchOwnCatalogueRequest, type OwnCatalogue } from '../core/wire/laboratoryMenus'
import { selectedPracticeKind } from './screenParams'

export const fetchOwnCatalogue = (practiceKind = selectedPracticeKind()): Promise<OwnCatalogue> =>
  sendRequest(fetchOwnCatalogueRequest, () => ({ practiceKind }))
