// Reads the phone's position.
import { Capacitor } from '@capacitor/core'
import { Geolocation } from '@capacitor/geolocation'

const options = {
  // Otherwise, the position on Android can be wrong by up to two kilometres.
  enableHighAccuracy: true,
  // A day, which is practically no limit. By default, the plugin gives up after ten seconds, but some phones need
  // longer.
  timeout: 24 * 60 * 60 * 1000,
  // Without Google's services, the plugin's own fallback only uses satellites, which most phones can't receive indoors.
  enableLocationFallback: false,
}

/** The errors of phones and browsers if the user hasn't given permission. */
const permissionDeniedCodes = ['OS-PLUG-GLOC-0003', GeolocationPositionError.PERMISSION_DENIED]
/** The errors of phones if the user has turned off the location service, and leaves it off. */
const turnedOffCodes = ['OS-PLUG-GLOC-0007', 'OS-PLUG-GLOC-0009', 'OS-PLUG-GLOC-0017']

export const isPositionPermissionDenied = (reason: unknown): boolean =>
  permissionDeniedCodes.includes((reason as { code: string }).code)

/** Reads the position without the plugin, because that needs Google's services, which some phones don't have. */
const readPositionFromWebView = () =>
  new Promise<GeolocationPosition>((resolve, reject) =>
    navigator.geolocation.getCurrentPosition(resolve, reject, options),
  )

/**
 * Returns "latitude,longitude". If the phone's plugin fails, for example without Google's services, tries again without
 * it. Rejects if the position can't be read, or the user has refused the permission or turned off the location service.
 */
export const readPosition = async (): Promise<string> => {
  const { coords } = await Geolocation.getCurrentPosition(options).catch(reason => {
    const isRefusedByUser = [...permissionDeniedCodes, ...turnedOffCodes].includes(reason.code)
    if (isRefusedByUser || !Capacitor.isNativePlatform()) throw reason
    return readPositionFromWebView()
  })
  return `${coords.latitude},${coords.longitude}`
}
