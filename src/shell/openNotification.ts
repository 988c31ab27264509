// Opens what a notification is about: a screen of the app, a website or a phone number.
import { dialNumber, openExternalPage } from '../core/device/links'
import { localized } from '../core/langjs'
import { session } from '../core/storage/stores'
import { openAlert } from '../core/ui/popup'
import { externalLinkCodec, screenForNotification, storageEntryCodec } from '../core/wire/shell'
import { isScreenOfAccount, publicScreens } from './notificationScreens'
import { openScreenKeepingMessages } from './openScreenKeepingMessages'
import { letScreenOfferOtherAccount, showOtherAccountAlert } from './otherAccountOffer'

const notAvailableText = {
  fr: 'Ce compte ne peut pas afficher ce contenu.',
  ar: 'لا يمكن لهذا الحساب عرض هذا المحتوى.',
  en: 'This account can’t show what you opened.',
}

/** Matches screen parameters that select an item, for example "NOTIFICATION<@@>7" for the item with the id 7. */
const itemParams = /^(NOTIFICATION|ADS|DERIRIRIVERIV|JOBESTAGE|VENDEUR|ANONNCE)<@@>[^<]+$/

/** Selects the item that a notification or advertisement links to, so that the next screen shows it. */
const selectItem = (encodedItem: string) => {
  const { store, key, value } = storageEntryCodec.read(encodedItem)
  // Accept only screen parameters, so that a notification can't change other data of the app. They are stored in the
  // session storage ("SS") with the key `PAGE_TempValue`.
  const isItem = store === 'SS' && key === 'PAGE_TempValue' && itemParams.test(value)
  if (isItem) session.screenParams = value
  // Without an item, the next screen mustn't look for the item of an earlier notification.
  else if (session.screenParams.startsWith('NOTIFICATION')) session.screenParams = ''
}

/** Opens the screen of a notification or advertisement, or shows an alert if this account doesn't have the screen. */
export const openNotificationOrAdScreen = (
  screenName: string,
  itemToSelect: string,
  { isAdvertisement = false } = {},
): void => {
  const screen = screenForNotification(screenName)
  if (!screen) return
  // Alerts about earlier notifications would cover the screen that is opening.
  for (const alert of document.querySelectorAll<HTMLDialogElement>('.alert')) alert.close()
  const mayBelongToOtherAccount = !isAdvertisement && !publicScreens.includes(screen)
  if (!isScreenOfAccount(screen)) {
    if (mayBelongToOtherAccount) void showOtherAccountAlert()
    else openAlert(localized(notAvailableText))
    return
  }
  openScreenKeepingMessages(screen, () => selectItem(itemToSelect))
  // The account has the screen, but maybe not the item. Only the opened screen can find that out.
  if (mayBelongToOtherAccount) letScreenOfferOtherAccount()
}

/** `link` is "site<___>" or "tel<___>", followed by the address or the number. */
const openSiteOrDialNumber = (link: string) => {
  const { kind, value } = externalLinkCodec.read(link)
  if (kind === 'tel') dialNumber(value)
  else openExternalPage(`http://${value}`)
}

/** Called when the user taps a notification. After a delay, opens the screen `target` with the item that `action` selects. */
export const openNotificationTarget = (target: string, action: string, delayMs: number): void => {
  // For "goto", `action` is a website to open or a phone number to dial, without a delay.
  if (target === 'goto') openSiteOrDialNumber(action)
  else setTimeout(openNotificationOrAdScreen, delayMs, target, action)
}

export const openNotificationThatStartedApp = (): void => {
  const [target = '', action = ''] = session.pendingNotification.split('<@>')
  session.pendingNotification = ''
  if (target) openNotificationTarget(target, action, 1000)
}
