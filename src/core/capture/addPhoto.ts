// Gets a photo from the user, uploads and saves it, and then returns to the shell.
import { openShell } from '../back'
import { getPhoto, type PhotoSource } from '../device/camera'
import {
  Click_permissions_CAMERA,
  Click_permissions_IMAGES,
  Click_permissions_VIDEO,
  isCameraPermissionDenied,
} from '../device/permissions'
import { openScreen } from '../navigation'
import type { GetRequestValues } from '../request/requestOptions'
import { persistent, session } from '../storage/stores'
import { uiText } from '../ui'
import type { Codec, Fields, WriteOutcome } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import type { Verb } from '../wire/verb'
import { setState } from './photoCaptureState'
import { savePhoto } from './savePhoto'
import { type UploadedPhoto, uploadWithRetries } from './uploadWithRetries'

export interface PhotoCapture<V extends Fields> {
  source: PhotoSource
  /** The kind of screen parameters that the screen needs. `fallbackScreen` opens if they or their item are missing. */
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

/** The next screen tells the user that the photo wasn't added. */
const leaveMissingItem = (nextScreen: ScreenName) => {
  session.screenParams = ''
  persistent.flashMessage = 'photoGone'
  openScreen(nextScreen, { target: 'content' })
}

const uploadAndSave = async <V extends Fields>(photo: Blob, capture: PhotoCapture<V>, params: string[]) => {
  const { requiredParams, uploadScript, uploadParams, verb, getValues, screenToCheck, onSaved } = capture
  const uploadedPhoto = await uploadWithRetries(photo, uploadScript, () => uploadParams(params))
  if (!uploadedPhoto) return
  const result = await savePhoto({
    verb,
    getValues: () => getValues(uploadedPhoto, params),
    screenToCheck,
    isForItem: requiredParams !== undefined,
  })
  if (result === 'itemGone' && requiredParams) return leaveMissingItem(requiredParams.fallbackScreen)
  onSaved?.(`${uploadedPhoto.base}/${uploadedPhoto.name}`)
  setState({ status: 'busy', message: uiText('done'), progress: 1 })
  // For one second, the user can see that the photo is saved.
  openShell(1000)
}

let photoRequests = 0

export const addPhoto = async <V extends Fields>(capture: PhotoCapture<V>, params: string[]): Promise<void> => {
  photoRequests++
  const requestNumber = photoRequests
  const photo = await getPhoto(capture.source).catch(() => undefined)
  // The camera may answer so late that the user has already asked for another photo.
  if (requestNumber !== photoRequests) return
  if (photo) return uploadAndSave(photo, capture, params)
  // The next screen shows this message.
  if (capture.source === 'camera' && (await isCameraPermissionDenied())) persistent.flashMessage = 'noCamera'
  returnWithoutPhoto()
}

// Exported under the name that the platform's documentation uses.
export { returnWithoutPhoto as Chekpermissions_CAMERA_LIBRARY }
