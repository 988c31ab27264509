import { Camera, CameraDirection, CameraResultType, CameraSource } from '@capacitor/camera'
import { Capacitor } from '@capacitor/core'
import { session } from '../storage/stores'
import { forgetPurpose, keepPurpose } from './latePhoto'

/** True when the picker opens only for a tap: a browser opens none by itself, or now and then. */
export const picksAfterTap = () => !Capacitor.isNativePlatform()

/** Of a hundred: small enough for a phone's network. */
export const quality = 20

const askForPicture = async (from: 'camera' | 'library') => {
  keepPurpose()
  try {
    const { webPath = '' } = await Camera.getPhoto({
      source: from === 'camera' ? CameraSource.Camera : CameraSource.Photos,
      direction: CameraDirection.Front,
      resultType: CameraResultType.Uri,
      quality,
      correctOrientation: true,
      webUseInput: true,
    })
    return webPath
  } finally {
    forgetPurpose()
  }
}

/** A picture from the camera or the library. It fails when the person turns back. */
export const takePicture = async (from: 'camera' | 'library') => {
  const webPath = session.latePhoto || (await askForPicture(from))
  session.latePhoto = ''
  const name = webPath.split('?')[0]?.split('/').pop() ?? ''
  return new File([await (await fetch(webPath)).blob()], name, { type: 'image/jpeg' })
}
