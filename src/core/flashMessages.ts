// What became of something on the screen before, or of the person's account, told by the next screen that opens.
// Loaded only when there is any.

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

const unanswered = {
  fr: {
    text: 'Nous n’avons pas encore reçu de réponse à l’une de vos actions. Vérifiez avant de recommencer.',
    check: 'Vérifier',
  },
  ar: { text: 'لم نتلق بعد ردا على عملية قمت بها. تحقق قبل أن تعيدها.', check: 'تحقق' },
  en: { text: 'We got no answer yet to something you did. Check before you do it again.', check: 'Check' },
}

const checkButton = (place: ScreenName) =>
  button(localized(unanswered).check, () => openScreen(place, { in: 'content' }), { kind: 'secondary' })

/** Leads there unless any screen shows it. Only then it goes on standing on the next ones, without being led to again. */
export const noAnswerNotice = (place: ScreenName | '') =>
  notice([localized(unanswered).text, place && checkButton(place)], 'orange', {
    id: place ? undefined : 'unanswered',
    first: hasUnansweredNotice(),
  })

/** Tells it. A save that never left also says where to look, and when it was: a later start may tell it. */
export const showFlashMessage = (told: string) => {
  const [what = '', at = '', when = ''] = told.split(',')
  const place = screenOf(at)
  // Nobody can look before they have entered their account.
  if (place && screenContext.placement === 'n') return
  if (persistent.flashMessage === told) persistent.flashMessage = ''
  if (when && !isRecent(when)) return
  Function_console(screenContext.logSection, `news : ${what}`)
  const isElsewhere = place && place !== screenContext.screenToCheck
  openAlert(localized(messages)[what as FlashMessageKey], isElsewhere ? checkButton(place) : undefined).dataset.news =
    told
}
