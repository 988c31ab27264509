// Adds a photo to the laboratory's gallery, from the camera or from the phone's photo library.
import { currentAccess } from '../core/account'
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { IDLABO_list_LABO_gallery_add } from '../core/wire/laboratories'

const accountId = () => currentAccess().account

const captureScreen = (from: 'camera' | 'library') =>
  photoCaptureScreen({
    from,
    foundOn: 'HomeAplication_laboratoire_dentaire_p1-GalleryEdit',
    script: 'up_Mirvale',
    query: () => ({ n: accountId() }),
    verb: IDLABO_list_LABO_gallery_add,
    values: storedPhoto => ({ account: accountId(), ...storedPhoto }),
  })

export const cameraScreen = captureScreen('camera')
export const photoLibraryScreen = captureScreen('library')
