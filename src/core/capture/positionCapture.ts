// A screen that reads the phone's position once. What happens with the position depends on the screen.
import { html, nothing } from 'lit-html'
import './positionCapture.css'
import { isPositionPermissionDenied, readPosition } from '../device/position'
import { fonction_ProtictionPageTime as startInstallTimeout } from '../installTimeout'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { reloadScreen } from '../navigation'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../screen'
import { button, notice } from '../ui'
import { privacyNotice } from '../ui/legal'

const permissionDenied = {
  fr: 'L’application a besoin de votre position. Autorisez-la dans les paramètres du téléphone, sous «\u00a0Applications\u00a0», puis réessayez.',
  ar: 'يحتاج التطبيق إلى معرفة موقعك. اسمح له بذلك في إعدادات الهاتف، ضمن «التطبيقات»، ثم أعد المحاولة.',
  en: 'The app needs to know where you are. Allow it in your phone’s settings, under “Apps”, then try again.',
}

interface PositionCapture extends Pick<ScreenDefinition, 'section' | 'guards' | 'onBackKey'> {
  /** Reads the position when the screen opens, instead of waiting for a tap. */
  autoStart?: boolean
  /** Displays how the position is used, with links to the legal pages. */
  showsDataNotice?: boolean
  /** Returns a button to leave without a position. Only needed without `onBackKey`, which has its own button. */
  cancelButton?: () => unknown
  /** Called once. If it returns a promise, the position is hidden as soon as that resolves. */
  onPosition: (position: string) => Promise<unknown> | undefined
}

/** After this time without a position, the user can try again. */
const timeoutMs = 16_000

/** Returns the definition of a screen that reads the phone's position once and passes it to `onPosition`. */
export const gpsPositionScreen = ({
  section,
  guards,
  onBackKey,
  autoStart,
  showsDataNotice,
  cancelButton,
  onPosition,
}: PositionCapture): ScreenDefinition => {
  let state: 'waiting' | 'reading' | 'timedOut' | 'permissionDenied' = 'waiting'
  let position = ''
  let isFound = false
  let isSaved = false

  /** Passes the position on. If it is saved by a request, hides it afterwards. */
  const savePosition = () => {
    void onPosition(position)?.then(() => {
      isSaved = true
      redrawScreen()
    })
  }

  /** Called when the phone has answered, and after the timeout. Saves the position, or lets the user try again. */
  const checkPosition = () => {
    // After a retry, several readings may end, but only the first position is saved.
    if (isFound) return
    // Phones that don't know their position return "0,0".
    isFound = position.length > 4
    if (isFound) savePosition()
    else if (state === 'reading') state = 'timedOut'
    redrawScreen()
  }

  /** Reads the position. Without permission, shows how to allow it. After any other error, reloads the screen. */
  const requestGpsActivationv = async () => {
    state = 'reading'
    redrawScreen()
    setTimeout(checkPosition, timeoutMs)
    try {
      position = await readPosition()
    } catch (error) {
      if (!isPositionPermissionDenied(error)) return reloadScreen(5000)
      state = 'permissionDenied'
      return redrawScreen()
    }
    checkPosition()
  }

  /**
   * Returns a button to read the position, or to try again. The first one is hidden while the app reads the position,
   * and on screens that do this without a tap.
   */
  const startButton = () => {
    const canRetry = state === 'timedOut' || state === 'permissionDenied'
    if (canRetry) return button(Lang_txt_G[txtG.retry], requestGpsActivationv, { id: 'btnGPS', icon: 'refresh' })
    return button(Lang_txt_G[txtG.selectLocation], requestGpsActivationv, {
      id: 'btnGPSOK',
      icon: 'locate',
      hidden: autoStart || state === 'reading',
    })
  }

  const leaveButton = () =>
    onBackKey ? button(Lang_txt_G[txtG.cancel], onBackKey, { kind: 'secondary' }) : cancelButton?.()

  return defineScreen({
    window: 'whole',
    section,
    guards,
    onBackKey,
    view: () => html`
      <h1 class="unseen">${Lang_txt_G[txtG.selectLocation]}</h1>
      <div class="position_capture">
        <img src="img/webp/AutoLoginGPS.gif" alt="" width="200" height="200">
        ${state === 'permissionDenied' ? notice(localized(permissionDenied), 'red') : nothing}
        <div class="field_box" ?hidden=${isSaved || state === 'permissionDenied'}>
          <input id="position" readonly dir="auto" aria-label=${Lang_txt_G[txtG.gpsPosition]} placeholder=${Lang_txt_G[txtG.activateGps]} .value=${position}>
        </div>
        ${startButton()}
        ${leaveButton()}
        ${showsDataNotice ? privacyNotice(Lang_txt_G[txtG.locationDataNotice]) : nothing}
      </div>`,
    onFirstRender: () => {
      startInstallTimeout()
      if (autoStart) void requestGpsActivationv()
    },
  })
}
