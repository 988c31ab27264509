// The screens where users take or select a photo for an item. Then the screen with the item's photos opens again.
import { photoCaptureScreen } from '../core/capture/photoCapture'
import type { PhotoSource } from '../core/device/camera'
import type { ScreenDefinition } from '../core/screen'
import { readScreenParams } from '../core/screenParams'
import type { Publication } from './publication'

export const itemPhotoScreen = ({ kind, place }: Publication, source: PhotoSource): ScreenDefinition => {
  const [id = '', slot = '', replacedFile = ''] = readScreenParams()
  return photoCaptureScreen({
    source,
    requiredParams: { kind: kind.code, fallbackScreen: place.homeScreen },
    uploadScript: `${kind.uploadScript}.php?n=${id}&fotoLast=${replacedFile}`,
    verb: kind.requests.addPhoto,
    getValues: photo => ({ ...photo, id, slot }),
  })
}
