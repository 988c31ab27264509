// Opens the screen that the address names.
// Nearly every screen asks the servers: what that takes comes with the first piece.
import './core/request/ask'
import { readDeviceInfo } from './core/device/info'
import { loadTexts } from './core/langjs'
import { reloadWithBackoff } from './core/navigation'
import { start } from './core/screen'
import { persistent } from './core/storage/stores'
import { knowScreens, screenOf } from './core/wire/screenOf'
import { screens } from './screens'

knowScreens(Object.keys(screens))
const name = screenOf(window.location.search.slice(1)) ?? 'index'
// What every screen needs comes along while its own module loads.
void readDeviceInfo()
loadTexts(persistent.language, 'general').catch(() => {})
// Arabic words wait for their typeface: it would be asked for when they stand there already, and change them all. One that
// doesn't come keeps nobody from reading them.
const letters =
  persistent.language === 'ar' &&
  Promise.race([
    document.fonts.load('1rem "Readex Pro"', 'ع').catch(() => {}),
    new Promise(enough => setTimeout(enough, 3000)),
  ])
void Promise.all([screens[name](), letters]).then(([module]) => start(name, module.default), reloadWithBackoff)
