// The home of an account whose kind the app doesn't know: there is nothing to do here but to leave.
import { html } from 'lit-html'
import './shell.css'
import { name_aplication } from '../core/constants'
import { openScreen } from '../core/navigation'
import { defineScreen } from '../core/screen'
import { currentAccountScreens } from '../core/startScreens'

const leave = () => openScreen('PageEvents_backbutton', { target: 'window' })

export default defineScreen({
  window: 'framed',
  textTables: 'none',
  // Nothing else leads on from here, so without it nobody could use this phone any more.
  getCloseAction: () => (currentAccountScreens().startScreen === 'HomeAplication_p0' ? leave : undefined),
  view: () => html`<h1 class="fallback_home"><img src="img/logo2.png" alt=${name_aplication}></h1>`,
})
