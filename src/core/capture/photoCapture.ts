// Defines screens where the user takes or selects a photo, which is then uploaded and saved.
import { html, nothing } from 'lit-html'
import './photoCapture.css'
import { openShell } from '../back'
import { canOpenCameraWithoutTap } from '../device/camera'
import { forgetScreenWaitingForPhoto, isPhotoLostAfterRestart } from '../device/screenWaitingForPhoto'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { openScreen, redirectDelayMs } from '../navigation'
import { defineScreen, type ScreenDefinition } from '../screen'
import { readScreenParams, requireScreenParams } from '../screenParams'
import { persistent } from '../storage/stores'
import { button, icon, liveText, notice, progressBar, uiText } from '../ui'
import { localizedPhotoLabel } from '../ui/texts/localizedPhotoLabel'
import type { Fields } from '../wire/codec'
import { addPhoto, type PhotoCapture } from './addPhoto'
import { setState, state, texts } from './photoCaptureState'
import { onNetworkLost } from './uploadWithRetries'

/** The phone may have closed the app before the last photo was saved. */
const reportLostPhoto = () => {
  const isLost = isPhotoLostAfterRestart()
  forgetScreenWaitingForPhoto()
  if (isLost) {
    setState({ status: 'needsPhoto', error: localized(texts).lost })
    // Clear the message for the next screen, because it would only repeat this error.
    persistent.flashMessage = ''
  }
}

const leave = () => {
  forgetScreenWaitingForPhoto()
  openShell(0)
}

const busyMessage = (message: string, part?: number) => html`
  <p id="IDajaxpageMSG">${liveText(message)}</p>
  ${part === undefined ? html`<span class="ring large"></span>` : progressBar(part, 1, message)}`

export const photoCaptureScreen = <V extends Fields>({
  section,
  resultScreen,
  ...capture
}: PhotoCapture<V> & Pick<ScreenDefinition, 'section' | 'resultScreen'>): ScreenDefinition => {
  const { source, requiredParams } = capture
  // Although this screen fills the window, it belongs to the shell, so apply the user's theme.
  document.documentElement.dataset.theme = persistent.theme || 'divor'
  const params = readScreenParams()
  const startAdding = () => addPhoto(capture, params)

  const title = () => localizedPhotoLabel(source === 'camera' ? 'takePhoto' : 'choosePhoto')
  const sourceIcon = source === 'camera' ? 'camera' : 'images'

  const stateView = () => {
    if (state.status === 'needsPhoto') {
      return html`
        ${state.error ? notice(state.error, 'red') : nothing}
        ${button(title(), startAdding, { icon: sourceIcon })}`
    }
    const { retry } = state
    return html`
      ${state.status === 'failed' ? notice(state.error, 'red') : busyMessage(state.message, state.progress)}
      ${retry ? button(Lang_txt_G[txtG.retry], retry, { icon: 'refresh' }) : nothing}`
  }

  const requireItem =
    requiredParams &&
    requireScreenParams([requiredParams.kind], () =>
      openScreen(requiredParams.fallbackScreen, { target: 'content', delayMs: redirectDelayMs }),
    )

  return defineScreen({
    window: 'whole',
    section,
    resultScreen,
    textTables: 'all',
    // Each upload replaces `onNetworkLost`, so look it up only when the phone goes offline.
    onOffline: () => onNetworkLost(),
    onBackKey: leave,
    prepare: reportLostPhoto,
    guards: requireItem && [requireItem],
    view: () => html`
      <h1 class="unseen">${title()}</h1>
      <div class="photo_capture">
        <span class="photo_capture_mark">${icon(sourceIcon, 56)}</span>
        ${stateView()}
        ${button(uiText('back'), leave, { kind: state.status === 'failed' ? 'secondary' : 'quiet' })}
      </div>`,
    onFirstRender: () => {
      const hasError = state.status === 'needsPhoto' && state.error !== undefined
      if (canOpenCameraWithoutTap() && !hasError) void startAdding()
    },
  })
}
