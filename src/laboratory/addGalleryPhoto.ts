// Adds a photo to the laboratory's gallery, from the camera or from the phone's photo library.
import { currentAccess } from '../core/account'
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { IDLABO_list_LABO_gallery_add } from '../core/wire/laboratories'

const accountId = () => currentAccess().account

const captureScreen = (source: 'camera' | 'library') =>
  photoCaptureScreen({
    source,
    resultScreen: 'HomeAplication_laboratoire_dentaire_p1-GalleryEdit',
    uploadScript: 'up_Mirvale',
    uploadParams: () => ({ n: accountId() }),
    verb: IDLABO_list_LABO_gallery_add,
    getValues: storedPhoto => ({ account: accountId(), ...storedPhoto }),
  })

export const cameraScreen = captureScreen('camera')
export const photoLibraryScreen = captureScreen('library')
