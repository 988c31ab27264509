import { ask } from '../core/request/ask'
import { lab_list_ClassProduits } from '../core/wire/laboratoryMenus'
import { selectedPracticeKind } from './screenParams'

/** The laboratory's own menu for the chosen kind of client, as the servers hold it now. */
export const fetchOwnCatalogue = () => ask(lab_list_ClassProduits, () => ({ client: selectedPracticeKind() }))
