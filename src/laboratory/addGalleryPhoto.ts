// Adds a photo to the laboratory's gallery, from the camera or from the phone's photo library.
import { currentAccountIdAndRole } from '../core/account'
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { addLaboratoryPhotoRequest } from '../core/wire/laboratories'

const accountId = () => currentAccountIdAndRole().account

/** The parameters for the upload script, which expects the account's id as `n`. */
const uploadParams = () => ({ n: accountId() })

/**
 * Returns a screen that gets a photo from the camera or the photo library, uploads it with the servers' script `up_Mirvale`,
 * and then adds it to the laboratory's gallery.
 */
const captureScreen = (source: 'camera' | 'library') =>
  photoCaptureScreen({
    source,
    resultScreen: 'HomeAplication_laboratoire_dentaire_p1-GalleryEdit',
    uploadScript: 'up_Mirvale',
    uploadParams,
    verb: addLaboratoryPhotoRequest,
    getValues: uploadedPhoto => ({ account: accountId(), ...uploadedPhoto }),
  })

export const cameraScreen = captureScreen('camera')
export const photoLibraryScreen = captureScreen('library')
