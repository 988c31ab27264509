// What the phone's back key does. Each screen states one of these.
import { Click_permissions_CAMERA, Click_permissions_IMAGES, Click_permissions_VIDEO } from './device/permissions'
import { contentFrame, openNamed, openScreen } from './navigation'
import { vide_localStorage_LS, vide_localStorage_Temp } from './resets'
import { session } from './stores'

/** Back inside the shell: the screen recorded to return to, or the last one again. */
export const onBackKeyDown = () => {
  const last = session.Lastpage_HomeAplication
  const content = contentFrame()?.contentWindow as (Window & { fonction_onBackKeyDown?: () => void }) | undefined
  if (!last || !content) return openScreen('PageEvents_backbutton', { after: 500 })
  if (last === 'HomeAplication_p8-fournisseur_Boutique' && content.fonction_onBackKeyDown) {
    return content.fonction_onBackKeyDown()
  }
  openNamed(session.Historique_HomeAplication || last, { in: 'content' })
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

/** A picture could not be taken: asks for what may be missing and returns to the shell. */
export const Chekpermissions_CAMERA_LIBRARY = () => {
  console.log('STAR = Chekpermissions_CAMERA_LIBRARY')
  void Click_permissions_CAMERA()
  void Click_permissions_IMAGES()
  void Click_permissions_VIDEO()
  console.log('FIN = Chekpermissions_CAMERA_LIBRARY')
  openScreen('HomeAplication', { in: 'window', after: 500 })
}
