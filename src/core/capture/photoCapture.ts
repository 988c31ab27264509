// Defines screens where the user takes or selects a photo, which is then uploaded and saved.
import { html, nothing } from 'lit-html'
import './photoCapture.css'
import { openShell } from '../back'
import {
  getPhoto,
  type PhotoSource,
  requestCameraPermission,
  requestImagesPermission,
  requestVideosPermission,
  usesFileDialog,
} from '../device/camera'
import { uploadPhoto } from '../device/upload'
import { Lang_txt_G } from '../langjs'
import * as txtG from '../langjs/txtG'
import { openScreen, redirectDelayMs } from '../navigation'
import { sendRequest } from '../request/sendRequest'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../screen'
import { requireScreenParams } from '../screenParams'
import { persistent } from '../storage/stores'
import { button, buttonWithStatus, icon, liveText, uiText } from '../ui'
import { localizedPhotoLabel } from '../ui/texts/localizedPhotoLabel'
import { type Codec, type Fields, outcomes, type ValuesOf, type WriteOutcome } from '../wire/codec'
import { successCode, successState } from '../wire/responseCodes'
import type { ScreenName } from '../wire/screenNames'
import type { Verb } from '../wire/verb'

/** A photo on the upload server. Its address is `${base}/${name}`. */
interface UploadedPhoto {
  name: string
  base: string
}

interface PhotoCapture<V extends Fields> extends Pick<ScreenDefinition, 'section'> {
  source: PhotoSource
  /** The kind of screen parameters that the screen needs. `fallbackScreen` opens if they or their item are missing. */
  requiredParams?: { kind: string; fallbackScreen: ScreenName }
  /** The script on the upload server, with its parameters. */
  uploadScript: string
  /** Saves the uploaded photo. The outcome is `nothingToDo` if the item no longer exists. */
  verb: Verb<V, { outcome: Codec<WriteOutcome> }>
  getValues: (photo: UploadedPhoto) => ValuesOf<V>
  onSaved?: (address: string) => void
}

/** What the app is doing with the photo, or what went wrong. Empty until the user has taken or selected a photo. */
let status = ''

const showStatus = (newStatus: string) => {
  status = newStatus
  redrawScreen()
}

export const photoCaptureScreen = <V extends Fields>(capture: PhotoCapture<V>): ScreenDefinition => {
  const { section, source, requiredParams } = capture
  const title = () => localizedPhotoLabel(source === 'camera' ? 'takePhoto' : 'choosePhoto')
  const sourceIcon = source === 'camera' ? 'camera' : 'images'

  const selectFile = async () => {
    await addPhoto(capture)
    return undefined
  }

  const progress = () => {
    // The spinner stays after an error, because the app then tries again or returns to the shell.
    if (status) return html`<p id="IDajaxpageMSG">${liveText(status)}</p><span class="ring large"></span>`
    // Browsers only open the file dialog after a tap.
    return usesFileDialog ? buttonWithStatus(title(), selectFile, { icon: sourceIcon }) : nothing
  }

  const requireItem =
    requiredParams &&
    requireScreenParams([requiredParams.kind], () =>
      openScreen(requiredParams.fallbackScreen, { target: 'content', delayMs: redirectDelayMs }),
    )

  return defineScreen({
    window: 'whole',
    section,
    textTables: 'all',
    // The camera may never answer, so the user can always leave.
    onBackKey: openShell,
    guards: requireItem && [requireItem],
    view: () => html`
      <h1 class="unseen">${title()}</h1>
      <div class="photo_capture">
        <span class="photo_capture_mark">${icon(sourceIcon, 56)}</span>
        ${progress()}
        ${button(uiText('back'), () => openShell(), { kind: 'quiet' })}
      </div>`,
    onFirstRender: () => {
      if (!usesFileDialog) void addPhoto(capture)
    },
  })
}

/** Gets a photo from the user, uploads and saves it, and then returns to the screen from which the user came. */
const addPhoto = async <V extends Fields>(capture: PhotoCapture<V>) => {
  const { source, requiredParams, uploadScript, verb, getValues, onSaved } = capture
  const photo = await getPhoto(source).catch(() => undefined)
  if (!photo) return askForPermissionsAndOpenShell()

  showStatus(Lang_txt_G[txtG.uploadingImage])
  const base = persistent.uploadServer
  const response = await uploadPhoto(`${base}/${uploadScript}`, photo).catch(() => '')
  // The response is "state@_@name of the photo", or "state@_@error message".
  const [uploadState = '', name] = response.split('@_@')
  if (name === undefined || !uploadState.includes(successState)) {
    showStatus(name || Lang_txt_G[txtG.imageUploadError])
    return openShell(statusDurationMs)
  }

  showStatus(Lang_txt_G[txtG.savingImage])
  const { outcome } = await sendRequest(verb, () => getValues({ name, base }), {
    codes: response => {
      if (response.code !== successCode) return false
      const isItemGone = requiredParams !== undefined && response.outcome === outcomes.nothingToDo
      if (response.outcome === outcomes.done || isItemGone) return true
      // This error stays visible while `sendRequest` tries again.
      showStatus(Lang_txt_G[txtG.imageSaveError])
      return false
    },
  })
  if (requiredParams && outcome === outcomes.nothingToDo) {
    return openScreen(requiredParams.fallbackScreen, { target: 'content', params: '' })
  }
  onSaved?.(`${base}/${name}`)
  openShell(statusDurationMs)
}

const statusDurationMs = 1000

/** A missing permission may be the reason why there is no photo. Opens the shell whatever the user answers. */
const askForPermissionsAndOpenShell = () => {
  // The platform's documentation defines these two logged texts.
  console.log('STAR = Chekpermissions_CAMERA_LIBRARY')
  void requestCameraPermission()
  void requestImagesPermission()
  void requestVideosPermission()
  console.log('FIN = Chekpermissions_CAMERA_LIBRARY')
  openShell(500)
}

// Exported under the name that the platform's documentation uses.
export { askForPermissionsAndOpenShell as Chekpermissions_CAMERA_LIBRARY }
