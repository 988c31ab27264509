// A screen that was left in the middle of something: what was typed stands there again, and a line above it says so.
// Loaded only when something was left, or when there is news of it.
import { html } from 'lit-html'
import { ownWords } from '../langjs'
import { draw } from '../screen'
import { session } from '../storage/stores'
import { button, notice } from '../ui'
import { tell } from '../ui/popup'
import { caller } from './caller'
import { Function_console } from './console'
import { closeForm, controls, keyOf, returned, type Typed } from './typed'

const words = {
  fr: {
    typed: 'Ce que vous aviez saisi est encore là.',
    unsaved: 'Ce que vous aviez saisi est encore là, mais pas enregistré.',
    clear: 'Effacer la saisie',
  },
  ar: { typed: 'ما كتبته ما زال هنا.', unsaved: 'ما كتبته ما زال هنا، لكنه لم يُحفظ بعد.', clear: 'مسح ما كتبته' },
  en: {
    typed: 'What you typed is still here.',
    unsaved: 'What you typed is still here, but not saved yet.',
    clear: 'Clear',
  },
}

const news = {
  fr: {
    failed: 'Cela n’a pas abouti\u00a0: rien n’a été changé. Réessayez.',
    notDone: 'Cela n’a pas été fait. La liste est maintenant à jour.',
    invited: 'Ce numéro a déjà été invité.',
    moved: 'Cela a changé entre-temps. Voici où en sont les choses.',
    gone: 'Ce que vous avez choisi n’est plus disponible.',
    handedOver: 'Le compte a été transféré.',
    link: 'Votre accès au compte a été modifié ou retiré.',
    account: 'Le compte a été modifié, ou vous n’y avez plus accès.',
  },
  ar: {
    failed: 'لم ينجح ذلك ولم يتغير شيء. أعد المحاولة.',
    notDone: 'لم يتم ذلك. القائمة الآن محدّثة.',
    invited: 'تمت دعوة هذا الرقم من قبل.',
    moved: 'تغيّر هذا في هذه الأثناء. هكذا هو الآن.',
    gone: 'ما اخترته لم يعد متاحا.',
    handedOver: 'تم نقل الحساب.',
    link: 'تم تغيير صلاحياتك في الحساب أو سحبها.',
    account: 'تم تعديل الحساب، أو لم يعد بإمكانك الدخول إليه.',
  },
  en: {
    failed: 'That didn’t work: nothing was changed. Please try again.',
    notDone: 'This wasn’t done. The list is up to date now.',
    invited: 'This number has already been invited.',
    moved: 'This has changed in the meantime. Here is how it stands now.',
    gone: 'What you chose is no longer available.',
    handedOver: 'The account was transferred.',
    link: 'Your rights in the account have been changed or taken away.',
    account: 'The account has changed, or you no longer have access to it.',
  },
}
export type News = keyof typeof news.fr

export const tellNews = (what: News) => {
  session.news = ''
  Function_console(caller.section, `news : ${what}`)
  tell(ownWords(news)[what])
}

const line = (isKnown: boolean) => {
  const own = ownWords(words)
  return notice(
    html`${isKnown ? own.unsaved : own.typed} ${button(own.clear, () => closeForm(), { kind: 'quiet' })}`,
    'teal',
    {
      id: 'unsent',
    },
  )
}

/** What a list doesn't offer, or not yet, would leave it empty. */
const takes = (control: ReturnType<typeof controls>[number], value = '') =>
  control instanceof HTMLSelectElement
    ? [...control.options].some(option => option.value === value)
    : control.type !== 'radio' || control.value === value

/** As if it were typed again, field by field: each may show more to fill in, at once or when a tap opens it. */
export const putBack = (typed: Typed) => {
  const left = new Map(Object.entries(typed))
  returned.end = () => {
    delete typed.unanswered
    returned.line = undefined
    returned.fill = undefined
    draw()
  }
  returned.fill = () => {
    const control = controls().find(one => left.has(keyOf(one)) && takes(one, left.get(keyOf(one))))
    if (!control) return
    const value = left.get(keyOf(control)) ?? ''
    left.delete(keyOf(control))
    const isChoice = /^(checkbox|radio)$/.test(control.type)
    const checked = control.type === 'radio' || value === 'true'
    if (isChoice ? control.matches(':checked') !== checked : control.value !== value) {
      if (isChoice) (control as HTMLInputElement).checked = checked
      else control.value = value
      const event = isChoice || control.matches('select') ? 'change' : 'input'
      control.dispatchEvent(new Event(event, { bubbles: true }))
      if (!returned.line) {
        returned.line = line(!typed.unanswered)
        draw()
      }
    }
    returned.fill?.()
  }
  draw()
}
