// Notifications that the phone shows while the app is open, and what a tap on one opens.
import { openFromHere } from '../core/back'
import { dial, openOutside } from '../core/device/links'
import { notify, setBadge } from '../core/device/notifications'
import { persistent, session } from '../core/storage/stores'
import { handOverWrite, notificationList, outsideTarget, shownScreenOf } from '../core/wire/shell'

export const showNotifications = async (list: string) => {
  const records = notificationList.read(list).filter(({ title, text }) => title || text)
  if (records.length === 0) return
  void setBadge(records.length)
  if (persistent.LS_notifications_onoff !== 'on') return
  await notify(
    records.map(({ title, text, target, action }, at) => ({
      id: records.length === 1 ? 1 : at,
      title,
      text,
      tap: { target, action },
    })),
  )
}

/** A kind and an item's id: what is announced can say nothing else. */
const item = /^(NOTIFICATION|ADS|DERIRIRIVERIV|JOBESTAGE|VENDEUR|ANONNCE)<@@>[^<]+$/

/** Opens what an announcement is about; nothing that would act for the person. The way back leads to what they were doing. */
export const openAnnounced = (target: string, action: string, after?: number) => {
  const screen = shownScreenOf(target)
  if (!screen) return
  openFromHere(screen, { in: 'content', after })
  const { store, key, value } = handOverWrite.read(action)
  if (store === 'SS' && key === 'PAGE_TempValue' && item.test(value)) session.PAGE_TempValue = value
}

/** Screens open after so many milliseconds; numbers and sites at once. */
export const openTarget = (target: string, action: string, after: number) => {
  if (target === 'goto') {
    const { word, value } = outsideTarget.read(action)
    if (word === 'tel') dial(value)
    else openOutside(`http://${value}`)
    return
  }
  openAnnounced(target, action, after)
}

/** A tap that started the app waits for the shell. */
export const replayTap = () => {
  const [target = '', action = ''] = session.indexNOTIFICATION.split('<@>')
  session.indexNOTIFICATION = ''
  if (target) openTarget(target, action, 1000)
}
