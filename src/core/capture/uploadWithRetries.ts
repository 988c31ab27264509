// Uploads a photo, and shows the progress and errors on the screen.
import { checkNetwork, noNetwork, waitForNetwork } from '../device/network'
import { rememberScreenWaitingForPhoto } from '../device/screenWaitingForPhoto'
import { uploadPhoto } from '../device/upload'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { persistent } from '../storage/stores'
import { successState } from '../wire/responseCodes'
import { setState, texts } from './photoCaptureState'

/** A photo on the upload server. Its address is `${base}/${name}`. */
export interface UploadedPhoto {
  name: string
  base: string
}

const networkLostError = new Error('The network was lost.')

/** Stops waiting for the current upload when the phone goes offline. */
export let onNetworkLost = () => {}

const uploadAndShowProgress = (address: string, photo: Blob) => {
  let isWaiting = true
  const onProgress = (progress: number) => {
    // Without a network, the app stops waiting, but the browser may still report progress.
    if (!isWaiting) return
    // After the last byte, it's unknown how long the server still needs.
    const knownProgress = progress < 1 ? progress : undefined
    setState({ status: 'busy', message: Lang_txt_G[txtG.uploadingImage], progress: knownProgress })
  }
  const networkLost = new Promise<never>((_, reject) => {
    onNetworkLost = () => reject(networkLostError)
  })
  // If the phone closes the app during the upload, the app says at its next start that the photo is lost.
  rememberScreenWaitingForPhoto({ photoCanArriveAfterRestart: false })
  onProgress(0)
  return Promise.race([networkLost, uploadPhoto(address, photo, onProgress)]).finally(() => {
    isWaiting = false
  })
}

/** Resolves when the user taps "Retry". If the phone is offline, also resolves when the network is back. */
const waitForRetry = async (uploadError: unknown) => {
  const isOffline = uploadError === networkLostError || (await checkNetwork()) === noNetwork
  await new Promise<void>(retry => {
    if (isOffline) {
      setState({ status: 'busy', message: localized(texts).offline, retry })
      void waitForNetwork().then(retry)
    } else {
      setState({ status: 'failed', error: Lang_txt_G[txtG.imageUploadError], retry })
    }
  })
}

/** Tries again after each failure. Returns undefined if the photo itself is refused. */
export const uploadWithRetries = async (
  photo: Blob,
  script: string,
  getParams: () => Record<string, string>,
): Promise<UploadedPhoto | undefined> => {
  while (true) {
    const base = persistent.uploadServer
    const query = Object.entries(getParams()).map(([key, value]) => `${key}=${encodeURIComponent(value)}`)
    try {
      const response = await uploadAndShowProgress(`${base}/${script}.php?${query.join('&')}`, photo)
      // The response is "state@_@name of the photo", or "state@_@error message".
      const [uploadState = '', nameOrError] = response.split('@_@')
      if (nameOrError === undefined) throw new Error(`Unexpected response: ${response}`)
      if (uploadState.includes(successState)) return { name: nameOrError, base }
      setState({ status: 'failed', error: nameOrError || Lang_txt_G[txtG.imageUploadError] })
      return undefined
    } catch (error) {
      console.warn(error)
      // The browser can't display every format that a phone's library contains.
      if (error instanceof DOMException) {
        setState({ status: 'needsPhoto', error: localized(texts).unreadable })
        return undefined
      }
      await waitForRetry(error)
    }
  }
}
