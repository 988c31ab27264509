// Takes a photo for the laboratory's gallery.
import { currentAccess } from '../core/account'
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { IDLABO_list_LABO_gallery_add } from '../core/wire/laboratories'

const account = () => currentAccess().account

const capture = (from: 'camera' | 'library') =>
  photoCaptureScreen({
    from,
    foundOn: 'HomeAplication_laboratoire_dentaire_p1-GalleryEdit',
    script: 'up_Mirvale',
    query: () => ({ n: account() }),
    verb: IDLABO_list_LABO_gallery_add,
    values: stored => ({ account: account(), ...stored }),
  })

export const cameraScreen = capture('camera')
export const photoLibraryScreen = capture('library')
