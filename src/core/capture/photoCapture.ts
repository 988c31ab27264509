// Defines screens where the user takes or selects a photo, which is then uploaded and saved.
import { html, nothing } from 'lit-html'
import './photoCapture.css'
import { openShell } from '../back'
import {
  Click_permissions_CAMERA,
  Click_permissions_IMAGES,
  Click_permissions_VIDEO,
  getPhoto,
  type PhotoSource,
  usesFileDialog,
} from '../device/camera'
import { checkNetwork, noNetwork, waitForNetwork } from '../device/network'
import { uploadPhoto } from '../device/upload'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { openScreen, redirectDelayMs } from '../navigation'
import { type GetRequestValues, sendRequest } from '../request/sendRequest'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../screen'
import { requireScreenParams } from '../screenParams'
import { persistent } from '../storage/stores'
import { button, icon, liveText, notice, progressBar, uiText } from '../ui'
import { localizedPhotoLabel } from '../ui/texts/localizedPhotoLabel'
import { type Codec, type Fields, outcomes, type WriteOutcome } from '../wire/codec'
import { successCode, successState } from '../wire/responseCodes'
import type { ScreenName } from '../wire/screenNames'
import type { Verb } from '../wire/verb'
import { clearPendingPhoto, storePendingPhoto, takePhotoAfterRestart } from './pendingPhoto'

/** A photo on the upload server. Its address is `${base}/${name}`. */
interface UploadedPhoto {
  name: string
  base: string
}

interface PhotoCapture<V extends Fields> extends Pick<ScreenDefinition, 'section' | 'retryScreen'> {
  source: PhotoSource
  /** The kind of screen parameters that the screen needs. `fallbackScreen` opens if they or their item are missing. */
  requiredParams?: { kind: string; fallbackScreen: ScreenName }
  uploadScript: string
  uploadParams: Record<string, string>
  /** Saves the uploaded photo. The outcome is `nothingToDo` if the item no longer exists. */
  verb: Verb<V, { outcome: Codec<WriteOutcome> }>
  getValues: (photo: UploadedPhoto, beforeAttempt: () => Promise<void>) => ReturnType<GetRequestValues<V>>
  /** Where the user can check whether the photo was saved, if there was no response to `verb`. */
  screenToCheck?: ScreenName
  onSaved?: (address: string) => void
}

const texts = {
  fr: {
    offline: 'Pas de réseau. Restez sur cet écran\u00a0: la photo partira dès que le réseau reviendra.',
    lost: 'La photo n’a pas été enregistrée. Ajoutez-la de nouveau.',
    unreadable: 'Cette photo ne peut pas être lue. Choisissez-en une autre.',
  },
  ar: {
    offline: 'لا توجد شبكة. ابق في هذه الشاشة: ستُرسل الصورة فور عودة الشبكة.',
    lost: 'لم تُحفظ الصورة. أضفها من جديد.',
    unreadable: 'لا يمكن قراءة هذه الصورة. اختر صورة أخرى.',
  },
  en: {
    offline: 'No network. Stay on this screen: the photo will be sent as soon as the network is back.',
    lost: 'The photo wasn’t saved. Please add it again.',
    unreadable: 'This photo can’t be read. Please choose another one.',
  },
}

// ---- The screen ----

type State =
  /** `error` says why the previous photo can't be used. */
  | { status: 'needsPhoto'; error?: string }
  /** `progress` goes from 0 to 1, or is undefined if unknown. `retry` lets the user try again without waiting. */
  | { status: 'busy'; message: string; progress?: number; retry?: () => void }
  /** `retry` uploads the same photo again. */
  | { status: 'failed'; error: string; retry?: () => void }

let state: State = { status: 'needsPhoto' }

const showState = (newState: State): void => {
  state = newState
  redrawScreen()
}

const leave = () => {
  clearPendingPhoto()
  openShell(0)
}

const busyMessage = (message: string, part?: number) => html`
  <p id="IDajaxpageMSG">${liveText(message)}</p>
  ${part === undefined ? html`<span class="ring large"></span>` : progressBar(part, 1, message)}`

export const photoCaptureScreen = <V extends Fields>(capture: PhotoCapture<V>): ScreenDefinition => {
  const { section, retryScreen, source, requiredParams } = capture
  // Although this screen fills the window, it belongs to the shell, so apply the user's theme.
  document.documentElement.dataset.theme = persistent.theme || 'divor'
  let photoAfterRestart: string | undefined

  const title = () => localizedPhotoLabel(source === 'camera' ? 'takePhoto' : 'choosePhoto')
  const sourceIcon = source === 'camera' ? 'camera' : 'images'

  const stateView = () => {
    if (state.status === 'needsPhoto') {
      return html`
        ${state.error ? notice(state.error, 'red') : nothing}
        ${button(title(), () => addPhoto(capture), { icon: sourceIcon })}`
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
    retryScreen,
    textTables: 'all',
    // Each upload replaces `stopUpload`, so look it up only when the phone goes offline.
    onOffline: () => stopUpload(),
    onBackKey: leave,
    prepare: () => {
      photoAfterRestart = takePhotoAfterRestart()
      if (photoAfterRestart !== 'lost') return
      state = { status: 'needsPhoto', error: localized(texts).lost }
    },
    guards: requireItem && [requireItem],
    view: () => html`
      <h1 class="unseen">${title()}</h1>
      <div class="photo_capture">
        <span class="photo_capture_mark">${icon(sourceIcon, 56)}</span>
        ${stateView()}
        ${button(uiText('back'), leave, { kind: state.status === 'failed' ? 'secondary' : 'quiet' })}
      </div>`,
    onFirstRender: () => {
      // Browsers only open the file dialog after a tap.
      if (!usesFileDialog() && photoAfterRestart !== 'lost') void addPhoto(capture, photoAfterRestart)
    },
  })
}

// ---- From the tap to the saved photo ----

let photoRequests = 0

/**
 * Gets a photo from the user, uploads and saves it, and then returns to the shell. `deliveredAddress` is the address of a photo
 * that the phone has only delivered after a restart.
 */
const addPhoto = async <V extends Fields>(capture: PhotoCapture<V>, deliveredAddress?: string) => {
  photoRequests++
  const requestNumber = photoRequests
  storePendingPhoto({ afterRestart: deliveredAddress || usesFileDialog() ? 'lost' : 'phoneMayDeliver' })
  const photo = await getPhoto(capture.source, deliveredAddress).catch(() => 'unreadable' as const)
  // The camera may answer so late that the user has already asked for another photo.
  if (requestNumber !== photoRequests) return
  if (photo === 'unreadable') return askForAnotherPhoto()
  if (!photo) {
    clearPendingPhoto()
    return askForPermissionsAndOpenShell()
  }

  // If the phone closes the app from now on, the app says at its next start that the photo is lost.
  storePendingPhoto({ afterRestart: 'lost' })
  const uploadedPhoto = await uploadWithRetries(photo, capture)
  if (!uploadedPhoto) return
  const outcome = await savePhoto(uploadedPhoto, capture)
  if (capture.requiredParams && outcome === outcomes.nothingToDo) {
    return openScreen(capture.requiredParams.fallbackScreen, { target: 'content', params: '' })
  }
  capture.onSaved?.(`${uploadedPhoto.base}/${uploadedPhoto.name}`)
  showState({ status: 'busy', message: uiText('done'), progress: 1 })
  // For one second, the user can see that the photo is saved. Then the shell shows the screen from which they came.
  openShell(1000)
}

const askForAnotherPhoto = () => showState({ status: 'needsPhoto', error: localized(texts).unreadable })

/** A missing permission may be the reason why there is no photo. */
const askForPermissionsAndOpenShell = () => {
  // The platform's documentation defines these two logged texts.
  console.log('STAR = Chekpermissions_CAMERA_LIBRARY')
  void Click_permissions_CAMERA()
  void Click_permissions_IMAGES()
  void Click_permissions_VIDEO()
  console.log('FIN = Chekpermissions_CAMERA_LIBRARY')
  // Returns to the screen from which the user came, whatever they answer, unless they tap the button for photos again.
  const requestNumber = photoRequests
  setTimeout(() => {
    if (requestNumber === photoRequests) openShell()
  }, 500)
}

/** Tries again after each failure. Returns undefined if the photo itself is refused. */
const uploadWithRetries = async <V extends Fields>(
  photo: Blob,
  { uploadScript, uploadParams }: PhotoCapture<V>,
): Promise<UploadedPhoto | undefined> => {
  const query = Object.entries(uploadParams).map(([key, value]) => `${key}=${encodeURIComponent(value)}`)
  while (true) {
    const base = persistent.uploadServer
    try {
      const response = await uploadAndShowProgress(`${base}/${uploadScript}.php?${query.join('&')}`, photo)
      // The response is "state@_@name of the photo", or "state@_@error message".
      const [uploadState = '', nameOrError] = response.split('@_@')
      if (nameOrError === undefined) throw new Error(`Unexpected response: ${response}`)
      if (uploadState.includes(successState)) return { name: nameOrError, base }
      showState({ status: 'failed', error: nameOrError || Lang_txt_G[txtG.imageUploadError] })
      return undefined
    } catch (error) {
      console.warn(error)
      // The browser can't display every format that a phone's library contains.
      if (error instanceof DOMException) {
        askForAnotherPhoto()
        return undefined
      }
      await waitForRetry(error)
    }
  }
}

const networkLostError = new Error('The network was lost.')

/** Stops waiting for the current upload. Called when the phone goes offline. */
let stopUpload = () => {}

const uploadAndShowProgress = (address: string, photo: Blob) => {
  let isWaiting = true
  const onProgress = (progress: number) => {
    // Without a network, the app stops waiting, but the browser may still report progress.
    if (!isWaiting) return
    // After the last byte, it's unknown how long the server still needs.
    const knownProgress = progress < 1 ? progress : undefined
    showState({ status: 'busy', message: Lang_txt_G[txtG.uploadingImage], progress: knownProgress })
  }
  const networkLost = new Promise<never>((_, reject) => {
    stopUpload = () => reject(networkLostError)
  })
  onProgress(0)
  return Promise.race([networkLost, uploadPhoto(address, photo, onProgress)]).finally(() => {
    isWaiting = false
  })
}

/** Resolves when the user taps "Retry". If the phone is offline, also resolves when the network is back. */
const waitForRetry = async (uploadError: unknown) => {
  const isOffline = uploadError === networkLostError || (await checkNetwork()) === noNetwork
  await new Promise<void>(retry => {
    if (isOffline) {
      showState({ status: 'busy', message: localized(texts).offline, retry })
      void waitForNetwork().then(retry)
    } else {
      showState({ status: 'failed', error: Lang_txt_G[txtG.imageUploadError], retry })
    }
  })
}

/** Tries again if the servers refuse to save the photo. */
const savePhoto = async <V extends Fields>(
  photo: UploadedPhoto,
  { verb, getValues, screenToCheck, requiredParams }: PhotoCapture<V>,
) => {
  let message: string = Lang_txt_G[txtG.savingImage]
  const showMessage = () => showState({ status: 'busy', message })

  /** Without a network, `sendRequest` would soon give up, and the photo would be lost. */
  const waitForNetworkAndShowStatus = async () => {
    if ((await checkNetwork()) === noNetwork) {
      storePendingPhoto({ afterRestart: 'lost' })
      showState({ status: 'busy', message: localized(texts).offline })
      await waitForNetwork()
    }
    // From now on, `sendRequest` tells the user if the request isn't answered.
    clearPendingPhoto()
    showMessage()
  }

  const { outcome } = await sendRequest(verb, () => getValues(photo, waitForNetworkAndShowStatus), {
    beforeAttempt: waitForNetworkAndShowStatus,
    screenToCheck,
    codes: response => {
      if (response.code !== successCode) return false
      // Somebody may have deleted the photo's item in the meantime.
      const isItemGone = requiredParams !== undefined && response.outcome === outcomes.nothingToDo
      if (response.outcome === outcomes.done || isItemGone) return true
      // This error stays visible while `sendRequest` tries again.
      message = Lang_txt_G[txtG.imageSaveError]
      showMessage()
      return false
    },
  })
  return outcome
}

// Exported under the name that the platform's documentation uses.
export { askForPermissionsAndOpenShell as Chekpermissions_CAMERA_LIBRARY }
