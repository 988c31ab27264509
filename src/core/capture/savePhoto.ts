// Saves an uploaded photo, and shows the progress and errors on the screen.
import { checkNetwork, noNetwork, waitForNetwork } from '../device/network'
import { forgetScreenWaitingForPhoto, rememberScreenWaitingForPhoto } from '../device/screenWaitingForPhoto'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import type { GetRequestValues } from '../request/requestOptions'
import { sendRequest } from '../request/sendRequest'
import { type Codec, type Fields, outcomes, type WriteOutcome } from '../wire/codec'
import { successCode } from '../wire/responseCodes'
import type { ScreenName } from '../wire/screenNames'
import type { Verb } from '../wire/verb'
import { setState, texts } from './photoCaptureState'

interface PhotoRequest<V extends Fields> {
  verb: Verb<V, { outcome: Codec<WriteOutcome> }>
  getValues: () => ReturnType<GetRequestValues<V>>
  screenToCheck?: ScreenName
  /** Whether the photo belongs to an item, which somebody may have deleted in the meantime. */
  isForItem: boolean
}

/** Tries again if the servers refuse to save the photo. */
export const savePhoto = async <V extends Fields>({
  verb,
  getValues,
  screenToCheck,
  isForItem,
}: PhotoRequest<V>): Promise<'saved' | 'itemGone'> => {
  let message: string = Lang_txt_G[txtG.savingImage]
  const showMessage = () => setState({ status: 'busy', message })

  const waitForNetworkAndGetValues = async () => {
    if ((await checkNetwork()) === noNetwork) {
      rememberScreenWaitingForPhoto({ photoCanArriveAfterRestart: false })
      setState({ status: 'busy', message: localized(texts).offline })
      await waitForNetwork()
    }
    // From now on, `sendRequest` tells the user if the request isn't answered.
    forgetScreenWaitingForPhoto()
    showMessage()
    return getValues()
  }

  const isItemGone = (outcome: WriteOutcome) => isForItem && outcome === outcomes.nothingToDo
  const { outcome } = await sendRequest(verb, waitForNetworkAndGetValues, {
    screenToCheck,
    codes: response => {
      if (response.code !== successCode) return false
      if (response.outcome === outcomes.done || isItemGone(response.outcome)) return true
      // This error stays visible while `sendRequest` tries again.
      message = Lang_txt_G[txtG.imageSaveError]
      showMessage()
      return false
    },
  })
  return isItemGone(outcome) ? 'itemGone' : 'saved'
}
