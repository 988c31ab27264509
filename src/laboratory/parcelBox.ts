// Placeholder for the screens of the parcel box, a separate service that the app doesn't offer yet.
import { html } from 'lit-html'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { defineScreen } from '../core/screen'
import { emptyState, pageHeader, uiText } from '../core/ui'
import { parcelBoxNavBar } from './parcelBoxNavBar'

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  view: () => html`
    ${parcelBoxNavBar()} ${pageHeader(Lang_txt[txt.parcelBox], { back: goBack })} ${emptyState(uiText('unavailable'))}`,
})
