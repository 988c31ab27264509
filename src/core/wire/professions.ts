// The kinds of account that treat teeth or make them. Most sections of the app, and the rights in them, are theirs.

const laboratoryKind = 'laboratoire_dentaire'
/** Dentists of all kinds keep a practice. */
export const practiceKinds = ['chirurgien_dentiste', 'orthodontiste', 'dentiste'] as const
export const professionalKinds: readonly string[] = [laboratoryKind, ...practiceKinds]

export type PracticeKind = (typeof practiceKinds)[number]

export const isPractice = (kind: string): kind is PracticeKind => practiceKinds.some(one => one === kind)
export const isLaboratory = (kind: string) => kind === laboratoryKind
export const isProfessional = (kind: string) => professionalKinds.includes(kind)
