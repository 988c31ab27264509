// Adds a photo to the laboratory's gallery, from the camera or from the phone's photo library.
import { currentAccountIdAndRole } from '../core/account'
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { IDLABO_list_LABO_gallery_add } from '../core/wire/laboratories'

const accountId = () => currentAccountIdAndRole().account

/** Returns a screen that gets a photo from the camera or the photo library, and adds it to the laboratory's gallery. */
const captureScreen = (source: 'camera' | 'library') =>
  photoCaptureScreen({
    source,
    resultScreen: 'HomeAplication_laboratoire_dentaire_p1-GalleryEdit',
    uploadScript: 'up_Mirvale',
    // The upload script expects the account's id under this name.
    uploadParams: () => ({ n: accountId() }),
    verb: IDLABO_list_LABO_gallery_add,
    getValues: uploadedPhoto => ({ account: accountId(), ...uploadedPhoto }),
  })

export const cameraScreen = captureScreen('camera')
export const photoLibraryScreen = captureScreen('library')
