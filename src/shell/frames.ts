// The two frames in which a signed-in person works: the header, and the content below it.
import './shell.css'
import { currentCountry } from '../core/account'
import { onBackKeyDown } from '../core/back'
import { onNotificationTap } from '../core/device/notifications'
import { resumePendingPhoto } from '../core/device/pendingPhoto'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { isFramed, openScreen, screenUrl } from '../core/navigation'
import { hasUnansweredNotice } from '../core/request/unanswered'
import { defineScreen, requireSignIn } from '../core/screen'
import { currentAccountScreens } from '../core/startScreens'
import { persistent, session } from '../core/storage/stores'
import { isWindowSignedIn, userStorage } from '../core/storage/userStorage'
import type { ScreenName } from '../core/wire/screenNames'
import { screenOf } from '../core/wire/screenOf'
import { resumeAdvertisement } from './advertisement'
import { markShellReady } from './forScreens'
import { tellAgain } from './interruptWith'
import { openTarget, replayTap } from './localNotifications'
import { keepPlaces } from './scrolling'

const frame = (id: string, name: ScreenName) => {
  const element = document.createElement('iframe')
  element.id = id
  element.name = id
  element.title = document.title
  element.allowFullscreen = true
  element.src = screenUrl(name)
  return element
}

/** The frames load while the shell itself gets ready, so they are there almost as soon as a single screen is. */
const openFrames = () => {
  const { startScreen: start, screenInfix: infix } = currentAccountScreens()
  session.screenInfix = infix
  const last = screenOf(session.contentScreen) ?? start
  session.contentScreen = last
  const page = document.getElementById('AllPage') as HTMLElement
  page.classList.remove('AllPage_animation')
  const content = frame('idHomeframe', last)
  keepPlaces(content)
  page.append(frame('idHomeconfig', 'HomeAplication_config'), content)
  page.hidden = false
}

if (!isFramed() && isWindowSignedIn()) openFrames()

/** Whoever has something to read is asked nothing before. The screen below has perhaps told it when the shell is ready. */
const reads = hasUnansweredNotice(`?${session.contentScreen}`) || persistent.flashMessage !== ''

/** The phone asks for its person's permission from the third opening of the app on, and again after a refusal. */
const askToNotify = () => {
  const state = persistent.notificationPermission
  if (state === 'y') return
  if (Number(state) >= 2) openScreen('PageEvents_notifications', { delayMs: 100 })
  else persistent.notificationPermission = String(Number(state) + 1)
}

export default defineScreen({
  window: 'whole',
  onBackKey: onBackKeyDown,
  onOffline: () => {
    tellAgain()
    openScreen('PageEvents_ConnectionInternet')
  },
  guards: [requireSignIn],
  view: () => '',
  onFirstRender: () => {
    document.getElementById('idHomeconfig')?.setAttribute('title', Lang_txt_G[txtG.quickAccessMenu])
    persistent.notifications ||= 'on'
    // What loads the shell anew, like a photo, is no opening of the app. Nor is anybody stopped who comes for something.
    const counts = !session.isShellOpened && !session.pendingNotification && !userStorage.pendingPhoto
    session.isShellOpened = 'y'
    void onNotificationTap((target, action) => openTarget(target, action, 400))
    replayTap()
    markShellReady()
    resumePendingPhoto()
    if (persistent.citiesCountry !== currentCountry().country) {
      void import('./repairCityList').then(({ repairCityList }) => repairCityList())
    }
    if (counts && !reads) askToNotify()
    resumeAdvertisement()
  },
})
