import { Capacitor, registerPlugin } from '@capacitor/core'
import { session } from '../storage/stores'
import { function_deviceinfox } from './info'
import { clearPendingPhoto, savePendingPhoto } from './pendingPhoto'

/** Of a hundred: small enough for a phone's network. */
export const photoQuality = 20

export type PhotoSource = 'camera' | 'library'

/** It may never answer, as when a picture is larger than the app's memory. Then the browser's own field is left. */
let isAwaited = false

/** Only a phone opens them without a tap. */
export const canOpenWithoutTap = () => Capacitor.isNativePlatform() && !isAwaited

/** Each gives the address of a picture on the phone. */
const phone: Record<PhotoSource, () => Promise<string | undefined>> = {
  camera: async () => {
    const { Camera, CameraDirection, CameraResultType, CameraSource } = await import('@capacitor/camera')
    // The newer way to take one loses it when the phone ends the app meanwhile.
    const { webPath } = await Camera.getPhoto({
      source: CameraSource.Camera,
      direction: CameraDirection.Front,
      resultType: CameraResultType.Uri,
      quality: photoQuality,
      // Up to Android 7 there is no room for a large picture beside its turned copy. It is turned when it is sent.
      correctOrientation: Number.parseFloat(function_deviceinfox(2)) >= 8,
    })
    return webPath
  },
  library: async () => {
    const { FilePicker } = await import('@capawesome/capacitor-file-picker')
    const { files } = await FilePicker.pickImages({ limit: 1 }).catch((reason: Error) => {
      if (reason.message === 'pickFiles canceled.') throw reason
      // Some old phones have no gallery that it could open, or one whose pictures it can't read.
      return new Promise<never>(() => {})
    })
    return files[0]?.webPath
  },
}

const askPhone = (from: PhotoSource) => {
  savePendingPhoto({ canArriveLate: true })
  isAwaited = true
  return phone[from]().finally(() => {
    isAwaited = false
    clearPendingPhoto()
  })
}

/** Imported by its name, it would bring something along for every screen. */
const Filesystem = registerPlugin<{ rmdir(folder: object): Promise<void> }>('Filesystem')

/** The phone's camera leaves its pictures where other apps can read them up to Android 10. */
const removeTaken = () => Filesystem.rmdir({ directory: 'EXTERNAL', path: 'Pictures', recursive: true })

const givenByPhone = async (from: PhotoSource) => {
  const address = session.latePhoto || (await askPhone(from)) || ''
  session.latePhoto = ''
  const picture = await (await fetch(address)).blob()
  if (from === 'camera') void removeTaken().catch(console.warn)
  return picture
}

/** The browser's own field for files. */
const pickedFrom = (from: PhotoSource) => {
  const field = document.createElement('input')
  field.type = 'file'
  field.accept = 'image/*'
  if (from === 'camera') field.setAttribute('capture', 'user')
  field.hidden = true
  document.body.append(field)
  savePendingPhoto({ canArriveLate: false })
  const picked = new Promise<Blob>((resolve, reject) => {
    field.oncancel = reject
    field.onchange = () => (field.files?.[0] ? resolve(field.files[0]) : reject())
  })
  field.click()
  return picked.finally(() => {
    clearPendingPhoto()
    field.remove()
  })
}

/** A picture from the camera or the library. It fails when the person turns back. */
export const getPhoto = (from: PhotoSource) => (canOpenWithoutTap() ? givenByPhone(from) : pickedFrom(from))
