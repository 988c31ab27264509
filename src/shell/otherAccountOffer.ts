// Offers to switch accounts if the content of a notification may belong to another account of the user.
import { localized } from '../core/langjs'
import type { Shell } from '../core/shell'
import { findContentFrame } from '../core/shell'
import { openAlert } from '../core/ui/popup'

const otherAccountText = {
  fr: 'Ce contenu concerne peut-être un autre de vos comptes.',
  ar: 'قد يتعلق هذا المحتوى بحساب آخر من حساباتك.',
  en: 'What you opened may be about another of your accounts.',
}

export const showOtherAccountAlert = async () => {
  const { switchAccountButton } = await import('../core/account/exitButtons')
  openAlert(localized(otherAccountText), switchAccountButton())
}

const shell = window as Partial<Shell>

/**
 * Lets the screen that is opening offer to switch accounts, in case the notification's item belongs to another account. The
 * screen can do this once, until the user taps something or leaves.
 */
export const letScreenOfferOtherAccount = () => {
  // The screen calls this function, for example if the item is missing.
  const offerOtherAccount = () => {
    endOffer()
    void showOtherAccountAlert()
  }
  const endOffer = () => {
    // A later notification may have replaced the function. Keep the new one.
    if (shell.offerOtherAccount === offerOtherAccount) delete shell.offerOtherAccount
  }
  shell.offerOtherAccount = offerOtherAccount
  const frame = findContentFrame()
  const onLoad = () => {
    // After a tap, the user may be looking at something that has nothing to do with the notification.
    frame?.contentWindow?.addEventListener('click', endOffer, true)
    frame?.contentWindow?.addEventListener('pagehide', endOffer)
  }
  frame?.addEventListener('load', onLoad, { once: true })
}
