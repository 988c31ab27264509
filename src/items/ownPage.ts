// The page where the owner of an item sees its state, with the actions that are possible in that state.
import { html, nothing, type TemplateResult } from 'lit-html'
import './items.css'
import { currentAccountIdAndRole } from '../core/account/currentAccount'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { button, buttonWithStatus, card, labelledValueList, loadingMessage, pageFooter } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { type ItemVerbs, itemState } from '../core/wire/items'
import { toScreenName } from '../core/wire/knownScreens'
import { accountItemsNav } from './accountItemsNav'
import {
  deselectItemAndGoBack,
  fromNotification,
  openItemScreen,
  ownItemPage,
  ownListScreenName,
  requireItemsSectionAccess,
  requireSelectedItem,
  selectedItemId,
} from './navigation'
import type { OwnItem, Publication } from './publication'
import { publisherTab } from './publisherMenu'
import { submitButton } from './submitButton'

// ---- The buttons for editing and deleting the item ----

interface SelectedItem {
  publication: Publication
  id: string
  item: OwnItem
}

const editButtons = ({ publication, id, item }: SelectedItem) => {
  const { requests, createForm, previewWithoutPhotos } = publication.kind
  // Job ads that were created without photos can't have any: they show a coloured card instead.
  const canHavePhotos = item.photo !== '' || !previewWithoutPhotos
  return html`
    <div class="pair">
      ${button(Lang_txt[txt.editPhotos], () => openItemScreen(publication, 'myarticle_EditFoto', id), {
        id: 'idEditFoto',
        kind: 'secondary',
        icon: 'images',
        hidden: !requests.listPhotos || !canHavePhotos,
      })}
      ${button(Lang_txt[txt.editText], () => openItemScreen(publication, 'myarticle_EditTxt', id), {
        kind: 'secondary',
        icon: 'pencil',
        disabled: !createForm,
      })}
    </div>`
}

/** Only drafts can be edited, so this button first turns the item into a draft, which others no longer see. */
const editPublishedItemButton = ({ publication, id }: SelectedItem) => {
  const { requests, ownItems } = publication.kind
  const returnToDraft = async () => (await sendRequest(requests.returnToDraft, () => ({ id }))).outcome
  return buttonWithStatus(ownItems.buttonLabels?.().edit ?? Lang_txt[txt.editAd], returnToDraft, {
    id: 'idModifierGo',
    stateId: 'STATE_Btn_idModifierGo',
    icon: 'pencil',
    kind: 'secondary',
    afterOutcome: { [outcomes.done]: () => openItemScreen(publication, ownItemPage, id, 0) },
  })
}

const renewButton = ({ publication, id, item }: SelectedItem, renewRequest: NonNullable<ItemVerbs['renew']>) => {
  const renew = async () =>
    (await sendRequest(renewRequest, () => ({ id, lifetime: publication.kind.lifetime?.() ?? '' }))).outcome
  const label = html`${Lang_txt[txt.renewAd]}<br><small>${Lang_txt[txt.adEndDate]} <span id="txt_dateDell">${item.end}</span></small>`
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

const deleteButton = ({ publication, id }: SelectedItem) => {
  const { requests, ownItems } = publication.kind
  const deleteItem = async () => (await sendRequest(requests.delete, () => ({ id }))).outcome
  return buttonWithStatus(ownItems.buttonLabels?.().delete ?? Lang_txt[txt.deleteAd], deleteItem, {
    id: 'idDellGo',
    stateId: 'STATE_Btn_idDellGo',
    icon: 'trash',
    kind: 'danger',
    doneDisplayMs: 0,
    afterOutcome: { [outcomes.done]: deselectItemAndGoBack, [outcomes.nothingToDo]: deselectItemAndGoBack },
  })
}

const ownItemActions = (selected: SelectedItem): TemplateResult => {
  const { publication, id, item } = selected
  const { requests } = publication.kind
  const isDraft = item.state === itemState.draft
  const publishButton = () =>
    submitButton(publication, id, Lang_txt[txt.publishAd], { [outcomes.nothingToDo]: deselectItemAndGoBack })
  return html`
    <div class="own_actions">
      ${isDraft ? editButtons(selected) : nothing}
      ${item.renewable && requests.renew ? renewButton(selected, requests.renew) : nothing}
      ${item.state === itemState.published ? editPublishedItemButton(selected) : nothing}
      ${deleteButton(selected)}
    </div>
    ${isDraft ? pageFooter(publishButton()) : nothing}`
}

// ---- The page ----

const mayUserChange = ({ ownerAccount, ownerUser }: OwnItem) => {
  const { account, role } = currentAccountIdAndRole()
  return ownerAccount === account && (role === 'admin' || ownerUser === persistent.userId)
}

/** If the item can be renewed, the button for that already contains its expiry date. */
const expiryCard = ({ end, renewable }: OwnItem) =>
  end && !renewable
    ? card(labelledValueList([{ id: 'txt_dateDell', label: Lang_txt[txt.adEndDate], value: end }]))
    : nothing

const itemView = (publication: Publication, id: string, item: OwnItem) => {
  const { ownItems } = publication.kind
  const mayChange = mayUserChange(item)
  return [
    ownItems.pageContent(item, mayChange),
    expiryCard(item),
    mayChange ? ownItemActions({ publication, id, item }) : nothing,
  ]
}

export const ownItemScreen = (publication: Publication): ScreenDefinition => {
  const { kind, place } = publication
  const id = selectedItemId()
  // Until this screen is displayed, `contentScreen` is the one that the user comes from.
  const previousScreen = toScreenName(session.contentScreen)
  const tappedList = previousScreen?.match(/myarticle_(yne|offre|[yne])$/) ? previousScreen : undefined
  let item: OwnItem | undefined

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.own),
    guards: [requireSelectedItem(publication, fromNotification), requireItemsSectionAccess(publication)],
    parentScreen: () => tappedList ?? (item && ownListScreenName(publication, item.state)),
    load: async () => {
      item = await kind.ownItems.loadItem(id, { needsRenewable: true })
      if (!item) return deselectItemAndGoBack()
    },
    view: () => html`
      ${accountItemsNav(publication)}
      ${item ? itemView(publication, id, item) : loadingMessage()}`,
  })
}
