// A screen that takes one picture, uploads it and has it recorded. What is pictured, and where, differs.
import { html, nothing } from 'lit-html'
import './photoCapture.css'
import { picksAfterTap, takePicture } from '../device/camera'
import { Click_permissions_CAMERA, Click_permissions_IMAGES, Click_permissions_VIDEO } from '../device/permissions'
import { upload } from '../device/upload'
import { handed, handOver } from '../handOver'
import { Lang_txt_G } from '../langjs'
import { openScreen } from '../navigation'
import { ask } from '../request/ask'
import { draw, type Screen, screen } from '../screen'
import { persistent, session } from '../storage/stores'
import { button, icon, notice, progress, spoken, word } from '../ui'
import { photoWord } from '../ui/photoWords'
import type { Fields, Notation, ValuesOf, Written } from '../wire/notation'
import type { ScreenName } from '../wire/screenNames'
import type { Verb } from '../wire/verb'

/** A picture as the upload server keeps it: the address is `${base}/${name}`. */
interface Stored {
  name: string
  base: string
}

interface PhotoCapture<V extends Fields> extends Pick<Screen, 'section'> {
  from: 'camera' | 'library'
  /** What has to be handed over, by its kind, and the screen to go to when it isn't, or is gone by now. */
  handOver?: { kind: string; home: ScreenName }
  /** The upload script's name. */
  script: string
  /** What the script is told, from the fields that were handed over behind the kind. */
  query: (handed: string[]) => Record<string, string>
  /** Records the picture. It answers "vide" when there is nothing any more that the picture could belong to. */
  verb: Verb<V, { outcome: Notation<Written> }>
  values: (stored: Stored, handed: string[]) => ValuesOf<V>
  /** Gets the picture's address once it is recorded. */
  onRecorded?: (address: string) => void
}

const toShell = (after: number) => openScreen('HomeAplication', { in: 'window', after })

/** A picture could not be taken: asks for what may be missing and returns to the shell. */
const Chekpermissions_CAMERA_LIBRARY = () => {
  console.log('STAR = Chekpermissions_CAMERA_LIBRARY')
  void Click_permissions_CAMERA()
  void Click_permissions_IMAGES()
  void Click_permissions_VIDEO()
  console.log('FIN = Chekpermissions_CAMERA_LIBRARY')
  toShell(500)
}

export const photoCapture = <V extends Fields>(of: PhotoCapture<V>) => {
  let message = ''
  /** How much of the picture has gone out; undefined when that is no question. */
  let sent: number | undefined
  /** Why it didn't work. It stays until the person goes on. */
  let trouble = ''
  /** Sends the same picture once more: who took it may be elsewhere by now. */
  let sendAgain: (() => void) | undefined
  let asking = false
  // It comes out of the shell and goes back into it, so it wears the person's theme too.
  document.documentElement.dataset.theme = persistent.LSL_CG_stylesheet || 'divor'
  const about = handed()

  const say = (text = '', part?: number) => {
    message = text
    sent = part
    draw()
  }

  const fail = (text: string) => {
    trouble = text || Lang_txt_G[205]
    draw()
  }

  const goHome = () => {
    if (!of.handOver) return toShell(0)
    session.PAGE_TempValue = ''
    session.news = 'gone'
    openScreen(of.handOver.home, { in: 'content' })
  }

  const record = async (stored: Stored) => {
    say(Lang_txt_G[204])
    const { outcome } = await ask(of.verb, () => of.values(stored, about), {
      codes: reply => {
        if (reply.code !== '1174') return false
        const settled = reply.outcome === 'on' || (reply.outcome === 'vide' && of.handOver !== undefined)
        if (!settled) say(Lang_txt_G[206])
        return settled
      },
    })
    if (outcome === 'vide') return goHome()
    of.onRecorded?.(`${stored.base}/${stored.name}`)
    say(word('done'), 1)
    toShell(1000)
  }

  const send = async (picture: File) => {
    const base = persistent.LS_UrlSERVER_Upload
    const query = Object.entries(of.query(about)).map(([key, value]) => `${key}=${encodeURIComponent(value)}`)
    const waiting = Lang_txt_G[203]
    // Once all has gone out, the server still has to take it.
    const onProgress = (part: number) => say(waiting, part < 1 ? part : undefined)
    trouble = ''
    sendAgain = undefined
    onProgress(0)
    let answer: string
    try {
      answer = await upload(`${base}/${of.script}.php?${query.join('&')}`, picture, onProgress)
    } catch (reason) {
      console.warn(reason)
      sendAgain = () => send(picture)
      return fail('')
    }
    const [status = '', name] = answer.split('@_@')
    if (name === undefined) return fail('')
    if (!status.includes('on')) return fail(name)
    return record({ name, base })
  }

  const pick = async () => {
    asking = false
    draw()
    let picture: File
    try {
      picture = await takePicture(of.from)
    } catch {
      return Chekpermissions_CAMERA_LIBRARY()
    }
    await send(picture)
  }

  /** Nobody has to wait until it has gone out, nor for the phone to ask again. */
  const leave = () => toShell(0)
  const canLeave = () => asking || message !== '' || trouble !== ''

  const title = () => photoWord(of.from === 'camera' ? 'takePhoto' : 'choosePhoto')

  return screen({
    window: 'whole',
    section: of.section,
    tables: 'both',
    backKey: () => canLeave() && leave(),
    checks: of.handOver
      ? [
          handOver([of.handOver.kind], () =>
            openScreen((of.handOver as { home: ScreenName }).home, { in: 'content', after: 100 }),
          ),
        ]
      : [],
    view: () => html`
      <h1 class="unseen">${title()}</h1>
      <div class="photo_capture">
        <span class="photo_capture_mark">${icon(of.from === 'camera' ? 'camera' : 'images', 56)}</span>
        ${
          trouble
            ? notice(trouble, 'red')
            : asking
              ? button(title(), pick, { icon: of.from === 'camera' ? 'camera' : 'images' })
              : html`
                <p id="IDajaxpageMSG">${spoken(message)}</p>
                ${sent === undefined ? html`<span class="ring large" ?hidden=${!message}></span>` : progress(sent, 1, message)}`
        }
        ${sendAgain ? button(photoWord('retry'), sendAgain, { icon: 'refresh' }) : nothing}
        ${canLeave() ? button(word('back'), leave, { kind: trouble ? 'secondary' : 'quiet' }) : nothing}
      </div>`,
    bind: () => {
      asking = picksAfterTap()
      if (asking) draw()
      else void pick()
    },
  })
}
