// The sample photos and working hours of laboratories.
import { type DayHours, dayOff } from '../../src/core/wire/laboratories'
import type { StoredPhoto } from '../answers/laboratories'
import { firstLaboratoryId } from '../people'
import { type GoodsImage, type GoodsView, goodsImageUrl } from '../web/goods'

const galleryImages: GoodsImage[] = [
  'teeth-teal',
  'wax-pink',
  'tray-blue',
  'teeth-violet',
  'discs-orange',
  'burs-olive',
]

/** The time of the latest photo in each sample gallery, in seconds. */
const latestPhotoTime = 1_766_000_000

const createPhotos = (laboratory: string, count: number) =>
  Array.from({ length: count }, (_, index): StoredPhoto => {
    // Adding the number of photos lets each gallery begin with a different picture.
    const image = galleryImages[(index + count) % galleryImages.length]!
    const view = ((index % 3) + 1) as GoodsView
    return {
      id: `${laboratory}${String(index).padStart(2, '0')}`,
      laboratory,
      address: goodsImageUrl(image, view),
      // Each photo is an hour older than the one before.
      time: String(latestPhotoTime - index * 3600),
    }
  })

const workday: DayHours = { morning: { from: '08:30', to: '12:30' }, evening: { from: '14:00', to: '18:30' } }
const saturday: DayHours = { ...dayOff, morning: { from: '09:00', to: '13:00' } }

// The ids of the sample laboratories “Laboratoire Atlas” and “Laboratoire Agdal”.
const atlasLaboratoryId = '201'
const agdalLaboratoryId = '206'

interface LaboratoryData {
  photos: StoredPhoto[]
  /** The working hours of each laboratory, by its id. Each list contains seven days, Sunday first. */
  weeks: Record<string, DayHours[]>
}

export const sampleLaboratoryDetails = (): LaboratoryData => ({
  photos: [
    ...createPhotos(firstLaboratoryId, 23),
    ...createPhotos(atlasLaboratoryId, 14),
    ...createPhotos(agdalLaboratoryId, 3),
  ],
  weeks: {
    [firstLaboratoryId]: [dayOff, workday, workday, workday, workday, workday, saturday],
    [atlasLaboratoryId]: [dayOff, workday, workday, workday, workday, workday, dayOff],
  },
})
