// Opens the screen that the address names.
import { start } from './core/screen'
import { screenOf } from './core/screenNames'
import { screens } from './screens'

const name = screenOf(decodeURIComponent(window.location.search.slice(1))) ?? 'index'
const { default: screen } = await screens[name]()
await start(name, screen)
