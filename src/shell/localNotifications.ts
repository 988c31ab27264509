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
const offerOtherAccount = async () => {
  const { switchAccountButton } = await import('../core/exitButtons')
  openAlert(localized(otherAccountText), switchAccountButton())
}

/**
 * Lets the screen that a notification has opened call `offerOtherAccount` of the shell, in case its item belongs to another
 * account of the user. The screen can call it once, as long as the user hasn't tapped anything.
 */
const letScreenOfferOtherAccount = () => {
  const shell = window as Partial<Shell>
  const offerOnce = () => {
    endOffer()
    void offerOtherAccount()
  }
  const endOffer = () => {
    // A later notification may have stored a function of its own.
    if (shell.offerOtherAccount === offerOnce) delete shell.offerOtherAccount
  }
  shell.offerOtherAccount = offerOnce
  const frame = findContentFrame()
  const onLoad = () => {
    for (const event of ['click', 'pagehide']) frame?.contentWindow?.addEventListener(event, endOffer, true)
  }
  frame?.addEventListener('load', onLoad, { once: true })
}

// ---- Opening a notification ----

const notAvailableText = {
  fr: 'Ce compte ne peut pas afficher ce contenu.',
  ar: 'لا يمكن لهذا الحساب عرض هذا المحتوى.',
  en: 'This account can’t show what you opened.',
}

/**
 * Whether the current account has this screen. That depends on the kind of the account, and on the second part of the
 * screen's name.
 */
const isScreenOfAccount = (screen: ScreenName) => {
  const { kind } = currentAccount()
  const [prefix, section = ''] = screen.split(/[_-]/)
  const isInEveryAccount = prefix !== 'HomeAplication'
  if (isInEveryAccount) return true
  const isOnlyForPractices = /^p(1|5|11)$/.test(section)
  if (isOnlyForPractices) return isPractice(kind)
  const isSharedSection = /^p(lus|\d*)$/.test(section)
  if (isSharedSection) return isPracticeOrLaboratory(kind)
  // Any other screen belongs to a single kind of account, which is part of the screen's name.
  return currentAccountScreenNames().screenInfix.startsWith(`_${section}`)
}

/** Screens for ads and products of others, which look the same in every account. */
const publicScreens = /(?<!myarticle_)afiche$|_produit$/

/** Matches the kind and the id of an item. A notification can't set any other screen parameters. */
const itemParams = /^(NOTIFICATION|ADS|DERIRIRIVERIV|JOBESTAGE|VENDEUR|ANONNCE)<@@>[^<]+$/

/** Stores which item the screen has to show. A notification can't store anything else. */
const storeItemParams = (action: string) => {
  const { store, key, value } = storageEntryCodec.read(action)
  const isItem = store === 'SS' && key === 'PAGE_TempValue' && itemParams.test(value)
  if (isItem) {
    session.screenParams = value
    return
  }
  // Otherwise, the screen would show the item of the last notification.
  if (session.screenParams.startsWith('NOTIFICATION')) session.screenParams = ''
}

/**
 * Opens the screen of a notification or advertisement, or shows an alert if the current account can't show it.
 * `isForEverybody` is true if the content doesn't belong to an account.
 */
export const openNotificationOrAdScreen = (target: string, action: string, { isForEverybody = false } = {}): void => {
  const screen = screenForNotification(target)
  if (!screen) return
  // Close the messages about earlier notifications, which would cover the screen.
  for (const alert of document.querySelectorAll<HTMLDialogElement>('.alert')) alert.close()

  const mayBelongToOtherAccount = !isForEverybody && !publicScreens.test(screen)
  if (isScreenOfAccount(screen)) {
    openScreenKeepingMessages(screen)
    storeItemParams(action)
    if (mayBelongToOtherAccount) letScreenOfferOtherAccount()
  } else if (mayBelongToOtherAccount) {
    void offerOtherAccount()
  } else {
    openAlert(localized(notAvailableText))
  }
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
