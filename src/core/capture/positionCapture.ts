// Defines screens that read the phone's location once.
import { html, nothing } from 'lit-html'
import './positionCapture.css'
import { readCoordinates } from '../device/position'
import { startInstallTimeout } from '../installSteps'
import { Lang_txt_G } from '../langjs'
import * as txtG from '../langjs/txtG'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../screen'
import { button } from '../ui'
import { privacyNotice } from '../ui/legal'

interface PositionCapture extends Pick<ScreenDefinition, 'section' | 'guards'> {
  /**
   * Returns to the screen where the user has tapped "Select Location". Without it, this screen has that button itself, and
   * explains how the location is used.
   */
  onCancel?: () => void
  /** Called once with the location. */
  onPosition: (position: string) => unknown
}

export const gpsPositionScreen = ({ section, guards, onCancel, onPosition }: PositionCapture): ScreenDefinition => {
  let state: 'waiting' | 'reading' | 'notFound' = onCancel ? 'reading' : 'waiting'
  let position = ''

  const showState = (newState: typeof state) => {
    state = newState
    redrawScreen()
  }

  const findPosition = async () => {
    showState('reading')
    setTimeout(() => showState('notFound'), 16_000)
    const reading = await readCoordinates().catch(() => '')
    // Some phones that don't know their location return "0,0".
    if (!reading || reading === '0,0') return showState('notFound')
    // After a retry, the phone may answer several times.
    if (position) return
    position = reading
    redrawScreen()
    onPosition(position)
  }

  const buttons = () => {
    if (state === 'waiting') {
      return button(Lang_txt_G[txtG.selectLocation], findPosition, { id: 'btnGPSOK', icon: 'locate' })
    }
    if (state === 'reading' || position) return nothing
    return [
      button(Lang_txt_G[txtG.retry], findPosition, { id: 'btnGPS', icon: 'refresh' }),
      onCancel ? button(Lang_txt_G[txtG.cancel], onCancel, { kind: 'secondary' }) : nothing,
    ]
  }

  return defineScreen({
    window: 'whole',
    section,
    guards,
    onBackKey: onCancel,
    view: () => html`
      <h1 class="unseen">${Lang_txt_G[txtG.selectLocation]}</h1>
      <div class="position_capture">
        <img src="img/webp/AutoLoginGPS.gif" alt="" width="200" height="200">
        <div class="field_box">
          <input id="position" readonly dir="auto" aria-label=${Lang_txt_G[txtG.gpsPosition]} placeholder=${Lang_txt_G[txtG.activateGps]} .value=${position}>
        </div>
        ${buttons()}
        ${onCancel ? nothing : privacyNotice(Lang_txt_G[txtG.locationDataNotice])}
      </div>`,
    onFirstRender: () => {
      // Only has an effect if this screen is a step of the installation.
      startInstallTimeout()
      if (onCancel) void findPosition()
    },
  })
}
