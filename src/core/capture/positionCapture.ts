// Defines screens that read the phone's location once.
import { html, nothing } from 'lit-html'
import './positionCapture.css'
import { isPositionPermissionDenied, readCoordinates } from '../device/position'
import { startInstallTimeout } from '../installSteps'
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
  /** Reads the location as soon as the screen opens, instead of waiting for a tap. */
  autoStart?: boolean
  /** Explains how the location is used, with links to the legal pages. */
  showsDataNotice?: boolean
  /** Called once with the location. If it returns a promise, the location is hidden when the promise resolves. */
  onPosition: (position: string) => Promise<unknown> | undefined
}

export const gpsPositionScreen = ({
  section,
  guards,
  onBackKey,
  autoStart,
  showsDataNotice,
  onPosition,
}: PositionCapture): ScreenDefinition => {
  let state: 'waiting' | 'reading' | 'timedOut' | 'permissionDenied' | 'found' | 'saved' = 'waiting'
  let position = ''

  const offerRetry = () => {
    if (state === 'reading') state = 'timedOut'
    redrawScreen()
  }

  /** After a retry, the phone may answer several times, but only the first location is saved. */
  const isFound = () => state === 'found' || state === 'saved'

  const findPosition = async () => {
    state = 'reading'
    redrawScreen()
    const timeout = setTimeout(offerRetry, 16_000)
    try {
      position = await readCoordinates().finally(() => clearTimeout(timeout))
    } catch (error) {
      if (isFound()) return
      // After any other error, the screen starts again.
      if (!isPositionPermissionDenied(error)) return reloadScreen(5000)
      state = 'permissionDenied'
      return redrawScreen()
    }
    if (isFound()) return
    // Phones that don't know their location return "0,0".
    if (position === '0,0') return offerRetry()
    state = 'found'
    void onPosition(position)?.then(() => {
      state = 'saved'
      redrawScreen()
    })
    redrawScreen()
  }

  const startButton = () => {
    const canRetry = state === 'timedOut' || state === 'permissionDenied'
    if (canRetry) return button(Lang_txt_G[txtG.retry], findPosition, { id: 'btnGPS', icon: 'refresh' })
    return button(Lang_txt_G[txtG.selectLocation], findPosition, {
      id: 'btnGPSOK',
      icon: 'locate',
      hidden: autoStart || state !== 'waiting',
    })
  }

  const leaveButton = () => (onBackKey ? button(Lang_txt_G[txtG.cancel], onBackKey, { kind: 'secondary' }) : nothing)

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
        <div class="field_box" ?hidden=${state === 'saved' || state === 'permissionDenied'}>
          <input id="position" readonly dir="auto" aria-label=${Lang_txt_G[txtG.gpsPosition]} placeholder=${Lang_txt_G[txtG.activateGps]} .value=${position}>
        </div>
        ${startButton()}
        ${leaveButton()}
        ${showsDataNotice ? privacyNotice(Lang_txt_G[txtG.locationDataNotice]) : nothing}
      </div>`,
    onFirstRender: () => {
      // Only has an effect if this screen is a step of the installation.
      startInstallTimeout()
      if (autoStart) void findPosition()
    },
  })
}
