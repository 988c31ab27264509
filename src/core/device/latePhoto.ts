// The phone may end the app while a photo is taken, chosen or on its way. What it was for is still known then: a photo that
// the phone's camera or gallery was asked for comes when the app has started anew, and any other has to be taken again.
import { App } from '@capacitor/app'
import { openNamed } from '../navigation'
import { storedName } from '../storage/keys'
import { session } from '../storage/stores'
import { userStorage } from '../storage/userStorage'

type Purpose = [screen: string, before: Record<string, string>, comesLate: boolean]

/** What the screen that wants the photo needs to stand as before, like the card of a job ad or the places of a product. */
const needed = ['contentScreen', 'handOver', 'jobAdLook', 'jobAdCard', 'jobAdText', 'morePhotos'] as const

const purpose = () => (userStorage.pendingPhoto ? (JSON.parse(userStorage.pendingPhoto) as Purpose) : undefined)

export const keepPurpose = (comesLate = false) => {
  // Stored names, because the app may be updated before the phone reads this again.
  const before = Object.fromEntries(needed.map(key => [storedName(key), session[key]]))
  const kept: Purpose = [window.location.search.slice(1), before, comesLate]
  userStorage.pendingPhoto = JSON.stringify(kept)
}

/** True when a photo is lost with it. */
export const forgetPurpose = () => {
  const left = purpose()
  userStorage.pendingPhoto = ''
  return left?.[2] === false
}

/** Takes a photo that came late to where it belongs, and whoever has lost one to where they can add it again. */
export const resumePhoto = () => {
  const left = purpose()
  if (!left) return
  const [screen, before, comesLate] = left
  const goOn = (latePhoto = '') => {
    Object.assign(session, before, { latePhoto })
    openNamed(screen)
  }
  if (!comesLate) return goOn()
  // It comes with this start, or never.
  forgetPurpose()
  void App.addListener('appRestoredResult', ({ data }) => {
    const { webPath } = data?.files?.[0] ?? data ?? {}
    if (webPath) goOn(webPath)
  })
}
