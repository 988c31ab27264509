import { ask } from '../core/request/ask'
import { lab_list_ClassProduits } from '../core/wire/laboratoryMenus'
import { chosenClientKind } from './screenParams'

/** The laboratory's own menu for the chosen kind of client, as the servers hold it now. */
export const fetchMenu = () => ask(lab_list_ClassProduits, () => ({ client: chosenClientKind() }))
