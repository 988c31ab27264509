import { Capacitor } from '@capacitor/core'
import { Geolocation } from '@capacitor/geolocation'

const options = {
  // Asked for less, Android tells a place up to two kilometres off.
  enableHighAccuracy: true,
  // A phone that is slow to find out still succeeds; by itself the service gives up after ten seconds.
  timeout: 24 * 60 * 60 * 1000,
  // Without Google's services most phones would look for satellites alone, and find none inside a house.
  enableLocationFallback: false,
}

/** How the phone and a browser say that the person doesn't let the app know. */
const refused = ['OS-PLUG-GLOC-0003', GeolocationPositionError.PERMISSION_DENIED]
/** Positions are switched off, and stay so. */
const off = ['OS-PLUG-GLOC-0007', 'OS-PLUG-GLOC-0009', 'OS-PLUG-GLOC-0017']

export const isPositionPermissionDenied = (reason: unknown) => refused.includes((reason as { code: string }).code)

/** One reading, "latitude,longitude"; it fails when the phone can't or may not tell. */
export const readPosition = async () => {
  const { coords } = await Geolocation.getCurrentPosition(options).catch(reason => {
    if (!Capacitor.isNativePlatform() || [...refused, ...off].includes(reason.code)) throw reason
    // It needs Google's services, which not every phone has. The WebView finds the place by itself.
    return new Promise<GeolocationPosition>((found, failed) =>
      navigator.geolocation.getCurrentPosition(found, failed, options),
    )
  })
  return `${coords.latitude},${coords.longitude}`
}
