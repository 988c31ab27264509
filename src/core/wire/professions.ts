// The kinds of accounts for dental professionals. Most sections of the app are only available to these accounts, and
// only they can set the rights of their staff.

const laboratoryKind = 'laboratoire_dentaire'
/** The app calls dentists' accounts practices. */
export const practiceKinds = ['chirurgien_dentiste', 'orthodontiste', 'dentiste'] as const
export const professionalKinds: readonly string[] = [laboratoryKind, ...practiceKinds]

export type PracticeKind = (typeof practiceKinds)[number]

export const isPractice = (kind: string): kind is PracticeKind =>
  practiceKinds.some(practiceKind => practiceKind === kind)
export const isLaboratory = (kind: string) => kind === laboratoryKind
export const isPracticeOrLaboratory = (kind: string): boolean => professionalKinds.includes(kind)
