// A screen that takes one picture, uploads it and has it recorded. What is pictured, and where, differs.
import { html, nothing } from 'lit-html'
import './photoCapture.css'
import { canOpenWithoutTap, getPhoto, type PhotoSource } from '../device/camera'
import { Function_checkConnection1, noNetwork, waitForNetwork } from '../device/network'
import { clearPendingPhoto, isPendingPhotoLost, savePendingPhoto } from '../device/pendingPhoto'
import {
  Click_permissions_CAMERA,
  Click_permissions_IMAGES,
  Click_permissions_VIDEO,
  isCameraPermissionDenied,
} from '../device/permissions'
import { uploadPhoto } from '../device/upload'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { openScreen } from '../navigation'
import { ask, type GetRequestValues } from '../request/ask'
import { defineScreen, draw, type ScreenDefinition } from '../screen'
import { readScreenParams, requireScreenParams } from '../screenParams'
import { persistent, session } from '../storage/stores'
import { button, icon, liveText, notice, progressBar, uiText } from '../ui'
import { photoLabel } from '../ui/photoLabel'
import { type Codec, type Fields, outcomes, type WriteOutcome } from '../wire/codec'
import { successCode, successState } from '../wire/responseCodes'
import type { ScreenName } from '../wire/screenNames'
import type { Verb } from '../wire/verb'

const words = {
  fr: {
    offline: 'Pas de réseau. Restez sur cet écran\u00a0: la photo partira dès que le réseau reviendra.',
    gone: 'La photo n’a pas été enregistrée. Ajoutez-la de nouveau.',
    unreadable: 'Cette photo ne peut pas être lue. Choisissez-en une autre.',
  },
  ar: {
    offline: 'لا توجد شبكة. ابق في هذه الشاشة: ستُرسل الصورة فور عودة الشبكة.',
    gone: 'لم تُحفظ الصورة. أضفها من جديد.',
    unreadable: 'لا يمكن قراءة هذه الصورة. اختر صورة أخرى.',
  },
  en: {
    offline: 'No network. Stay on this screen: the photo will be sent as soon as the network is back.',
    gone: 'The photo wasn’t saved. Please add it again.',
    unreadable: 'This photo can’t be read. Please choose another one.',
  },
}

/** A picture as the upload server keeps it: the address is `${base}/${name}`. */
interface Stored {
  name: string
  base: string
}

interface PhotoCapture<V extends Fields> extends Pick<ScreenDefinition, 'section' | 'resultScreen'> {
  source: PhotoSource
  /** What has to be handed over, by its kind, and the screen to go to when it isn't, or is gone by now. */
  screenParams?: { kind: string; home: ScreenName }
  /** The upload script's name. */
  uploadScript: string
  /** What the script is told, from the fields that were handed over behind the kind. */
  uploadParams: (handed: string[]) => Record<string, string>
  /** Records the picture. It answers "vide" when there is nothing any more that the picture could belong to. */
  verb: Verb<V, { outcome: Codec<WriteOutcome> }>
  getValues: (stored: Stored, handed: string[]) => ReturnType<GetRequestValues<V>>
  /** Where the picture can be looked for, when the screen that wants it needs to be handed something. */
  screenToCheck?: ScreenName
  /** Gets the picture's address once it is recorded. */
  onSaved?: (address: string) => void
}

const toShell = (after: number) => openScreen('HomeAplication', { target: 'window', delayMs: after })

/** A picture could not be taken: asks for what may be missing and returns to the shell. */
const Chekpermissions_CAMERA_LIBRARY = () => {
  console.log('STAR = Chekpermissions_CAMERA_LIBRARY')
  void Click_permissions_CAMERA()
  void Click_permissions_IMAGES()
  void Click_permissions_VIDEO()
  console.log('FIN = Chekpermissions_CAMERA_LIBRARY')
  toShell(500)
}

type State =
  /** The person has to take or choose a picture, perhaps another one. */
  | { is: 'asking'; why?: string }
  /** `part` says how much of the picture has gone out, when that is a question; `again` doesn't wait any longer. */
  | { is: 'busy'; message: string; part?: number; again?: () => void }
  /** It didn't work, and stays so until the person goes on or the same picture is sent once more. */
  | { is: 'stuck'; why: string; again?: () => void }

const networkIsGone = new Error('The network is gone.')

export const photoCaptureScreen = <V extends Fields>(of: PhotoCapture<V>) => {
  let state: State = { is: 'asking' }
  /** Only the last step has a say: a camera, a network or a tap before it may still come to an end. */
  let steps = 0
  let loseNetwork = () => {}
  // It comes out of the shell and goes back into it, so it wears the person's theme too.
  document.documentElement.dataset.theme = persistent.theme || 'divor'
  const about = readScreenParams()
  const { screenParams: needs } = of

  const show = (next: State) => {
    state = next
    draw()
  }

  const goHome = () => {
    if (!needs) return toShell(0)
    session.screenParams = ''
    persistent.flashMessage = 'photoGone'
    openScreen(needs.home, { target: 'content' })
  }

  const record = async (stored: Stored) => {
    const values = async () => {
      if ((await Function_checkConnection1()) === noNetwork) {
        savePendingPhoto({ canArriveLate: false })
        show({ is: 'busy', message: localized(words).offline })
        await waitForNetwork()
      }
      // From now on the request itself tells what becomes of it.
      clearPendingPhoto()
      show({ is: 'busy', message: Lang_txt_G[txtG.savingImage] })
      return of.getValues(stored, about)
    }
    const { outcome } = await ask(of.verb, values, {
      screenToCheck: of.screenToCheck,
      codes: reply => {
        if (reply.code !== successCode) return false
        const settled =
          reply.outcome === outcomes.done || (reply.outcome === outcomes.nothingToDo && needs !== undefined)
        if (!settled) show({ is: 'busy', message: Lang_txt_G[txtG.imageSaveError] })
        return settled
      },
    })
    if (outcome === outcomes.nothingToDo) return goHome()
    of.onSaved?.(`${stored.base}/${stored.name}`)
    show({ is: 'busy', message: uiText('done'), part: 1 })
    toShell(1000)
  }

  /** The picture waits for its network, and for a tap. */
  const wait = async (picture: Blob, isOffline: boolean) => {
    const step = ++steps
    const again = () => void send(picture)
    if (!isOffline) return show({ is: 'stuck', why: Lang_txt_G[txtG.imageUploadError], again })
    show({ is: 'busy', message: localized(words).offline, again })
    await waitForNetwork()
    if (step === steps) again()
  }

  const send = async (picture: Blob) => {
    const step = ++steps
    const base = persistent.uploadServer
    const query = Object.entries(of.uploadParams(about)).map(([key, value]) => `${key}=${encodeURIComponent(value)}`)
    // Once all has gone out, the server still has to take it.
    const onProgress = (part: number) => {
      if (step === steps)
        show({ is: 'busy', message: Lang_txt_G[txtG.uploadingImage], part: part < 1 ? part : undefined })
    }
    const lost = new Promise<never>((_, reject) => {
      loseNetwork = () => reject(networkIsGone)
    })
    savePendingPhoto({ canArriveLate: false })
    onProgress(0)
    let answer: string
    try {
      answer = await Promise.race([
        lost,
        uploadPhoto(`${base}/${of.uploadScript}.php?${query.join('&')}`, picture, onProgress),
      ])
    } catch (reason) {
      console.warn(reason)
      // Not every picture of a phone's can be shown here.
      if (reason instanceof DOMException) return show({ is: 'asking', why: localized(words).unreadable })
      return wait(picture, reason === networkIsGone || (await Function_checkConnection1()) === noNetwork)
    }
    const [status = '', name] = answer.split('@_@')
    if (name === undefined) return wait(picture, false)
    if (!status.includes(successState)) return show({ is: 'stuck', why: name || Lang_txt_G[txtG.imageUploadError] })
    return record({ name, base })
  }

  const pick = async () => {
    const step = ++steps
    const picture = await getPhoto(of.source).catch(() => undefined)
    if (step !== steps) return
    if (picture) return send(picture)
    if (of.source === 'camera' && (await isCameraPermissionDenied())) persistent.flashMessage = 'noCamera'
    Chekpermissions_CAMERA_LIBRARY()
  }

  /** Nobody has to wait until it has gone out, nor for a camera that doesn't answer. */
  const leave = () => {
    clearPendingPhoto()
    toShell(0)
  }

  const title = () => photoLabel(of.source === 'camera' ? 'takePhoto' : 'choosePhoto')
  const camera = of.source === 'camera' ? 'camera' : 'images'

  const more = () => {
    if (state.is === 'asking')
      return html`
        ${state.why ? notice(state.why, 'red') : nothing}
        ${button(title(), pick, { icon: camera })}`
    const { again } = state
    return html`
      ${
        state.is === 'stuck'
          ? notice(state.why, 'red')
          : html`
            <p id="IDajaxpageMSG">${liveText(state.message)}</p>
            ${state.part === undefined ? html`<span class="ring large"></span>` : progressBar(state.part, 1, state.message)}`
      }
      ${again ? button(Lang_txt_G[txtG.retry], again, { icon: 'refresh' }) : nothing}`
  }

  /** Tells the user if the app has ended before it could save the photo. */
  const tellLost = () => {
    const isLost = isPendingPhotoLost()
    clearPendingPhoto()
    if (!isLost) return true
    state = { is: 'asking', why: localized(words).gone }
    // Nobody has to read it once more on the next screen.
    persistent.flashMessage = ''
    return true
  }

  return defineScreen({
    window: 'whole',
    section: of.section,
    resultScreen: of.resultScreen,
    textTables: 'both',
    onOffline: () => loseNetwork(),
    onBackKey: leave,
    guards: [
      tellLost,
      ...(needs
        ? [requireScreenParams([needs.kind], () => openScreen(needs.home, { target: 'content', delayMs: 100 }))]
        : []),
    ],
    view: () => html`
      <h1 class="unseen">${title()}</h1>
      <div class="photo_capture">
        <span class="photo_capture_mark">${icon(camera, 56)}</span>
        ${more()}
        ${button(uiText('back'), leave, { kind: state.is === 'stuck' ? 'secondary' : 'quiet' })}
      </div>`,
    onFirstRender: () => {
      if (canOpenWithoutTap() && !(state.is === 'asking' && state.why)) void pick()
    },
  })
}
