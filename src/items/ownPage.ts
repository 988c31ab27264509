// The page where the owner of an item sees its state, with the actions that are possible in that state.
import { html, nothing } from 'lit-html'
import './items.css'
import { currentAccountIdAndRole } from '../core/account/currentAccount'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { button, buttonWithStatus, loadingMessage, pageFooter } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { type ItemVerbs, itemState } from '../core/wire/items'
import { toScreenName } from '../core/wire/knownScreens'
import {
  deselectItemAndGoBack,
  fromNotification,
  openItemScreen,
  openOwnItem,
  ownListScreenName,
  requireItemsSectionAccess,
  requireSelectedItem,
  selectedItemId,
} from './navigation'
import { ownItemsNav } from './ownItemsNav'
import type { OwnItem, Publication } from './publication'
import { publisherTab } from './publisherMenu'
import { submitButton } from './submitButton'

// ---- The page ----

export const ownItemScreen = (publication: Publication): ScreenDefinition => {
  const { kind, place } = publication
  // Until this screen is displayed, `contentScreen` is the one that the user comes from. Its name ends like this if it lists own
  // items: all of them (`yne`), those in one state, or offers.
  const previousScreen = toScreenName(session.contentScreen)
  const tappedList = previousScreen?.match(/myarticle_(yne|[yne]|offre)$/) ? previousScreen : undefined
  let item: OwnItem | undefined

  const itemView = (item: OwnItem) => {
    const mayChange = mayUserChange(item)
    return [kind.ownPageContent(item, mayChange), mayChange ? itemActions(publication, item) : nothing]
  }

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.own),
    guards: [requireSelectedItem(publication, fromNotification), requireItemsSectionAccess(publication)],
    parentScreen: () => tappedList ?? (item && ownListScreenName(publication, item.state)),
    load: async () => {
      item = await kind.loadOwnItem(selectedItemId(), { needsRenewable: true })
      if (!item) return deselectItemAndGoBack()
    },
    view: () => [ownItemsNav(publication), item ? itemView(item) : loadingMessage()],
  })
}

const mayUserChange = ({ ownerAccount, ownerUser }: OwnItem) => {
  const { account, role } = currentAccountIdAndRole()
  return ownerAccount === account && (role === 'admin' || ownerUser === persistent.userId)
}

// ---- The actions ----

const itemActions = (publication: Publication, item: OwnItem) => {
  const { renew } = publication.kind.requests
  const isDraft = item.state === itemState.draft
  return [
    isDraft ? editButtons(publication, item) : nothing,
    item.renewable && renew ? renewButton(publication, item, renew) : nothing,
    item.state === itemState.published ? editPublishedItemButton(publication, item) : nothing,
    deleteButton(publication, item),
    isDraft ? pageFooter(publishButton(publication, item)) : nothing,
  ]
}

const editButtons = (publication: Publication, { id, photo }: OwnItem) => {
  const { requests, createForm, previewWithoutPhotos } = publication.kind
  // Job ads that were created without photos can't have any: they show a coloured card instead.
  const canHavePhotos = requests.listPhotos && (photo || !previewWithoutPhotos)
  const editPhotos = () => openItemScreen(publication, 'myarticle_EditFoto', id)
  const editText = () => openItemScreen(publication, 'myarticle_EditTxt', id)
  return [
    canHavePhotos
      ? button(Lang_txt[txt.editPhotos], editPhotos, { id: 'idEditFoto', kind: 'secondary', icon: 'images' })
      : nothing,
    button(Lang_txt[txt.editText], editText, { kind: 'secondary', icon: 'pencil', disabled: !createForm }),
  ]
}

const renewButton = ({ kind }: Publication, { id, end }: OwnItem, renewRequest: NonNullable<ItemVerbs['renew']>) => {
  const renew = async () => (await sendRequest(renewRequest, () => ({ id, lifetime: kind.lifetime?.() ?? '' }))).outcome
  const label = html`${Lang_txt[txt.renewAd]}<br><small>${Lang_txt[txt.adEndDate]} <span id="txt_dateDell">${end}</span></small>`
  // Shows the outcome for half a second longer than other buttons. Then the button shows the current expiry date.
  const reload = () => reloadScreen(500)
  return buttonWithStatus(label, renew, {
    id: 'idADDTIMEGo',
    stateId: 'STATE_Btn_idADDTIMEGo',
    icon: 'clock',
    kind: 'secondary',
    afterOutcome: { [outcomes.done]: reload, [outcomes.refused]: reload, [outcomes.nothingToDo]: reload },
  })
}

/** Only drafts can be edited, so this button first turns the item into a draft, which others no longer see. */
const editPublishedItemButton = (publication: Publication, { id }: OwnItem) => {
  const { requests, ownPageButtonLabels } = publication.kind
  const returnToDraft = async () => (await sendRequest(requests.returnToDraft, () => ({ id }))).outcome
  return buttonWithStatus(ownPageButtonLabels?.().edit ?? Lang_txt[txt.editAd], returnToDraft, {
    id: 'idModifierGo',
    stateId: 'STATE_Btn_idModifierGo',
    icon: 'pencil',
    kind: 'secondary',
    afterOutcome: { [outcomes.done]: () => openOwnItem(publication, id, 0) },
  })
}

const deleteButton = ({ kind }: Publication, { id }: OwnItem) => {
  const deleteItem = async () => (await sendRequest(kind.requests.delete, () => ({ id }))).outcome
  return buttonWithStatus(kind.ownPageButtonLabels?.().delete ?? Lang_txt[txt.deleteAd], deleteItem, {
    id: 'idDellGo',
    stateId: 'STATE_Btn_idDellGo',
    icon: 'trash',
    kind: 'danger',
    doneDisplayMs: 0,
    afterOutcome: { [outcomes.done]: deselectItemAndGoBack, [outcomes.nothingToDo]: deselectItemAndGoBack },
  })
}

const publishButton = (publication: Publication, { id }: OwnItem) =>
  submitButton(publication, id, Lang_txt[txt.publishAd], { [outcomes.nothingToDo]: deselectItemAndGoBack })
