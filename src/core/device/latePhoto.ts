// Android may end the app while its camera is open. The photo comes when the app has started anew, and so does what it
// is for.
import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { openNamed } from '../navigation'
import { own } from '../storage/own'
import { session } from '../storage/stores'

export const keepPurpose = () => {
  const { PAGE_TempValue, Lastpage_HomeAplication } = session
  own.photoFor = JSON.stringify([window.location.search.slice(1), { PAGE_TempValue, Lastpage_HomeAplication }])
}

export const forgetPurpose = () => {
  own.photoFor = ''
}

/** Takes a photo that came late to where it belongs. */
export const resumePhoto = () => {
  if (!Capacitor.isNativePlatform()) return
  void App.addListener('appRestoredResult', ({ data }) => {
    if (!data?.webPath || !own.photoFor) return
    const [screen, purpose] = JSON.parse(own.photoFor)
    Object.assign(session, purpose, { latePhoto: data.webPath })
    openNamed(screen)
  })
}
