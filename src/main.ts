// Opens the screen that the address names.
import { readDevice } from './core/device/info'
import { loadTexts } from './core/langjs'
import { start } from './core/screen'
import { persistent } from './core/stores'
import { screenOf } from './core/wire/screenNames'
import { screens } from './screens'

const name = screenOf(window.location.search.slice(1)) ?? 'index'
// What every screen needs comes along while its own module loads.
void readDevice()
void loadTexts(persistent.LSL_CG_lang, 'general')
const { default: screen } = await screens[name]()
await start(name, screen)
