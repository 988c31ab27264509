import { Geolocation } from '@capacitor/geolocation'

const options = {
  // Asked for less, Android tells a place up to two kilometres off.
  enableHighAccuracy: true,
  // A phone that is slow to find out still succeeds; by itself the service gives up after ten seconds.
  timeout: 24 * 60 * 60 * 1000,
}

/** One reading, "latitude,longitude"; it fails when the phone can't or may not tell. */
export const readPosition = async () => {
  const { coords } = await Geolocation.getCurrentPosition(options)
  return `${coords.latitude},${coords.longitude}`
}
