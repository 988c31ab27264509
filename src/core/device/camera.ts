// Gets a photo from the camera or the photo library.
import { Capacitor } from '@capacitor/core'
import { getPhotoFromPhone, isWaitingForPhone } from './phonePhoto'
import { forgetScreenWaitingForPhoto, rememberScreenWaitingForPhoto } from './screenWaitingForPhoto'

export type PhotoSource = 'camera' | 'library'

/** Without an answer from the phone, the user can still add a photo with the browser's file dialog. */
const usesFileDialog = () => !Capacitor.isNativePlatform() || isWaitingForPhone

/** Browsers only open the file dialog after a tap. */
export const canOpenCameraWithoutTap = (): boolean => !usesFileDialog()

const getPhotoFromFileField = (source: PhotoSource) => {
  // After a double tap, use the same field again: a second one would cancel the selection in the first.
  const field = document.querySelector<HTMLInputElement>('input[type="file"]') ?? document.createElement('input')
  field.type = 'file'
  field.accept = 'image/*'
  // With this attribute, mobile browsers open the front camera instead of the file dialog.
  if (source === 'camera') field.setAttribute('capture', 'user')
  field.hidden = true
  document.body.append(field)
  // If the phone closes the app in the meantime, the photo is lost, and the app says so at its next start.
  rememberScreenWaitingForPhoto({ photoCanArriveAfterRestart: false })
  const photo = new Promise<Blob>((resolve, reject) => {
    field.oncancel = reject
    field.onchange = () => {
      const file = field.files?.[0]
      if (file) resolve(file)
      else reject()
    }
  })
  field.click()
  return photo.finally(() => {
    forgetScreenWaitingForPhoto()
    field.remove()
  })
}

/** Rejects if the user cancels. */
export const getPhoto = (source: PhotoSource): Promise<Blob> =>
  usesFileDialog() ? getPhotoFromFileField(source) : getPhotoFromPhone(source)
