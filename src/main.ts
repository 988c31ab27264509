// Libraries first: this script compresses better if their code isn't mixed with ours.
import 'lit-html'
import '@capacitor/core'
import '@noble/ciphers/aes.js'
import '@noble/hashes/legacy.js'
// Nearly every screen sends requests, so the code for this is part of the script that loads first.
import './core/request/sendRequest'
import { loadDeviceInfo } from './core/device/info'
import { loadTexts } from './core/langjs'
import { loadOrReloadScreen } from './core/navigation'
import { loadAndShowScreen } from './core/screen'
import { persistent } from './core/storage/stores'
import { setValidScreenNames, toScreenName } from './core/wire/knownScreens'
import { screens } from './screens'

/** Prevents the text from switching to another font after it is displayed. Gives up after three seconds. */
const loadArabicFont = () =>
  Promise.race([
    document.fonts.load('1rem "Readex Pro"', 'ع').catch(() => {}),
    new Promise(resolve => setTimeout(resolve, 3000)),
  ])

setValidScreenNames(Object.keys(screens))
const name = toScreenName(window.location.search.slice(1)) ?? 'index'

// While the screen's own module loads, also load what every screen needs.
void loadDeviceInfo()
loadTexts(persistent.language, 'general').catch(() => {})
const fontReady = persistent.language === 'ar' ? loadArabicFont() : undefined
void loadOrReloadScreen(Promise.all([screens[name](), fontReady])).then(([module]) =>
  loadAndShowScreen(name, module.default),
)
