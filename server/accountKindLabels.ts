// The labels for the kinds of accounts. The servers only send them at the next sign-in, but the app needs them
// immediately when the user changes the language.

const labels: Record<string, Record<string, string>> = {
  dentiste: { fr: 'Dentiste', ar: 'تقني أسنان', en: 'Dentist' },
  chirurgien_dentiste: { fr: 'Chirurgien-dentiste', ar: 'طبيب أسنان', en: 'Dental surgeon' },
  orthodontiste: { fr: 'Orthodontiste', ar: 'طبيب تقويم الأسنان', en: 'Orthodontist' },
  laboratoire_dentaire: { fr: 'Laboratoire dentaire', ar: 'مختبر أسنان', en: 'Dental laboratory' },
  fournisseur: { fr: 'Fournisseur', ar: 'مورّد', en: 'Supplier' },
  bonne_occasion: { fr: 'Petites annonces', ar: 'إعلانات', en: 'Classified ads' },
  syndicatsL: { fr: 'Syndicat de laboratoires', ar: 'نقابة المختبرات', en: 'Union of laboratories' },
  syndicatsD: { fr: 'Syndicat de dentistes', ar: 'نقابة أطباء الأسنان', en: 'Union of dentists' },
  directeur_general: { fr: 'Direction', ar: 'الإدارة', en: 'Management' },
  patientdentiste: { fr: 'Patient', ar: 'مريض', en: 'Patient' },
}

/** Returns undefined for an unknown kind, and the French label for an unknown language. */
export const translateAccountKind = (kind: string, language: string): string | undefined =>
  Object.hasOwn(labels, kind) ? (labels[kind]?.[language] ?? labels[kind]?.fr) : undefined
