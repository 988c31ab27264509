// What the phone's back key does. Each screen states one of these.
import { contentFrame, openNamed, openScreen } from './navigation'
import { vide_localStorage_LS, vide_localStorage_Temp } from './storage/resets'
import { session } from './storage/stores'

/** Back inside the shell: from a setting to their menu, else to the screen recorded to return to, or the last one again. */
export const onBackKeyDown = () => {
  const last = session.Lastpage_HomeAplication
  const content = contentFrame()?.contentWindow as (Window & { fonction_onBackKeyDown?: () => void }) | undefined
  if (!last || !content) return openScreen('PageEvents_backbutton', { after: 500 })
  if (last === 'HomeAplication_p8-fournisseur_Boutique' && content.fonction_onBackKeyDown) {
    return content.fonction_onBackKeyDown()
  }
  // Whatever was recorded before the settings were opened is not where a setting was opened from.
  const back = last.startsWith('Gistion_page_') ? 'Gistion' : session.Historique_HomeAplication
  openNamed(back || last, { in: 'content' })
}

/** The back key does nothing. */
export const onBackKeyDown2 = () => {}

/** Back to the shell, in the whole window. */
export const onBackKeyDown3 = () => openScreen('HomeAplication', { in: 'window' })

/** Starts the app again as a new installation. */
export const vide_LS_Temp = () => {
  vide_localStorage_LS()
  vide_localStorage_Temp()
  openScreen('index', { after: 500 })
}
