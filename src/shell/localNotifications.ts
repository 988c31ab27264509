// Shows notifications while the app is open, and opens the screen that a notification is about.
import { currentAccount } from '../core/account'
import { dialNumber, openExternalPage } from '../core/device/links'
import { scheduleNotifications, setAppIconBadge } from '../core/device/notifications'
import { localized } from '../core/langjs'
import { currentAccountScreenNames } from '../core/startScreens'
import { persistent, session } from '../core/storage/stores'
import { openAlert } from '../core/ui/popup'
import { isPractice, isPracticeOrLaboratory } from '../core/wire/professions'
import type { ScreenName } from '../core/wire/screenNames'
import { externalLinkCodec, notificationListCodec, screenForNotification, storageEntryCodec } from '../core/wire/shell'
import { openScreenKeepingMessages } from './openScreenKeepingMessages'
import { letScreenOfferOtherAccount, showOtherAccountAlert } from './otherAccountOffer'

/** If the user has turned notifications off, only shows their number on the app's icon. */
export const showNotifications = async (encodedList: string): Promise<void> => {
  const notifications = notificationListCodec.read(encodedList).filter(({ title, text }) => title || text)
  if (notifications.length === 0) return
  void setAppIconBadge(notifications.length)
  if (persistent.notifications !== 'on') return
  await scheduleNotifications(
    notifications.map(({ title, text, target, action }) => ({ title, text, tap: { target, action } })),
  )
}

// ---- Opening a notification ----

const notAvailableText = {
  fr: 'Ce compte ne peut pas afficher ce contenu.',
  ar: 'لا يمكن لهذا الحساب عرض هذا المحتوى.',
  en: 'This account can’t show what you opened.',
}

/** The sections with the laboratories, the appointments and the patients. Only practices have them. */
const practiceSections = ['p1', 'p5', 'p11']

const isScreenOfAccount = (screen: ScreenName) => {
  const { kind } = currentAccount()
  // For example "p5" for `HomeAplication_p5-comments`, or "plus" for the start screen.
  const section = /^HomeAplication_(plus|p\d*)(?=[_-]|$)/.exec(screen)?.[1]
  if (section) return practiceSections.includes(section) ? isPractice(kind) : isPracticeOrLaboratory(kind)
  // For example "laboratoire" for `HomeAplication_laboratoire_dentaire_p1`.
  const requiredKind = /^HomeAplication_([^_-]+)/.exec(screen)?.[1]
  // Screens that belong to no section and no kind of account, such as the settings, exist in every account.
  if (!requiredKind) return true
  // For example "laboratoire" for `_laboratoire_dentaire_`. Empty for practices, whose screens all belong to sections.
  const ownKind = currentAccountScreenNames().screenInfix.split('_')[1]
  return ownKind === requiredKind
}

/**
 * Matches the screens that show ads and products of other accounts. These screens look the same in every account, but other
 * screens may show something that belongs to a single account, such as an order.
 */
const publicScreens = /(?<!myarticle_)afiche$|_produit$/

/** Matches screen parameters that select an item, for example "NOTIFICATION<@@>7" for the item with the id 7. */
const itemParams = /^(NOTIFICATION|ADS|DERIRIRIVERIV|JOBESTAGE|VENDEUR|ANONNCE)<@@>[^<]+$/

/** Selects the item that a notification or advertisement links to, so that the next screen shows it. */
const selectItem = (encodedItem: string) => {
  const { store, key, value } = storageEntryCodec.read(encodedItem)
  // Accept only screen parameters, so that a notification can't change other data of the app. They are stored in the
  // session storage ("SS") with the key `PAGE_TempValue`.
  const isItem = store === 'SS' && key === 'PAGE_TempValue' && itemParams.test(value)
  const isEarlierItemSelected = session.screenParams.startsWith('NOTIFICATION')
  if (isItem) session.screenParams = value
  else if (isEarlierItemSelected) session.screenParams = ''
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
  // Advertisements and the content of public screens don't belong to a single account.
  const mayBelongToOtherAccount = !isAdvertisement && !publicScreens.test(screen)
  if (isScreenOfAccount(screen)) {
    openScreenKeepingMessages(screen, () => selectItem(itemToSelect))
    // The account has the screen, but maybe not the item. Only the opened screen can find that out.
    if (mayBelongToOtherAccount) letScreenOfferOtherAccount()
  } else if (mayBelongToOtherAccount) {
    void showOtherAccountAlert()
  } else {
    openAlert(localized(notAvailableText))
  }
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
