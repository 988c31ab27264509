// An advertisement over the whole shell. It stays until its time has run out; then it leads on, or closes.
import { render } from 'lit-html'
import { openExternalPage } from '../core/device/links'
import { Function_PUBPOPUPYouTube } from '../core/device/video'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { ask } from '../core/request/ask'
import { persistent } from '../core/storage/stores'
import { type AdvertisementKind, advertisementDialog } from '../core/ui/advertisement'
import { openDialog } from '../core/ui/dialog'
import { withLtrNumbers } from '../core/ui/feedback'
import type { Decoded } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { ADSCountClick, advertisementGoneCode, popupRecord } from '../core/wire/shell'
import { isAdvertisementShown } from './isAdvertisementShown'
import { openAnnounced } from './localNotifications'
import { untilFree } from './untilFree'

type Advertisement = Decoded<typeof popupRecord>

const forget = () => {
  persistent.isAdvertisementOpen = 'n'
  persistent.advertisement = ''
  persistent.advertisementAction = ''
}

/** What lies below stays as it is. */
const fonction_btn_close_pub = (popup: HTMLDialogElement) => {
  // It may be closed by now, and the next one shown.
  if (!popup.open) return
  forget()
  popup.close()
}

const fonction_btn_action_pub = async (popup: HTMLDialogElement, { id, audience, action }: Advertisement) => {
  const [word, target = ''] = action.split('<_-_>')
  fonction_btn_close_pub(popup)
  if (word !== 'url' && word !== 'data') return
  const [screen = '', ...screenParams] = target.split('<___>')
  const { code } = await ask(ADSCountClick, () => ({ id, audience }), { codes: [successCode, advertisementGoneCode] })
  if (code === advertisementGoneCode) return
  if (word === 'url') return /^https?:/i.test(target) && openExternalPage(target)
  // Until now the screen below was still about something else.
  openAnnounced(screen, screenParams.join('<___>'), true)
}

const contents: Record<AdvertisementKind, (ad: Advertisement, part: (id: string) => HTMLElement) => void> = {
  txte: ({ option }, part) => {
    render(withLtrNumbers(option.content), part('pub_txt_1'))
  },
  img: ({ option }, part) => {
    ;(part('pub_txt_1') as HTMLImageElement).src = option.content
  },
  youtube: ({ option }, part) => {
    const video = encodeURIComponent(option.content)
    const link = part('pub_txt_2') as HTMLAnchorElement
    link.href = `https://www.youtube.com/embed/${video}`
    ;(part('pub_txt_1') as HTMLImageElement).src = `https://img.youtube.com/vi/${video}/0.jpg`
    Function_PUBPOPUPYouTube(option.fullScreen, option.content, link)
  },
}

const display = (ad: Advertisement) => {
  const { type, title, option, action } = ad
  const popup = advertisementDialog(type as AdvertisementKind, {
    onAction: () => void fonction_btn_action_pub(popup, ad),
    onClose: () => fonction_btn_close_pub(popup),
  })
  const part = (id: string) => popup.querySelector(`#${type}${id}`) as HTMLElement
  const countdown = part('pub_timeafichecolse')
  const bar = part('pub_timeafichecolse_closeORaction')
  render(withLtrNumbers(title), part('pub_titel'))
  part('btn_action_pub').textContent = Lang_txt_G[txtG.goToAd]
  contents[type as AdvertisementKind](ad, part)

  let seconds = Number(option.seconds)
  const tell = () => {
    countdown.textContent = String(seconds)
    countdown.hidden = seconds <= 0
    bar.hidden = seconds > 0
  }
  if (seconds === 0) forget()
  tell()
  popup.oncancel = event => {
    event.preventDefault()
    if (!bar.hidden) fonction_btn_close_pub(popup)
  }
  openDialog(popup)
  const timer = setInterval(() => {
    seconds--
    if (seconds > 0) return tell()
    clearInterval(timer)
    if (action === 'vide') fonction_btn_close_pub(popup)
    else tell()
  }, 1000)
}

/** The advertisement of a record, if the app can show it and let go of it again. */
const readAdvertisement = (record: string) => {
  const ad = popupRecord.read(record)
  return Object.hasOwn(contents, ad.type) && /^\d+$/.test(ad.option.seconds) ? ad : undefined
}

export const showAdvertisement = (record: string) => {
  const ad = readAdvertisement(record)
  if (!ad || isAdvertisementShown()) return
  persistent.isAdvertisementOpen = 'y'
  persistent.advertisement = record
  persistent.advertisementAction = ad.action
  display(ad)
}

/** An advertisement that the shell's last end interrupted starts again, once the person below has arrived. */
export const resumeAdvertisement = async () => {
  if (!isAdvertisementShown()) return
  await untilFree()
  const ad = readAdvertisement(persistent.advertisement)
  ad ? display(ad) : forget()
}
