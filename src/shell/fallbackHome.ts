// The home of an account whose kind the app doesn't know: there is nothing to do here but to leave.
import { html } from 'lit-html'
import './shell.css'
import { name_aplication } from '../core/constants'
import { openScreen } from '../core/navigation'
import { screen } from '../core/screen'
import { currentAccountStart } from '../core/startScreens'

const leave = () => openScreen('PageEvents_backbutton', { in: 'window' })

export default screen({
  window: 'framed',
  tables: 'none',
  // Nothing else leads on from here, so without it nobody could use this phone any more.
  getCloseAction: () => (currentAccountStart().start === 'HomeAplication_p0' ? leave : undefined),
  view: () => html`<h1 class="fallback_home"><img src="img/logo2.png" alt=${name_aplication}></h1>`,
})
