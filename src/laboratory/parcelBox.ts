// The parcel box is a service of its own, which this app doesn't have. Its screens say so.
import { html } from 'lit-html'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { function_MENU, menuTab } from '../core/menus'
import { defineScreen } from '../core/screen'
import { emptyState, pageHeader, uiText } from '../core/ui'
import { parcelBoxNav } from './parcelBoxNav'

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => function_MENU(menuTab.laboratories),
  view: () => html`
    ${parcelBoxNav()} ${pageHeader(Lang_txt[txt.parcelBox], { back: goBack })} ${emptyState(uiText('unavailable'))}`,
})
