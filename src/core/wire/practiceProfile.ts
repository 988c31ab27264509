// The public profile of a practice at the appointment service.
import { itemText, readsAccountData } from './appointments'
import { type Codec, type Decoded, type Fields, list, rawText, separatedFields, text } from './codec'
import { writes } from './verb'

/** Undefined if the practice is closed. */
export type HoursOrClosed = { from: string; to: string } | undefined

const halfDayHours: Codec<HoursOrClosed> = {
  read: hours => {
    const [from = '', to = ''] = hours.split('-')
    return to ? { from, to } : undefined
  },
  write: hours => (hours ? `${hours.from}-${hours.to}` : 'off'),
}

/** The opening hours of seven days, beginning with Sunday. */
const openingHours = list('@', separatedFields(',', { morning: halfDayHours, afternoon: halfDayHours }), '')
export type OpeningHours = Decoded<typeof openingHours>

const contact = { phone: text, whatsapp: text, site: text, mail: text }
const social = { twitter: text, facebook: text, instagram: text, indeed: text }
/** Empty items aren't sent, because the form has more fields than most practices fill in. */
const itemTexts: Codec<string[]> = {
  read: list('@', itemText).read,
  write: texts => texts.map(itemText.write).filter(Boolean).join('@'),
}

/** In the order in which they are sent. */
export const practiceLanguageCodes = ['ar', 'en', 'fr', 'sp', 'amz'] as const

/** Stored lists may contain spaces or a trailing comma, so this looks for each code instead of splitting the list. */
const languages: Codec<string[]> = {
  read: joined => practiceLanguageCodes.filter(code => joined.includes(code)),
  write: codes => practiceLanguageCodes.filter(code => codes.includes(code)).join(','),
}

export const practiceProfileCodec = separatedFields('<_>', {
  address: text,
  hours: openingHours,
  /** Not used by the app. */
  option: rawText,
  year: text,
  care: itemTexts,
  diplomas: itemTexts,
  presentation: text,
  ...contact,
  languages,
  ...social,
})
export type PracticeProfile = Decoded<typeof practiceProfileCodec>

export const fetchPracticeProfileRequest = readsAccountData('LIST_information', practiceProfileCodec)

const savesSection = <V extends Fields>(name: string, fields: V) => writes('RDcom', name, { account: text, ...fields })

/** Each section of the profile is saved separately. */
export const practiceProfileRequests = {
  Presentation: savesSection('LIST_information_Presentation_Edite', { year: text, presentation: text }),
  Contactinformation: savesSection('LIST_information_Contactinformation_Edite', { ...contact, address: text }),
  Spokenlanguages: savesSection('LIST_information_Spokenlanguages_Edite', { languages }),
  Follow: savesSection('LIST_information_Follow_Edite', social),
  Soinsactions: savesSection('LIST_information_Soinsactions_Edite', { care: itemTexts }),
  Diplomeformation: savesSection('LIST_information_Diplomeformation_Edite', { diplomas: itemTexts }),
  Heuresouverture: savesSection('LIST_information_Heuresouverture_Edite', { hours: openingHours }),
}
