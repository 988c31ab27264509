// Notifications that the phone shows while the app is open, and what a tap on one opens.
import { currentAccount } from '../core/account'
import { dialNumber, openExternalPage } from '../core/device/links'
import { scheduleNotifications, setBadge } from '../core/device/notifications'
import { localized } from '../core/langjs'
import { contentFrame } from '../core/navigation'
import type { Shell } from '../core/shell'
import { currentAccountScreens } from '../core/startScreens'
import { persistent, session } from '../core/storage/stores'
import { openAlert } from '../core/ui/popup'
import { isPractice, isProfessional } from '../core/wire/professions'
import type { ScreenName } from '../core/wire/screenNames'
import { externalLinkCodec, notificationListCodec, shownScreenOf, storageEntryCodec } from '../core/wire/shell'
import { interruptWith } from './interruptWith'

export const showNotifications = async (list: string) => {
  const records = notificationListCodec.read(list).filter(({ title, text }) => title || text)
  if (records.length === 0) return
  void setBadge(records.length)
  if (persistent.notifications !== 'on') return
  await scheduleNotifications(
    records.map(({ title, text, target, action }) => ({ title, text, tap: { target, action } })),
  )
}

/** A kind and an item's id: what is announced can say nothing else. */
const item = /^(NOTIFICATION|ADS|DERIRIRIVERIV|JOBESTAGE|VENDEUR|ANONNCE)<@@>[^<]+$/

const elsewhere = {
  fr: 'Ce contenu concerne peut-être un autre de vos comptes.',
  ar: 'قد يتعلق هذا المحتوى بحساب آخر من حساباتك.',
  en: 'What you opened may be about another of your accounts.',
}

const tellElsewhere = async () => {
  const { switchAccountButton } = await import('../core/exitButtons')
  openAlert(localized(elsewhere), switchAccountButton())
}

const notHere = {
  fr: 'Ce compte ne peut pas afficher ce contenu.',
  ar: 'لا يمكن لهذا الحساب عرض هذا المحتوى.',
  en: 'This account can’t show what you opened.',
}

/** Only its own screen finds out that an item is another account's, before anybody has tapped anything there. */
const letScreenTell = () => {
  const here = window as Partial<Shell>
  const tellOnce = () => {
    forget()
    void tellElsewhere()
  }
  const forget = () => {
    // The next piece of news may have opened its screen meanwhile.
    if (here.offerOtherAccount === tellOnce) delete here.offerOtherAccount
  }
  here.offerOtherAccount = tellOnce
  const frame = contentFrame()
  const onLoad = () => {
    for (const event of ['click', 'pagehide']) frame?.contentWindow?.addEventListener(event, forget, true)
  }
  frame?.addEventListener('load', onLoad, { once: true })
}

/** Practices and laboratories share most of their sections. Every other kind of account has screens of its own. */
const isHere = (screen: ScreenName) => {
  const { kind } = currentAccount()
  const [app, part = ''] = screen.split(/[_-]/)
  if (app !== 'HomeAplication') return true
  if (/^p(1|5|11)$/.test(part)) return isPractice(kind)
  return /^p(lus|\d*)$/.test(part) ? isProfessional(kind) : currentAccountScreens().screenInfix.startsWith(`_${part}`)
}

/** Everybody's ads and products are the same for every account. */
const everybodys = /(?<!myarticle_)afiche$|_produit$/

/** Opens what an announcement is about; nothing that would act for the person. The way back leads to what they were doing. */
export const openAnnounced = (target: string, action: string, isForAll = false) => {
  const screen = shownScreenOf(target)
  if (!screen) return
  // What was said of the news before would stand above this.
  for (const said of document.querySelectorAll<HTMLDialogElement>('.alert')) said.close()
  const isOwn = !isForAll && !everybodys.test(screen)
  if (!isHere(screen)) return void (isOwn ? tellElsewhere() : openAlert(localized(notHere)))
  interruptWith(screen)
  const { store, key, value } = storageEntryCodec.read(action)
  if (store === 'SS' && key === 'PAGE_TempValue' && item.test(value)) session.screenParams = value
  // It isn't about what the last piece of news has handed over.
  else if (session.screenParams.startsWith('NOTIFICATION')) session.screenParams = ''
  if (isOwn) letScreenTell()
}

/** Screens open after so many milliseconds; numbers and sites at once. */
export const openTarget = (target: string, action: string, after: number) => {
  if (target === 'goto') {
    const { word, value } = externalLinkCodec.read(action)
    if (word === 'tel') dialNumber(value)
    else openExternalPage(`http://${value}`)
    return
  }
  setTimeout(openAnnounced, after, target, action)
}

/** A tap that started the app waits for the shell. */
export const replayTap = () => {
  const [target = '', action = ''] = session.pendingNotification.split('<@>')
  session.pendingNotification = ''
  if (target) openTarget(target, action, 1000)
}
