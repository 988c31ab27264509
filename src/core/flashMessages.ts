// Messages that the next screen shows, for example after a failed change. This file is only loaded when there is a
// message.
import type { TemplateResult } from 'lit-html'
import { writeLog } from './console'
import { joinNonEmpty } from './formats/strings'
import { localized } from './langjs'
import { openScreen } from './navigation'
import { isOutsideShell, screenContext } from './request/screenContext'
import { isLessThanWeekOld, mustShowUnconfirmedChange } from './request/unconfirmedChanges'
import { persistent } from './storage/stores'
import { button, notice } from './ui'
import { openAlert } from './ui/popup'
import { toScreenName } from './wire/knownScreens'
import type { ScreenName } from './wire/screenNames'

const messages = {
  fr: {
    failed: 'L’opération n’a pas abouti\u00a0: rien n’a été changé. Réessayez.',
    notDone: 'L’opération n’a pas été effectuée. Voici la situation actuelle.',
    rightsWithdrawn: 'Toutes les permissions n’ont pas été accordées, car certaines ont été retirées entre-temps.',
    invited: 'Ce numéro a déjà été invité.',
    moved: 'Ce brouillon a déjà été envoyé et ne peut plus être modifié.',
    gone: 'Ce que vous avez choisi n’est plus disponible.',
    photoGone: 'La photo n’a pas été ajoutée\u00a0: l’élément concerné n’existe plus.',
    noCamera:
      'Pour prendre une photo, autorisez l’application à utiliser l’appareil photo, dans les paramètres du téléphone, sous «\u00a0Applications\u00a0».',
    handedOver: 'Le compte a été transféré.',
    link: 'Votre accès au compte a été modifié ou retiré.',
    account: 'Le compte a été modifié, ou vous n’y avez plus accès.',
  },
  ar: {
    failed: 'لم تنجح العملية ولم يتغير شيء. أعد المحاولة.',
    notDone: 'لم تتم العملية. هذا هو الوضع الحالي.',
    rightsWithdrawn: 'لم تُمنح كل الصلاحيات، لأن بعضها سُحب في هذه الأثناء.',
    invited: 'تمت دعوة هذا الرقم من قبل.',
    moved: 'تم إرسال هذه المسودة بالفعل ولم يعد بالإمكان تعديلها.',
    gone: 'ما اخترته لم يعد متاحا.',
    photoGone: 'لم تُضف الصورة: العنصر الذي تخصه لم يعد موجودا.',
    noCamera: 'لالتقاط صورة، اسمح للتطبيق باستخدام الكاميرا في إعدادات الهاتف، ضمن «التطبيقات».',
    handedOver: 'تم نقل الحساب.',
    link: 'تم تغيير صلاحياتك في الحساب أو سحبها.',
    account: 'تم تعديل الحساب، أو لم يعد بإمكانك الدخول إليه.',
  },
  en: {
    failed: 'That didn’t work: nothing was changed. Please try again.',
    notDone: 'This wasn’t done. Here is how things stand now.',
    rightsWithdrawn: 'Not all permissions were given, because some were withdrawn in the meantime.',
    invited: 'This number has already been invited.',
    moved: 'This draft has already been sent and can no longer be changed.',
    gone: 'What you chose is no longer available.',
    photoGone: 'The photo wasn’t added: the item it was for no longer exists.',
    noCamera: 'To take a photo, allow the app to use the camera in your phone’s settings, under “Apps”.',
    handedOver: 'The account was transferred.',
    link: 'Your access to the account has been changed or removed.',
    account: 'The account has changed, or you no longer have access to it.',
  },
}

const unconfirmedTexts = {
  fr: { text: 'L’une de vos opérations n’a peut-être pas abouti. Vérifiez avant de recommencer.', check: 'Vérifier' },
  ar: { text: 'لم نتلق بعد ردا على عملية قمت بها. تحقق قبل أن تعيدها.', check: 'تحقق' },
  en: { text: 'Something you did may not have gone through. Check before you do it again.', check: 'Check' },
}

const checkButton = (screenToCheck: ScreenName) =>
  button(localized(unconfirmedTexts).check, () => openScreen(screenToCheck, { target: 'content' }), {
    kind: 'secondary',
  })

/** A notice that the servers haven't confirmed a change yet. A button opens `screenToCheck`, if it is given. */
export const unconfirmedChangeNotice = (screenToCheck?: ScreenName): TemplateResult => {
  const content = [localized(unconfirmedTexts).text, screenToCheck && checkButton(screenToCheck)]
  // If the shell opens another screen while the notice is visible, it finds the notice by this id, and repeats it
  // there. A notice with a button needs no id, because later screens show it anyway.
  const id = screenToCheck ? undefined : 'unanswered'
  // Advertisements must not cover the notice when the user sees it for the first or the last time.
  const needsAttention = mustShowUnconfirmedChange()
  return notice(content, 'orange', { id, needsAttention })
}

/**
 * Shows a message, and deletes it from the store. The message is a key of `messages`, such as "gone". After a failed
 * change, the screen where the user can check the change and the time may follow: "failed,screen,time". If the change has
 * failed because of another event, its key comes last: "failed,,,account".
 */
export const showFlashMessage = (storedMessage: string): void => {
  const [key = '', screenName = '', time = '', reason = ''] = storedMessage.split(',')
  const screenToCheck = toScreenName(screenName)
  // Outside the shell, the user may not have opened an account yet, so a button couldn't open `screenToCheck`. Keep the
  // message until a screen in the shell shows it.
  if (screenToCheck && isOutsideShell(screenContext.placement)) return
  // Keep a newer message that has replaced this one.
  if (persistent.flashMessage === storedMessage) persistent.flashMessage = ''
  // After a week, the message would only confuse the user.
  if (time && !isLessThanWeekOld(time)) return
  writeLog(screenContext.logSection, `news : ${key}`)
  // The message needs no button if the user can check the change, or try again, on the current screen.
  const needsButton = screenToCheck && screenToCheck !== screenContext.retryScreen
  const texts: Record<string, string> = localized(messages)
  const text = joinNonEmpty(' ', texts[reason] ?? '', texts[key] ?? '')
  const alert = openAlert(text, needsButton ? checkButton(screenToCheck) : undefined)
  // If the shell opens another screen while the alert is open, it reads the message from this attribute, and stores it
  // again for that screen.
  alert.dataset.news = storedMessage
}
