// The home of an account whose kind the app doesn't know: there is nothing to do here.
import { html } from 'lit-html'
import './shell.css'
import { name_aplication } from '../core/constants'
import { screen } from '../core/screen'

export default screen({
  window: 'framed',
  tables: 'none',
  view: () => html`<h1 class="fallback_home"><img src="img/logo2.png" alt=${name_aplication}></h1>`,
})
