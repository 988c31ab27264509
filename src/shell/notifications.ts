// Shows notifications on the phone, and opens what they are about when the user taps them. For an ad, this happens:
//
// 1. The tap is stored until the page opens. If it has started the app (`startup/start.ts`), the user first signs in.
// 2. The notification names the page to open, and contains the parameters that select the ad. For the user's own ad, this
//    is the page where they manage it (`items/ownPage.ts`), and for other ads the public one (`items/publicPage.ts`).
// 3. If this kind of account has no such page, only an alert opens. For an own ad, it offers to switch accounts.
// 4. Otherwise, the page opens in place of the current screen. If the account has no access to this kind of ad, the page's guards
//    load the account's sections again, and the start screen opens instead. If the section is closed, they restart the app.
// 5. The page requests the ad. If an own ad is missing, the user returns to the previous screen, and the same alert opens. If
//    another ad is missing, the section's home screen opens, and says so.
import { currentAccount } from '../core/account/currentAccount'
import { dialNumber, openExternalPage } from '../core/device/links'
import { onNotificationTap, scheduleNotifications, setAppIconBadge } from '../core/device/notifications'
import { localized } from '../core/langjs'
import { isAnotherScreenOpening, openScreen } from '../core/navigation'
import { findContentFrame, type Shell } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import { openAlert } from '../core/ui/popup'
import { practiceKinds, professionalKinds } from '../core/wire/professions'
import type { ScreenName } from '../core/wire/screenNames'
import { externalLinkCodec, notificationListCodec, screenForNotification, storageEntryCodec } from '../core/wire/shell'

/** If the user has turned notifications off, only shows their number on the app's icon. */
export const showNotifications = async (encodedList: string): Promise<void> => {
  const notifications = notificationListCodec.read(encodedList).filter(({ title, text }) => title || text)
  if (notifications.length === 0) return
  void setAppIconBadge(notifications.length)
  if (!persistent.notifications) return
  await scheduleNotifications(notifications)
}

// ---- Taps ----

/** Opens each notification that the user taps, including one that has started the app. */
export const openTappedNotifications = (): void => {
  // The user first sees the screen to which going back leads. After the start of the app, it takes longer to appear.
  void onNotificationTap((target, action) => {
    session.pendingNotification = `${target}<@>${action}`
    openPendingNotification(400)
  })
  openPendingNotification(1000)
}

let openingTimer: ReturnType<typeof setTimeout>

/** Opens a screen with the selected item. If the target is "goto", opens a website or calls a phone number instead. */
const openPendingNotification = (delayMs: number) => {
  const [target = '', action = ''] = session.pendingNotification.split('<@>')
  if (!target) return
  if (target === 'goto') {
    session.pendingNotification = ''
    const { kind, value } = externalLinkCodec.read(action)
    if (kind === 'tel') dialNumber(value)
    else openExternalPage(`http://${value}`)
    return
  }
  // An earlier notification must not open over this one.
  clearTimeout(openingTimer)
  openingTimer = setTimeout(() => {
    // If another screen is replacing the shell, for example because the connection was lost, the notification stays stored. It
    // then opens as soon as the shell is open again.
    if (isAnotherScreenOpening()) return
    session.pendingNotification = ''
    openNotificationOrAdScreen(target, action)
  }, delayMs)
}

// ---- Opening a screen ----

const notAvailableText = {
  fr: 'Ce compte ne peut pas afficher ce contenu.',
  ar: 'لا يمكن لهذا الحساب عرض هذا المحتوى.',
  en: 'This account can’t show what you opened.',
}

/** Opens the screen of a notification or advertisement, or shows an alert if this account doesn't have the screen. */
export const openNotificationOrAdScreen = (
  screenName: string,
  encodedItem: string,
  { isAdvertisement = false } = {},
): void => {
  const screen = screenForNotification(screenName)
  if (!screen) return
  // Alerts about earlier notifications would cover the screen that is opening. An advertisement stays open above it.
  for (const alert of document.querySelectorAll<HTMLDialogElement>('.alert')) alert.close()
  const mayBelongToOtherAccount = !isAdvertisement && !publicScreens.includes(screen)
  if (!isScreenOfAccount(screen)) {
    if (mayBelongToOtherAccount) void showOtherAccountAlert()
    else openAlert(localized(notAvailableText))
    return
  }
  openScreen(screen, { target: 'content', params: screenParamsFor(encodedItem) })
  if (mayBelongToOtherAccount) letScreenOfferOtherAccount()
}

/** Matches screen parameters that select an item, for example "NOTIFICATION<@@>7" for the item with the id 7. */
const itemParams = /^(NOTIFICATION|ADS|DERIRIRIVERIV|JOBESTAGE|VENDEUR|ANONNCE)<@@>[^<]+$/

/** Returns the parameters that select the item. Undefined if there is no item, and the parameters needn't change. */
const screenParamsFor = (encodedItem: string) => {
  const { store, key, value } = storageEntryCodec.read(encodedItem)
  // Accept only screen parameters, so that a notification can't change other data of the app. They are stored in the
  // session storage ("SS") with the key `PAGE_TempValue`.
  if (store === 'SS' && key === 'PAGE_TempValue' && itemParams.test(value)) return value
  // Without an item, the next screen mustn't look for the item of an earlier notification.
  return session.screenParams.startsWith('NOTIFICATION') ? '' : undefined
}

// ---- Which accounts have a screen ----

/** The kinds of accounts that have a screen, by the word that follows `HomeAplication` in the screen's name. */
const accountKinds: Record<string, readonly string[]> = {
  // The sections with the laboratories, the appointments and the patients
  p1: practiceKinds,
  p5: practiceKinds,
  p11: practiceKinds,
  // The screens of other kinds of accounts
  laboratoire: ['laboratoire_dentaire'],
  fournisseur: ['fournisseur'],
  Anonnce: ['bonne_occasion'],
  SyndicatsDL: ['syndicatsD', 'syndicatsL'],
  patientdentiste: ['patientdentiste'],
  directeur: ['directeur_general'],
  // Full-page advertisements open by themselves, but not from a notification.
  pagepub: [],
}

const isScreenOfAccount = (screen: ScreenName) => {
  // All other screens, such as the settings, exist in every account.
  if (!screen.startsWith('HomeAplication_')) return true
  // For example "p5" in `HomeAplication_p5-comments`.
  const [, word = ''] = screen.split(/[_-]/)
  // Practices and laboratories share the sections that aren't listed, such as the store ("p2").
  const kinds = accountKinds[word] ?? professionalKinds
  return kinds.includes(currentAccount().kind)
}

/**
 * These screens show ads and products of other people, so it doesn't matter in which of the user's accounts they open. Other
 * screens may show something that belongs to a single account, such as an order.
 */
const publicScreens: ScreenName[] = [
  'HomeAplication_Anonnce_bonne_occasion_p1-afiche',
  'HomeAplication_Anonnce_jobe_stage_p1-afiche',
  'HomeAplication_p4-DerirIriverivArticle_afiche',
  'HomeAplication_p7-JobeStageArticle_afiche',
  'HomeAplication_p2_produit',
]

// ---- Offering another account ----

const otherAccountText = {
  fr: 'Ce contenu concerne peut-être un autre de vos comptes ou n’est plus disponible.',
  ar: 'قد يتعلق هذا المحتوى بحساب آخر من حساباتك، أو لم يعد متاحا.',
  en: 'What you opened may be about another of your accounts or no longer available.',
}

const showOtherAccountAlert = async () => {
  // In browsers, the button's script may fail to load. Users can also switch accounts without the button.
  const exitButtons = await import('../core/account/exitButtons').catch(() => undefined)
  openAlert(localized(otherAccountText), exitButtons?.switchAccountButton())
}

const shell = window as Partial<Shell>

/** Lets the opening screen show this alert once, for example if the item is missing, until the user taps something or leaves. */
const letScreenOfferOtherAccount = () => {
  const offerOtherAccount = () => {
    endOffer()
    void showOtherAccountAlert()
  }
  const endOffer = () => {
    // A later notification may have replaced the function. Keep the new one.
    if (shell.offerOtherAccount === offerOtherAccount) delete shell.offerOtherAccount
  }
  shell.offerOtherAccount = offerOtherAccount
  const frame = findContentFrame()
  const onLoad = () => {
    // After a tap, the user may be looking at something that has nothing to do with the notification.
    for (const event of ['click', 'pagehide']) frame?.contentWindow?.addEventListener(event, endOffer, true)
  }
  frame?.addEventListener('load', onLoad, { once: true })
}
