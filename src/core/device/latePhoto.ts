// The phone may end the app while a photo is taken, chosen or on its way. What it was for is still known then: a photo of
// the phone's own camera comes when the app has started anew, and any other has to be taken again.
import { App } from '@capacitor/app'
import { openNamed } from '../navigation'
import { own } from '../storage/own'
import { session } from '../storage/stores'

type Purpose = [screen: string, before: Partial<typeof session>, comesLate: boolean]

const purpose = () => (own.photoFor ? (JSON.parse(own.photoFor) as Purpose) : undefined)

export const keepPurpose = (comesLate = false) => {
  const { PAGE_TempValue, Lastpage_HomeAplication } = session
  const kept: Purpose = [window.location.search.slice(1), { PAGE_TempValue, Lastpage_HomeAplication }, comesLate]
  own.photoFor = JSON.stringify(kept)
}

/** True when a photo is lost with it. */
export const forgetPurpose = () => {
  const left = purpose()
  own.photoFor = ''
  return left?.[2] === false
}

const goOn = (latePhoto = '') => {
  const [screen, before] = purpose() ?? ['', {}]
  Object.assign(session, before, { latePhoto })
  openNamed(screen)
}

/** Takes a photo that came late to where it belongs, and whoever has lost one to where they can add it again. */
export const resumePhoto = () => {
  const left = purpose()
  if (!left) return
  const [, , comesLate] = left
  if (!comesLate) return goOn()
  void App.addListener('appRestoredResult', ({ data }) => {
    if (data?.webPath) goOn(data.webPath)
    else forgetPurpose()
  })
}
