// Messages that the next screen shows: what has become of a change on the previous screen, or of the user's account.
// Loaded only when there is one.
import { Function_console } from './console'
import { localized } from './langjs'
import { openScreen } from './navigation'
import { screenContext } from './request/screenContext'
import { hasUnansweredNotice, isRecent } from './request/unanswered'
import { persistent } from './storage/stores'
import { button, notice } from './ui'
import { openAlert } from './ui/popup'
import type { ScreenName } from './wire/screenNames'
import { screenOf } from './wire/screenOf'

/** By the keys that `persistent.flashMessage` stores. */
const messages = {
  fr: {
    failed: 'Cela n’a pas abouti\u00a0: rien n’a été changé. Réessayez.',
    notDone: 'Cela n’a pas été fait. Voici la situation actuelle.',
    invited: 'Ce numéro a déjà été invité.',
    moved: 'Cela a changé entre-temps et ne peut plus être modifié ici.',
    gone: 'Ce que vous avez choisi n’est plus disponible.',
    photoGone: 'La photo n’a pas été ajoutée\u00a0: ce qu’elle devait illustrer n’existe plus.',
    noCamera:
      'Pour prendre une photo, autorisez l’application à utiliser l’appareil photo, dans les réglages du téléphone, sous «\u00a0Applications\u00a0».',
    handedOver: 'Le compte a été transféré.',
    link: 'Votre accès au compte a été modifié ou retiré.',
    account: 'Le compte a été modifié, ou vous n’y avez plus accès.',
  },
  ar: {
    failed: 'لم ينجح ذلك ولم يتغير شيء. أعد المحاولة.',
    notDone: 'لم يتم ذلك. هذا هو الوضع الحالي.',
    invited: 'تمت دعوة هذا الرقم من قبل.',
    moved: 'تغيّر هذا في هذه الأثناء ولم يعد بالإمكان تعديله هنا.',
    gone: 'ما اخترته لم يعد متاحا.',
    photoGone: 'لم تُضف الصورة: ما كانت ستوضحه لم يعد موجودا.',
    noCamera: 'لالتقاط صورة، اسمح للتطبيق باستخدام الكاميرا في إعدادات الهاتف، ضمن «التطبيقات».',
    handedOver: 'تم نقل الحساب.',
    link: 'تم تغيير صلاحياتك في الحساب أو سحبها.',
    account: 'تم تعديل الحساب، أو لم يعد بإمكانك الدخول إليه.',
  },
  en: {
    failed: 'That didn’t work: nothing was changed. Please try again.',
    notDone: 'This wasn’t done. Here is how things stand now.',
    invited: 'This number has already been invited.',
    moved: 'This has changed in the meantime and can no longer be changed here.',
    gone: 'What you chose is no longer available.',
    photoGone: 'The photo wasn’t added: what it was for no longer exists.',
    noCamera: 'To take a photo, allow the app to use the camera in your phone’s settings, under “Apps”.',
    handedOver: 'The account was transferred.',
    link: 'Your rights in the account have been changed or taken away.',
    account: 'The account has changed, or you no longer have access to it.',
  },
}
export type FlashMessageKey = keyof typeof messages.fr

const unansweredTexts = {
  fr: {
    text: 'Nous n’avons pas encore reçu de réponse à l’une de vos actions. Vérifiez avant de recommencer.',
    check: 'Vérifier',
  },
  ar: { text: 'لم نتلق بعد ردا على عملية قمت بها. تحقق قبل أن تعيدها.', check: 'تحقق' },
  en: { text: 'We got no answer yet to something you did. Check before you do it again.', check: 'Check' },
}

/** Opens the screen where the user can check whether a change was made. */
const checkButton = (screenToCheck: ScreenName) =>
  button(localized(unansweredTexts).check, () => openScreen(screenToCheck, { target: 'content' }), {
    kind: 'secondary',
  })

/** Says that a change got no response yet. Links to the screen where the user can check it, unless that is ''. */
export const unansweredNotice = (screenToCheck: ScreenName | '') =>
  notice([localized(unansweredTexts).text, screenToCheck && checkButton(screenToCheck)], 'orange', {
    // If another screen interrupts this one, the shell finds the notice by its id and has it shown again.
    id: screenToCheck ? undefined : 'unanswered',
    needsAttention: hasUnansweredNotice(),
  })

/**
 * Shows a value of `persistent.flashMessage`. It consists of the message's key and, if a change wasn't sent, the screen
 * where the user can check it and the time.
 */
export const showFlashMessage = (storedMessage: string) => {
  const [key = '', screenName = '', time = ''] = storedMessage.split(',')
  const screenToCheck = screenOf(screenName)
  // Wait until the user has entered the account, because that screen can't be opened before.
  if (screenToCheck && screenContext.mode === 'n') return
  if (persistent.flashMessage === storedMessage) persistent.flashMessage = ''
  if (time && !isRecent(time)) return

  Function_console(screenContext.section, `news : ${key}`)
  const isOnOtherScreen = screenToCheck && screenToCheck !== screenContext.foundOn
  const alert = openAlert(
    localized(messages)[key as FlashMessageKey],
    isOnOtherScreen ? checkButton(screenToCheck) : undefined,
  )
  // If another screen interrupts this one, the shell stores the message again.
  alert.dataset.news = storedMessage
}
