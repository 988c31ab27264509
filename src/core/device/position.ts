import { Capacitor } from '@capacitor/core'
import { Geolocation } from '@capacitor/geolocation'

const options = {
  // Without this, the location on Android can be wrong by up to two kilometres.
  enableHighAccuracy: true,
  // One day, which is practically no limit. The plugin's default is ten seconds, but some phones need longer.
  timeout: 24 * 60 * 60 * 1000,
  // Without Google's services, the plugin's fallback only uses satellites, which most phones can't receive indoors.
  enableLocationFallback: false,
}

/** The error codes that phones and browsers report if the user has denied access to their location. */
const permissionDeniedCodes = ['OS-PLUG-GLOC-0003', GeolocationPositionError.PERMISSION_DENIED]
/** The error codes that phones report if the location service is off, and the user doesn't turn it on. */
const turnedOffCodes = ['OS-PLUG-GLOC-0007', 'OS-PLUG-GLOC-0009', 'OS-PLUG-GLOC-0017']

export const isPositionPermissionDenied = (reason: unknown): boolean =>
  permissionDeniedCodes.includes((reason as { code: string }).code)

const readPositionFromWebView = () =>
  new Promise<GeolocationPosition>((resolve, reject) =>
    navigator.geolocation.getCurrentPosition(resolve, reject, options),
  )

/** Returns "latitude,longitude". Rejects if the location isn't available or the user doesn't allow it. */
export const readCoordinates = async (): Promise<string> => {
  const { coords } = await Geolocation.getCurrentPosition(options).catch(reason => {
    const isDeniedOrTurnedOff = [...permissionDeniedCodes, ...turnedOffCodes].includes(reason.code)
    if (isDeniedOrTurnedOff || !Capacitor.isNativePlatform()) throw reason
    // Try again without the plugin, because it needs Google's services, which some phones don't have.
    return readPositionFromWebView()
  })
  return `${coords.latitude},${coords.longitude}`
}
