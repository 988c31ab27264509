import { Geolocation } from '@capacitor/geolocation'

/** A phone that is slow to find out still succeeds; by itself the service gives up after ten seconds. */
const noLimit = { timeout: 24 * 60 * 60 * 1000 }

/** One reading, "latitude,longitude"; it fails when the phone can't or may not tell. */
export const readPosition = async () => {
  const { coords } = await Geolocation.getCurrentPosition(noLimit)
  return `${coords.latitude},${coords.longitude}`
}
