import { Geolocation } from '@capacitor/geolocation'

const options = {
  // Without this, the location on Android can be wrong by up to two kilometres.
  enableHighAccuracy: true,
  // One day, which is practically no limit. The plugin's default is ten seconds, but some phones need longer.
  timeout: 24 * 60 * 60 * 1000,
  // Without Google's services, the plugin's fallback only uses satellites, which most phones can't receive indoors.
  enableLocationFallback: false,
}

const readPositionFromWebView = () =>
  new Promise<GeolocationPosition>((resolve, reject) =>
    navigator.geolocation.getCurrentPosition(resolve, reject, options),
  )

/** Returns "latitude,longitude". Rejects if the location isn't available or the user doesn't allow it. */
export const readCoordinates = async (): Promise<string> => {
  // The plugin needs Google's services, which some phones don't have.
  const { coords } = await Geolocation.getCurrentPosition(options).catch(readPositionFromWebView)
  return `${coords.latitude},${coords.longitude}`
}
