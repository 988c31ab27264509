// The notice on the page of an account's own item: its state and, for users who may change the item, what they can do next.
import { nothing } from 'lit-html'
import { localized } from '../core/langjs'
import { notice, uiText } from '../core/ui'
import { itemState } from '../core/wire/items'
import type { OwnItem } from './publication'
import { itemStateLabelsAndIcons, validItemState } from './states'

const texts = {
  fr: {
    draftHint: 'Personne d’autre ne le voit avant sa publication.',
    refusedHint: 'Corrigez, puis publiez de nouveau.',
    reviewHint: 'Modification possible après l’examen.',
    refusedWithFixedTextHint:
      'Le texte ne peut pas être modifié dans l’application. Changez les photos et publiez de nouveau, ou supprimez l’annonce.',
  },
  ar: {
    draftHint: 'لن يراه الآخرون قبل أن تنشره.',
    refusedHint: 'صحّحه ثم انشره من جديد.',
    reviewHint: 'ستتمكن من تعديله بعد المراجعة.',
    refusedWithFixedTextHint: 'لا يمكن تعديل نصه في التطبيق. غيّر صوره وانشره من جديد، أو احذفه.',
  },
  en: {
    draftHint: 'Nobody else sees this until you publish it.',
    refusedHint: 'Correct it, then publish it again.',
    reviewHint: 'You can change it once the review is over.',
    refusedWithFixedTextHint:
      'Its text can’t be changed in the app. Change its photos and publish it again, or delete it.',
  },
}

const stateTones = {
  [itemState.draft]: 'orange',
  [itemState.inReview]: 'teal',
  [itemState.published]: 'green',
} as const

interface StateNoticeOptions {
  /** Whether the user may change the item. */
  mayChange: boolean
  /** False if the app can only change the item's photos. */
  canEditText: boolean
}

const isRefusedDraft = ({ state, refused }: OwnItem) => state === itemState.draft && refused === true

const nextStepHint = (item: OwnItem, { mayChange, canEditText }: StateNoticeOptions) => {
  if (!mayChange) return nothing
  const hints = localized(texts)
  if (isRefusedDraft(item)) return canEditText ? hints.refusedHint : hints.refusedWithFixedTextHint
  if (item.state === itemState.draft) return hints.draftHint
  if (item.state === itemState.inReview && canEditText) return hints.reviewHint
  return nothing
}

export const stateNotice = (item: OwnItem, options: StateNoticeOptions) => {
  const state = validItemState(item)
  if (!state) return nothing
  const isRefused = isRefusedDraft(item)
  return notice(nextStepHint(item, options), isRefused ? 'red' : stateTones[state], {
    // This id keeps the app from scrolling past the notice when the user returns to the page.
    id: state === itemState.draft ? 'unpublished' : undefined,
    title: isRefused ? uiText('refused') : itemStateLabelsAndIcons()[state].description,
    // Advertisements don't open while a notice needs attention. This one is always displayed, so they could never open.
    needsAttention: false,
  })
}
