// The system component that shows the app's pages. An old one can't show them.
import { function_deviceinfox } from './info'
import { openAppStore } from './links'

interface BrowserData {
  getHighEntropyValues(names: ['fullVersionList']): Promise<{ fullVersionList?: { brand: string; version: string }[] }>
}

/** A browser that hides its build is at least of this one. */
const firstHiddenBuild = 4951

/** The way the app store counts versions: 95.0.4638.74 is 463807400. */
export const toVersionCode = (version: string) => {
  const [, , build = 0, patch = 0] = version.split('.').map(Number)
  return (build || firstHiddenBuild) * 100_000 + patch * 100
}

export const webViewVersionCode = async () => {
  const { userAgentData } = navigator as { userAgentData?: BrowserData }
  const { fullVersionList = [] } = (await userAgentData?.getHighEntropyValues(['fullVersionList'])) ?? {}
  const named = fullVersionList.find(({ brand }) => /Chromium|WebView/.test(brand))?.version
  return toVersionCode(named ?? navigator.userAgent.match(/Chrome\/([\d.]+)/)?.[1] ?? '')
}

/** On Android 7 to 9 it is a part of Chrome. */
const component = () => (/^[789]\b/.test(function_deviceinfox(2)) ? 'com.android.chrome' : 'com.google.android.webview')

export const openWebViewStorePage = () => openAppStore(`market://details?id=${component()}`)
