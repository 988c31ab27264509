/** Lets the user share a link through another app, such as a messenger. Returns false if the browser can't do this. */
export const shareLink = async (text: string, url: string): Promise<boolean> => {
  const { Share } = await import('@capacitor/share')
  const { value: canShare } = await Share.canShare()
  if (canShare) await Share.share({ text, url })
  return canShare
}
