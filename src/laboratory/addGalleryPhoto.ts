// Adds a photo to the laboratory's gallery, from the camera or from the phone's photo library.
import { currentAccountIdAndRole } from '../core/account/currentAccount'
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { addLaboratoryPhotoRequest } from '../core/wire/laboratories'

const { account } = currentAccountIdAndRole()

const captureScreen = (source: 'camera' | 'library') =>
  photoCaptureScreen({
    source,
    uploadScript: `up_Mirvale.php?n=${account}`,
    verb: addLaboratoryPhotoRequest,
    getValues: uploadedPhoto => ({ account, ...uploadedPhoto }),
  })

export const cameraScreen = captureScreen('camera')
export const photoLibraryScreen = captureScreen('library')
