// Reads the version of the WebView, the part of the phone that displays the app. The app doesn't work if it is too old.
import { deviceField, deviceInfo } from './info'
import { openAppStore } from './links'

interface BrowserData {
  getHighEntropyValues(names: ['fullVersionList']): Promise<{ fullVersionList?: { brand: string; version: string }[] }>
}

/** The build number to assume if the browser hides its own. Browsers have been able to hide it since this build. */
const firstHiddenBuild = 4951

/** Converts a WebView version to the app store's version code: 95.0.4638.74 becomes 463807400. */
export const toVersionCode = (version: string): number => {
  const [, , build = 0, patch = 0] = version.split('.').map(Number)
  return (build || firstHiddenBuild) * 100_000 + patch * 100
}

export const webViewVersionCode = async (): Promise<number> => {
  const { userAgentData } = navigator as { userAgentData?: BrowserData }
  const { fullVersionList = [] } = (await userAgentData?.getHighEntropyValues(['fullVersionList'])) ?? {}
  const listedVersion = fullVersionList.find(({ brand }) => /Chromium|WebView/.test(brand))?.version
  return toVersionCode(listedVersion ?? navigator.userAgent.match(/Chrome\/([\d.]+)/)?.[1] ?? '')
}

/** Opens the app store, where the user can update the WebView. */
export const openWebViewStorePage = (): Promise<boolean> => {
  // On Android 7 to 9, the WebView is part of Chrome.
  const isPartOfChrome = /^[789]\b/.test(deviceInfo(deviceField.systemVersion))
  return openAppStore(`market://details?id=${isPartOfChrome ? 'com.android.chrome' : 'com.google.android.webview'}`)
}
