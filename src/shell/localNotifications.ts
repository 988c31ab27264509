// Shows notifications while the app is open, and opens the screen that a notification is about.
import { currentAccount } from '../core/account'
import { dialNumber, openExternalPage } from '../core/device/links'
import { scheduleNotifications, setAppIconBadge } from '../core/device/notifications'
import { localized } from '../core/langjs'
import { findContentFrame } from '../core/navigation'
import type { Shell } from '../core/shell'
import { currentAccountScreenNames } from '../core/startScreens'
import { persistent, session } from '../core/storage/stores'
import { openAlert } from '../core/ui/popup'
import { isPractice, isPracticeOrLaboratory } from '../core/wire/professions'
import type { ScreenName } from '../core/wire/screenNames'
import { externalLinkCodec, notificationListCodec, screenForNotification, storageEntryCodec } from '../core/wire/shell'
import { openScreenKeepingMessages } from './openScreenKeepingMessages'

/**
 * Passes new notifications to the phone, which displays them. The app's icon shows their number even if the user has
 * turned them off.
 */
export const showNotifications = async (encodedList: string): Promise<void> => {
  const notifications = notificationListCodec.read(encodedList).filter(({ title, text }) => title || text)
  if (notifications.length === 0) return
  void setAppIconBadge(notifications.length)
  if (persistent.notifications !== 'on') return
  await scheduleNotifications(
    notifications.map(({ title, text, target, action }) => ({ title, text, tap: { target, action } })),
  )
}

// ---- Notifications for another account of the user ----

const otherAccountText = {
  fr: 'Ce contenu concerne peut-être un autre de vos comptes.',
  ar: 'قد يتعلق هذا المحتوى بحساب آخر من حساباتك.',
  en: 'What you opened may be about another of your accounts.',
}

/** Shows an alert that the content may belong to another account of the user, with a button to switch accounts. */
const showOtherAccountAlert = async () => {
  const { switchAccountButton } = await import('../core/exitButtons')
  openAlert(localized(otherAccountText), switchAccountButton())
}

/**
 * Called when a notification opens a screen. The screen may not find the item, because it belongs to another account of the
 * user. The screen then calls `mainWindow().offerOtherAccount()`, which this function provides until the user taps something
 * or leaves the screen.
 */
const letScreenOfferOtherAccount = () => {
  const shell = window as Partial<Shell>
  const offerOtherAccount = () => {
    // The screen can show the alert only once.
    delete shell.offerOtherAccount
    void showOtherAccountAlert()
  }
  shell.offerOtherAccount = offerOtherAccount

  const withdrawOffer = () => {
    // Keep the function if a later notification has provided a new one.
    if (shell.offerOtherAccount === offerOtherAccount) delete shell.offerOtherAccount
  }
  const frame = findContentFrame()
  const withdrawWhenUserContinues = () => {
    frame?.contentWindow?.addEventListener('click', withdrawOffer, true)
    frame?.contentWindow?.addEventListener('pagehide', withdrawOffer, true)
  }
  frame?.addEventListener('load', withdrawWhenUserContinues, { once: true })
}

// ---- Opening a notification ----

const notAvailableText = {
  fr: 'Ce compte ne peut pas afficher ce contenu.',
  ar: 'لا يمكن لهذا الحساب عرض هذا المحتوى.',
  en: 'This account can’t show what you opened.',
}

/** The codes of the laboratories, the appointments and the patients. Only practices have these sections. */
const practiceSections = ['p1', 'p5', 'p11']

/**
 * Whether the current account has this screen. If the screen's name begins with `HomeAplication`, a section follows, as in
 * `HomeAplication_p5-comments`, or a kind of account, as in `HomeAplication_fournisseur_p1`. All other screens exist in every
 * account.
 */
const isScreenOfAccount = (screen: ScreenName) => {
  const [prefix, sectionOrKind = ''] = screen.split(/[_-]/)
  if (prefix !== 'HomeAplication') return true
  const { kind } = currentAccount()
  if (practiceSections.includes(sectionOrKind)) return isPractice(kind)
  const isSection = sectionOrKind === 'plus' || /^p\d*$/.test(sectionOrKind)
  if (isSection) return isPracticeOrLaboratory(kind)
  // The names of the current account's own screens contain this text, for example "_fournisseur_".
  const { screenInfix } = currentAccountScreenNames()
  return screenInfix.startsWith(`_${sectionOrKind}`)
}

/** Matches the screens for ads and products of other accounts, which look the same in every account. */
const publicScreens = /(?<!myarticle_)afiche$|_produit$/

/** Matches screen parameters that select an item, for example "NOTIFICATION<@@>7" for the item with the id 7. */
const itemParams = /^(NOTIFICATION|ADS|DERIRIRIVERIV|JOBESTAGE|VENDEUR|ANONNCE)<@@>[^<]+$/

/**
 * Selects the item that the screen of a notification or advertisement shows. `itemToSelect` names a store of the browser, a
 * key and a value: "SS<___>PAGE_TempValue<___>NOTIFICATION<@@>7" selects the item with the id 7.
 */
const selectItem = (itemToSelect: string) => {
  const { store, key, value } = storageEntryCodec.read(itemToSelect)
  // `session.screenParams` has this key in the session storage ("SS"). Ignore all other keys and values, because they could
  // change any of the app's data.
  const isItem = store === 'SS' && key === 'PAGE_TempValue' && itemParams.test(value)
  if (isItem) {
    session.screenParams = value
    return
  }
  // If an earlier notification has selected an item, the screen would show that item.
  const isEarlierItemSelected = session.screenParams.startsWith('NOTIFICATION')
  if (isEarlierItemSelected) session.screenParams = ''
}

/** Shows an alert that the current account doesn't have a screen. If another account may have it, offers to switch. */
const explainMissingScreen = (mayBelongToOtherAccount: boolean) => {
  if (mayBelongToOtherAccount) void showOtherAccountAlert()
  else openAlert(localized(notAvailableText))
}

/**
 * Opens the screen of a notification or advertisement, and selects the item that it shows. If the current account doesn't
 * have this screen, shows an alert instead. `isForAllAccounts` is true for content that doesn't belong to one account.
 */
export const openNotificationOrAdScreen = (
  screenName: string,
  itemToSelect: string,
  { isForAllAccounts = false } = {},
): void => {
  const screen = screenForNotification(screenName)
  if (!screen) return
  // Close the messages about earlier notifications, which would cover the screen.
  for (const alert of document.querySelectorAll<HTMLDialogElement>('.alert')) alert.close()

  const mayBelongToOtherAccount = !isForAllAccounts && !publicScreens.test(screen)
  if (!isScreenOfAccount(screen)) {
    explainMissingScreen(mayBelongToOtherAccount)
    return
  }
  openScreenKeepingMessages(screen)
  selectItem(itemToSelect)
  // Several accounts of the user can have this screen. Only the screen finds out whether the item belongs to the current one.
  if (mayBelongToOtherAccount) letScreenOfferOtherAccount()
}

/** Called when the user taps a notification. Opens its screen after a delay, or a web page or phone number at once. */
export const openNotificationTarget = (target: string, action: string, delayMs: number): void => {
  if (target === 'goto') {
    const { word, value } = externalLinkCodec.read(action)
    if (word === 'tel') dialNumber(value)
    else openExternalPage(`http://${value}`)
    return
  }
  setTimeout(openNotificationOrAdScreen, delayMs, target, action)
}

/** Opens the notification with which the user has started the app, if any. */
export const openNotificationThatStartedApp = (): void => {
  const [target = '', action = ''] = session.pendingNotification.split('<@>')
  session.pendingNotification = ''
  if (target) openNotificationTarget(target, action, 1000)
}
