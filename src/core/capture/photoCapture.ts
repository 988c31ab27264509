// Defines screens where the user takes or selects a photo, which is then uploaded and saved.
import { html, nothing } from 'lit-html'
import './photoCapture.css'
import { openShell } from '../back'
import { canOpenCameraWithoutTap, getPhoto, type PhotoSource } from '../device/camera'
import {
  Click_permissions_CAMERA,
  Click_permissions_IMAGES,
  Click_permissions_VIDEO,
  isCameraPermissionDenied,
} from '../device/permissions'
import { forgetScreenWaitingForPhoto, isPhotoLostAfterRestart } from '../device/screenWaitingForPhoto'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { openScreen, redirectDelayMs } from '../navigation'
import type { GetRequestValues } from '../request/requestOptions'
import { defineScreen, type ScreenDefinition } from '../screen'
import { readScreenParams, requireScreenParams } from '../screenParams'
import { persistent, session } from '../storage/stores'
import { button, icon, liveText, notice, progressBar, uiText } from '../ui'
import { localizedPhotoLabel } from '../ui/localizedPhotoLabel'
import type { Codec, Fields, WriteOutcome } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import type { Verb } from '../wire/verb'
import { setState, state, texts } from './photoCaptureState'
import { savePhoto } from './savePhoto'
import { onNetworkLost, type UploadedPhoto, uploadWithRetries } from './uploadWithRetries'

interface PhotoCapture<V extends Fields> extends Pick<ScreenDefinition, 'section' | 'resultScreen'> {
  source: PhotoSource
  /**
   * The kind of screen parameters that the screen needs. `fallbackScreen` opens if they are missing, or if their item
   * no longer exists.
   */
  requiredParams?: { kind: string; fallbackScreen: ScreenName }
  uploadScript: string
  /** `params` are the screen parameters without their kind. */
  uploadParams: (params: string[]) => Record<string, string>
  /** Saves the uploaded photo. The outcome is `nothingToDo` if the item no longer exists. */
  verb: Verb<V, { outcome: Codec<WriteOutcome> }>
  getValues: (photo: UploadedPhoto, params: string[]) => ReturnType<GetRequestValues<V>>
  /** Where the user can check whether the photo was saved, if there was no response to `verb`. */
  screenToCheck?: ScreenName
  onSaved?: (address: string) => void
}

const busyMessage = (message: string, part?: number) => html`
  <p id="IDajaxpageMSG">${liveText(message)}</p>
  ${part === undefined ? html`<span class="ring large"></span>` : progressBar(part, 1, message)}`

// ---- Opening and leaving the screen ----

/** First asks for the permissions, because a missing one may be the reason why there is no photo. */
const returnWithoutPhoto = (): void => {
  // The platform's documentation defines these two logged texts.
  console.log('STAR = Chekpermissions_CAMERA_LIBRARY')
  void Click_permissions_CAMERA()
  void Click_permissions_IMAGES()
  void Click_permissions_VIDEO()
  console.log('FIN = Chekpermissions_CAMERA_LIBRARY')
  // Returns after half a second, whatever the user answers.
  openShell(500)
}

/** The phone may have closed the app before the last photo was saved. Always returns true, so that the screen opens. */
const reportLostPhoto = () => {
  const isLost = isPhotoLostAfterRestart()
  forgetScreenWaitingForPhoto()
  if (isLost) {
    setState({ status: 'needsPhoto', error: localized(texts).lost })
    // Clear the message for the next screen, because it would only repeat this error.
    persistent.flashMessage = ''
  }
  return true
}

const leave = () => {
  forgetScreenWaitingForPhoto()
  openShell(0)
}

/** The next screen tells the user that the photo wasn't added. */
const leaveMissingItem = (nextScreen: ScreenName) => {
  session.screenParams = ''
  persistent.flashMessage = 'photoGone'
  openScreen(nextScreen, { target: 'content' })
}

export const photoCaptureScreen = <V extends Fields>({
  source,
  requiredParams,
  uploadScript,
  uploadParams,
  verb,
  getValues,
  screenToCheck,
  onSaved,
  section,
  resultScreen,
}: PhotoCapture<V>): ScreenDefinition => {
  // Although this screen fills the window, it belongs to the shell, so apply the user's theme.
  document.documentElement.dataset.theme = persistent.theme || 'divor'
  const params = readScreenParams()

  const uploadAndSave = async (photo: Blob) => {
    const uploadedPhoto = await uploadWithRetries(photo, uploadScript, () => uploadParams(params))
    if (!uploadedPhoto) return
    const isSaved = await savePhoto({
      verb,
      getValues: () => getValues(uploadedPhoto, params),
      screenToCheck,
      isForItem: requiredParams !== undefined,
    })
    if (!isSaved && requiredParams) return leaveMissingItem(requiredParams.fallbackScreen)
    onSaved?.(`${uploadedPhoto.base}/${uploadedPhoto.name}`)
    setState({ status: 'busy', message: uiText('done'), progress: 1 })
    // For one second, the user can see that the photo is saved.
    openShell(1000)
  }

  let photoRequests = 0

  const addPhoto = async () => {
    photoRequests++
    const requestNumber = photoRequests
    const photo = await getPhoto(source).catch(() => undefined)
    // The camera may answer so late that the user has already asked for another photo.
    if (requestNumber !== photoRequests) return
    if (photo) return uploadAndSave(photo)
    // The next screen shows this message.
    if (source === 'camera' && (await isCameraPermissionDenied())) persistent.flashMessage = 'noCamera'
    returnWithoutPhoto()
  }

  const title = () => localizedPhotoLabel(source === 'camera' ? 'takePhoto' : 'choosePhoto')
  const sourceIcon = source === 'camera' ? 'camera' : 'images'

  const stateView = () => {
    if (state.status === 'needsPhoto') {
      return html`
        ${state.error ? notice(state.error, 'red') : nothing}
        ${button(title(), addPhoto, { icon: sourceIcon })}`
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
    onOffline: () => onNetworkLost(),
    onBackKey: leave,
    guards: requireItem ? [reportLostPhoto, requireItem] : [reportLostPhoto],
    view: () => html`
      <h1 class="unseen">${title()}</h1>
      <div class="photo_capture">
        <span class="photo_capture_mark">${icon(sourceIcon, 56)}</span>
        ${stateView()}
        ${button(uiText('back'), leave, { kind: state.status === 'failed' ? 'secondary' : 'quiet' })}
      </div>`,
    onFirstRender: () => {
      const hasError = state.status === 'needsPhoto' && state.error !== undefined
      if (canOpenCameraWithoutTap() && !hasError) void addPhoto()
    },
  })
}

// Exported under the name that the platform's documentation uses.
export { returnWithoutPhoto as Chekpermissions_CAMERA_LIBRARY }
