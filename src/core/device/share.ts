/** Offers a text with a link to the person's other apps. A browser may have no such offer: then it says so. */
export const shareLink = async (text: string, url: string) => {
  const { Share } = await import('@capacitor/share')
  const { value: offers } = await Share.canShare()
  if (offers) await Share.share({ text, url })
  return offers
}
