// Opens the screen that the address names.

// Libraries first: this script compresses better if their code isn't mixed with ours.
import 'lit-html'
import '@capacitor/core'
import '@noble/ciphers/aes.js'
import '@noble/hashes/legacy.js'
// Nearly every screen sends requests, so the code for them is part of the first script.
import './core/request/sendRequest'
import { readDeviceInfo } from './core/device/info'
import { loadTexts } from './core/langjs'
import { reloadWithBackoff } from './core/navigation'
import { loadAndShowScreen } from './core/screen'
import { persistent } from './core/storage/stores'
import { setValidScreenNames, toScreenName } from './core/wire/knownScreens'
import { screens } from './screens'

/**
 * Resolves once the font for Arabic is loaded. If it loaded later, all words would change after they are displayed.
 * Without it, the app continues after three seconds.
 */
const loadArabicFont = () =>
  Promise.race([
    document.fonts.load('1rem "Readex Pro"', 'ع').catch(() => {}),
    new Promise(resolve => setTimeout(resolve, 3000)),
  ])

setValidScreenNames(Object.keys(screens))
const name = toScreenName(window.location.search.slice(1)) ?? 'index'

// Load what every screen needs at the same time as the screen's own module.
void readDeviceInfo()
loadTexts(persistent.language, 'general').catch(() => {})
const fontReady = persistent.language === 'ar' ? loadArabicFont() : undefined
void Promise.all([screens[name](), fontReady]).then(
  ([module]) => loadAndShowScreen(name, module.default),
  reloadWithBackoff,
)
