// A screen that takes one reading of the phone's position. What is done with it differs.
import { html, nothing } from 'lit-html'
import './positionCapture.css'
import { isPositionPermissionDenied, readPosition } from '../device/position'
import { fonction_ProtictionPageTime } from '../installTimeout'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { reloadScreen } from '../navigation'
import { defineScreen, draw, type ScreenDefinition } from '../screen'
import { button, notice } from '../ui'
import { privacyNotice } from '../ui/legal'

const notAllowed = {
  fr: 'L’application a besoin de votre position. Autorisez-la dans les paramètres du téléphone, sous «\u00a0Applications\u00a0», puis réessayez.',
  ar: 'يحتاج التطبيق إلى معرفة موقعك. اسمح له بذلك في إعدادات الهاتف، ضمن «التطبيقات»، ثم أعد المحاولة.',
  en: 'The app needs to know where you are. Allow it in your phone’s settings, under “Apps”, then try again.',
}

interface PositionCapture extends Pick<ScreenDefinition, 'section' | 'guards' | 'onBackKey'> {
  /** Reads as soon as the screen stands; otherwise a tap starts it. */
  autoStart?: boolean
  /** Says what happens to the position, with the pages to read. */
  showsDataNotice?: boolean
  /** Leads out without a position, where the back key doesn't. */
  cancelButton?: () => unknown
  /** Runs once, however many readings come. A promise hides the position when it is kept. */
  onPosition: (position: string) => Promise<unknown> | undefined
}

/** The phone has this long to find out where it is. */
const longestWait = 16_000

export const positionCaptureScreen = (of: PositionCapture) => {
  let state: 'waiting' | 'reading' | 'missing' | 'refused' = 'waiting'
  let position = ''
  let isFound = false
  let isSaved = false

  const check = () => {
    if (isFound) return
    // "0,0" is what a phone says that doesn't know.
    isFound = position.length > 4
    if (isFound) {
      void of.onPosition(position)?.then(() => {
        isSaved = true
        draw()
      })
    } else if (state === 'reading') {
      state = 'missing'
    }
    draw()
  }

  const requestGpsActivationv = async () => {
    state = 'reading'
    draw()
    setTimeout(check, longestWait)
    try {
      position = await readPosition()
    } catch (reason) {
      if (!isPositionPermissionDenied(reason)) return reloadScreen(5000)
      state = 'refused'
      return draw()
    }
    check()
  }

  return defineScreen({
    window: 'whole',
    section: of.section,
    guards: of.guards,
    onBackKey: of.onBackKey,
    view: () => html`
      <h1 class="unseen">${Lang_txt_G[txtG.selectLocation]}</h1>
      <div class="position_capture">
        <img src="img/webp/AutoLoginGPS.gif" alt="" width="200" height="200">
        ${state === 'refused' ? notice(localized(notAllowed), 'red') : nothing}
        <div class="field_box" ?hidden=${isSaved || state === 'refused'}>
          <input id="position" readonly dir="auto" aria-label=${Lang_txt_G[txtG.gpsPosition]} placeholder=${Lang_txt_G[txtG.activateGps]} .value=${position}>
        </div>
        ${
          state === 'missing' || state === 'refused'
            ? button(Lang_txt_G[txtG.retry], requestGpsActivationv, { id: 'btnGPS', icon: 'refresh' })
            : button(Lang_txt_G[txtG.selectLocation], requestGpsActivationv, {
                id: 'btnGPSOK',
                icon: 'locate',
                hidden: of.autoStart || state === 'reading',
              })
        }
        ${of.onBackKey ? button(Lang_txt_G[txtG.cancel], of.onBackKey, { kind: 'secondary' }) : of.cancelButton?.()}
        ${of.showsDataNotice ? privacyNotice(Lang_txt_G[txtG.locationDataNotice]) : nothing}
      </div>`,
    onFirstRender: () => {
      fonction_ProtictionPageTime()
      if (of.autoStart) void requestGpsActivationv()
    },
  })
}
