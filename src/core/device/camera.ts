import { Camera, CameraDirection, CameraResultType, CameraSource } from '@capacitor/camera'
import { Capacitor } from '@capacitor/core'
import { session } from '../storage/stores'
import { function_deviceinfox } from './info'
import { forgetPurpose, keepPurpose } from './latePhoto'

/** Of a hundred: small enough for a phone's network. */
export const quality = 20

export type Source = 'camera' | 'library'

/** It may never answer, as when a picture is larger than the app's memory. */
let isAwaited = false

/** Only a phone's camera opens without a tap. */
export const opensByItself = (from: Source) => from === 'camera' && Capacitor.isNativePlatform() && !isAwaited

const askCamera = () => {
  keepPurpose(true)
  isAwaited = true
  const photo = Camera.getPhoto({
    source: CameraSource.Camera,
    direction: CameraDirection.Front,
    resultType: CameraResultType.Uri,
    quality,
    // Up to Android 7 there is no room for a large picture beside its turned copy. It is turned when it is sent.
    correctOrientation: Number.parseFloat(function_deviceinfox(2)) >= 8,
  })
  return photo.finally(() => {
    isAwaited = false
    forgetPurpose()
  })
}

const takenByPhone = async () => {
  const webPath = session.latePhoto || (await askCamera()).webPath || ''
  session.latePhoto = ''
  const name = webPath.split('?')[0]?.split('/').pop() ?? ''
  return new File([await (await fetch(webPath)).blob()], name, { type: 'image/jpeg' })
}

/** The browser's own field for files. */
const pickedFrom = (from: Source) => {
  const field = document.createElement('input')
  field.type = 'file'
  field.accept = 'image/*'
  if (from === 'camera') field.setAttribute('capture', 'user')
  field.hidden = true
  document.body.append(field)
  keepPurpose()
  const picked = new Promise<File>((resolve, reject) => {
    field.oncancel = reject
    field.onchange = () => (field.files?.[0] ? resolve(field.files[0]) : reject())
  })
  field.click()
  return picked.finally(() => {
    forgetPurpose()
    field.remove()
  })
}

/** A picture from the camera or the library. It fails when the person turns back. */
export const takePicture = (from: Source) => (opensByItself(from) ? takenByPhone() : pickedFrom(from))
