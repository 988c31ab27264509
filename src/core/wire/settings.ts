// The requests for the settings of the user and the account, the account's staff, and the help pages.
import {
  type Codec,
  type Decoded,
  list,
  onOff,
  optional,
  outcome,
  rawText,
  separatedFields,
  separatedTexts,
  text,
  textOrVide,
  uriEncodedText,
  yesNo,
} from './codec'
import { reads, sentAs, writes, writesOnce } from './verb'

// ---- The settings menu ----

const switches = <Name extends string>(...names: Name[]) =>
  separatedFields(',', Object.fromEntries(names.map(name => [name, yesNo])) as Record<Name, typeof yesNo>)

/** Which rows the settings menu shows. `heading` says whether a group of rows has a heading. */
export const menuSwitches = separatedFields('<_>', {
  userRows: switches(
    'heading',
    'personalInfo',
    'contactInfo',
    'accountProtection',
    'hideAccount',
    'accountVerification',
  ),
  accountRows: switches('heading', 'accountInfo', 'payment', 'pictures', 'staff'),
  appSettings: yesNo,
  messages: yesNo,
  support: yesNo,
  informationRows: switches('privacyPolicy', 'aboutUs', 'followUs', 'questionsAndAnswers', 'share', 'rating'),
})

/** The requested settings or staff members were found. */
export const settingsFoundCode = '1162'

// ---- The user ----

export const personalInfoCodec = separatedFields('<_>', {
  id: text,
  firstName: text,
  name: text,
  sex: text,
  city: text,
  district: text,
  avatar: text,
  day: text,
  month: text,
  year: text,
})
export type PersonalInfo = Decoded<typeof personalInfoCodec>

export const fetchPersonalInfoRequest = reads(
  'RD1',
  'Gistion_G1_PersonalInfo_AutoLoding',
  {},
  { record: optional(personalInfoCodec) },
)

export const changePersonalInfoRequest = writes('RD1', 'Gistion_G1_PersonalInfo_edit', {
  person: separatedTexts('<_>', 'id', 'firstName', 'name', 'district', 'sex', 'day', 'month', 'year'),
})

export const wrongCurrentPinCode = '1179'

/** Only sent once, because the current PIN would be wrong the second time. */
export const changePinRequest = writesOnce('RD1', 'Gistion_G1_AccountProtection_edit', {
  pins: separatedTexts('<_>', 'current', 'next'),
})

/** "vide" means that the setting doesn't exist. '' counts as off, because the user may not have chosen yet. */
const optionalYesNo: Codec<boolean | undefined> = {
  read: word => (word === 'vide' ? undefined : yesNo.read(word)),
  write: optional(yesNo).write,
}

export const fetchUserVisibilityRequest = reads('RD1', 'Gistion_HideAccount_AutoLoding', {}, { hidden: optionalYesNo })
export const showOrHideUserRequest = writes('RD1', 'Gistion_HideAccount_yn', { hidden: yesNo }, { hidden: yesNo })

export const fetchUserContactInfoRequest = reads(
  'RD1',
  'Gistion_G1_ContactInfo_AutoLoding',
  {},
  {
    record: optional(separatedFields('<_>', { mail: text, mailProved: yesNo, phone: text, phoneProved: yesNo })),
  },
)

// ---- The account ----

const accountInfo = separatedTexts('<_>', 'id', 'name', 'kind', 'phone', 'whatsapp', 'city', 'district', 'position')
export type AccountInfo = Decoded<typeof accountInfo>

export const fetchAccountInfoRequest = reads('RD1', 'Gistion_G2_Info_AutoLoding', {}, { record: optional(accountInfo) })

export const changeAccountInfoRequest = writes('RD1', 'Gistion_G2_Info_edit', {
  account: separatedTexts('<_>', 'id', 'phone', 'whatsapp', 'district'),
})

export const changeAccountPositionRequest = writes('RD1', 'Gistion_G2_Info_editGPRS', {
  place: separatedTexts('<_>', 'id', 'position'),
})

/** The parameters of the map page. `service` is the key of the map service, if there is one. */
export const mapQueryCodec = separatedFields('<@>', {
  salt: text,
  language: text,
  latitude: text,
  longitude: text,
  service: textOrVide,
})

export const fetchAccountPicturesRequest = reads(
  'RD1',
  'Gistion_G2_LogoAvatar_AutoLoding',
  {},
  { record: optional(separatedFields('<_>', { account: text, icon: textOrVide, logo: textOrVide })) },
)

/**
 * `id` identifies the user or account, `name` comes from the upload server, and `base` is the address of the picture's
 * folder.
 */
const picture = { picture: separatedFields('<_>', { id: text, name: text, base: rawText }) }

export const changeUserPictureRequest = writes('RD1', 'Gistion_G1_PersonalInfoavatar_edit', picture, outcome)
export const changeAccountIconRequest = writes('RD1', 'Gistion_G2_LogoAvatar_iconavatar_edit', picture, outcome)
export const changeAccountLogoRequest = writes('RD1', 'Gistion_G2_LogoAvatar_logoheder_edit', picture, outcome)

export const transferAccountRequest = writes('RD1', 'Gistion_G2_Relocate_edit', { phone: text })

// ---- The account's staff ----

const member = separatedFields('<_>', {
  link: text,
  joined: text,
  user: text,
  role: text,
  hasAccess: onOff,
  name: text,
  phone: text,
  avatar: text,
})
export type StaffMember = Decoded<typeof member>

export const listStaffRequest = reads('RD1', 'Gistion_Supervisors_AutoLoding', {}, { members: list('<__>', member) })

export const staffInvitationCodes = {
  /** The invitation hasn't been used yet. */
  waiting: '1166',
  joined: '1167',
  unknown: '1168',
} as const

/**
 * Creates an invitation if `invitation` is "new". Otherwise, `invitation` is the code of an existing one, whose state
 * is fetched.
 */
export const createOrCheckInvitationRequest = reads(
  'RD1',
  'Gistion_Supervisors_AddUserbyQR',
  { invitation: text },
  { invitation: text },
)

export const staffAccessChangedCode = '1171'

/** The servers switch to the opposite of `hasAccess`. */
export const switchStaffAccessRequest = writes('RD1', 'Gistion_Supervisors_onoffUser', {
  member: separatedFields('<_>', { link: text, user: text, hasAccess: onOff }),
})

export const staffDeletedCode = '1170'

export const removeStaffMemberRequest = writes('RD1', 'Gistion_Supervisors_DellUser', {
  member: separatedTexts('<_>', 'link', 'user'),
})

export const staffGoneCode = '1190'

/** `permissions` is encoded as in `rightsLayouts.ts`. `plan` says whether the account has a parcel-box plan. */
export const fetchStaffRightsRequest = reads(
  'RD3',
  'Apps_DL__ALL=supervisorspermissions_Aficheinfo',
  { link: text },
  { permissions: textOrVide, plan: yesNo },
)

export const changeStaffRightsRequest = writes(
  'RD3',
  'Apps_DL__ALL=supervisorspermissions_Saveinfo',
  { link: text, permissions: text },
  outcome,
)

// ---- Help ----

const help = { hasCode: false, transport: { servers: 'install', tokens: 'help' } } as const

/** The sections of the guide, in the order in which they are requested and returned. */
export const guideSectionNames = [
  'laboratories',
  'store',
  'suppliers',
  'trades',
  'secondHand',
  'jobs',
  'unions',
  'appointments',
  'settings',
] as const
export type GuideSectionName = (typeof guideSectionNames)[number]

const everySection = <T>(value: T) =>
  Object.fromEntries(guideSectionNames.map(section => [section, value])) as Record<GuideSectionName, T>

/** `content` is a text, or the address of a video if `kind` is "vido". */
const guideEntry = separatedFields('<_>', { id: text, kind: text, title: text, content: rawText })
export type GuideEntry = Decoded<typeof guideEntry>

export const fetchGuideRequest = reads(
  'RD',
  'Guide',
  { kind: text, language: text, ...everySection(yesNo) },
  everySection(list('<__>', guideEntry)),
  help,
)

const countryAndLanguage = { country: text, language: text }

export const listSocialMediaPagesRequest = reads(
  'RD',
  'follow',
  countryAndLanguage,
  {
    pages: list(
      '<__>',
      separatedFields('<_>', { network: text, picture: text, title: text, link: rawText, users: text }),
    ),
  },
  help,
)

export const fetchPrivacyPolicyRequest = reads(
  'RD',
  'privacy',
  countryAndLanguage,
  { id: text },
  { ...help, plainFields: { content: sentAs('infodata', uriEncodedText) } },
)
