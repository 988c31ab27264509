// An installation that nobody finishes is forgotten.
import { ProtictionPageTime } from './constants'
import { localized } from './langjs'
import { redirectApp } from './navigation'
import { installState } from './storage/keys'
import { vide_localStorage_LS, vide_localStorage_Temp } from './storage/resets'
import { persistent } from './storage/stores'
import { showMessage } from './ui/popup'

const tooLate = {
  fr: 'Le temps prévu pour l’installation est écoulé',
  ar: 'انتهى الوقت المخصص للتثبيت',
  en: 'You have exceeded the allowed time during the installation process',
}

/** Starts the app again as a new installation. Until then the screen stays as it is. */
export const vide_LS_Temp = (after: number) => {
  vide_localStorage_LS()
  vide_localStorage_Temp()
  redirectApp('index', after)
}

/** An installation left alone for too long starts anew. Leaving the screen ends the count; nobody else is counted. */
export const fonction_ProtictionPageTime = () => {
  if (persistent.installState === installState.finished) return
  let left = ProtictionPageTime
  const timer = setInterval(() => {
    left--
    if (left > 0) return
    clearInterval(timer)
    showMessage('tmp1', localized(tooLate))
    vide_LS_Temp(3500)
  }, 1000)
}
