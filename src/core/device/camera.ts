import { Camera, CameraResultType, CameraSource } from '@capacitor/camera'

/** A picture from the camera or the library, small enough for a phone's network. It fails when the person turns back. */
export const takePicture = async (from: 'camera' | 'library') => {
  const { webPath = '' } = await Camera.getPhoto({
    source: from === 'camera' ? CameraSource.Camera : CameraSource.Photos,
    resultType: CameraResultType.Uri,
    quality: 20,
    correctOrientation: true,
    webUseInput: true,
  })
  return (await fetch(webPath)).blob()
}
