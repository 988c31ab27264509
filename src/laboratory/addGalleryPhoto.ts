// Adds a photo to the laboratory's gallery, from the camera or from the phone's photo library.
import { currentAccountIdAndRole } from '../core/account/currentAccount'
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { addLaboratoryPhotoRequest } from '../core/wire/laboratories'

const accountId = () => currentAccountIdAndRole().account

const captureScreen = (source: 'camera' | 'library') =>
  photoCaptureScreen({
    source,
    retryScreen: 'HomeAplication_laboratoire_dentaire_p1-GalleryEdit',
    uploadScript: 'up_Mirvale',
    uploadParams: () => ({ n: accountId() }),
    verb: addLaboratoryPhotoRequest,
    getValues: uploadedPhoto => ({ account: accountId(), ...uploadedPhoto }),
  })

export const cameraScreen = captureScreen('camera')
export const photoLibraryScreen = captureScreen('library')
