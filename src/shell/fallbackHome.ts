// The start screen of accounts whose kind the app doesn't know. It only shows the logo.
import { html } from 'lit-html'
import './shell.css'
import { appName } from '../core/constants'
import { openScreen } from '../core/navigation'
import { defineScreen } from '../core/screen'

export default defineScreen({
  window: 'framed',
  textTables: 'none',
  // Accounts of an unknown kind have no menu, so the back key opens the quick menu, where the user can log out.
  onBackKey: () => openScreen('PageEvents_backbutton', { target: 'window' }),
  view: () => html`<h1 class="fallback_home"><img src="img/logo2.png" alt=${appName}></h1>`,
})
