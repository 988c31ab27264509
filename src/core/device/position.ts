import { Geolocation } from '@capacitor/geolocation'

/** One reading, "latitude,longitude"; it fails when the phone can't or may not tell. */
export const readPosition = async () => {
  const { coords } = await Geolocation.getCurrentPosition()
  return `${coords.latitude},${coords.longitude}`
}
