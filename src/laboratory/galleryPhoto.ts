// Takes a photo for the laboratory's gallery.
import { currentAccess } from '../core/account'
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { IDLABO_list_LABO_gallery_add } from '../core/wire/laboratories'

const account = () => currentAccess().account

const capture = (from: 'camera' | 'library') =>
  photoCaptureScreen({
    source: from,
    resultScreen: 'HomeAplication_laboratoire_dentaire_p1-GalleryEdit',
    uploadScript: 'up_Mirvale',
    uploadParams: () => ({ n: account() }),
    verb: IDLABO_list_LABO_gallery_add,
    getValues: stored => ({ account: account(), ...stored }),
  })

export const cameraScreen = capture('camera')
export const photoLibraryScreen = capture('library')
