import { Share } from '@capacitor/share'

/** Offers a text with a link to the person's other apps; a browser without such an offer copies both. */
export const share = async (text: string, url: string) => {
  if ((await Share.canShare()).value) await Share.share({ text, url })
  else await navigator.clipboard.writeText(`${text}\n${url}`)
}
