// The configuration of an account: the sections of the app that it has, and their settings.
import { rawText, separatedFields, separatedTexts, text, textOrVide, yesNo, yesUnlessNo } from './codec'
import { reads, sentAs } from './verb'

export const laboratoryConfigCodec = separatedFields('<_>', {
  hasHostLaboratory: yesNo,
  orderForms: yesNo,
  boxQrCodes: yesNo,
  productPhotos: yesNo,
  productionTracking: yesNo,
})

export const storeConfigCodec = separatedFields('<_>', {
  enabled: yesUnlessNo,
  showsOffers: yesNo,
  showsClasses: yesNo,
  showsCart: yesNo,
  acceptsCash: yesNo,
  acceptsPaypal: yesNo,
  acceptsVisa: yesNo,
  acceptsCredit: yesNo,
  deliversSameDay: yesNo,
  sameDayPrice: text,
  deliversAfter1Day: yesNo,
  deliversAfter2Days: yesNo,
  deliversAfter3Days: yesNo,
  whatsappEnabled: yesNo,
  whatsappNumber: text,
  whatsappGreeting: text,
  whatsappReference: text,
  acceptsOrders: yesNo,
  paymentType: textOrVide,
})

/** Whether loyalty points are on: in general (`enabled`), in the store, and for laboratories. */
export const loyaltyConfigCodec = separatedFields('<_>', { enabled: yesNo, store: yesNo, laboratories: yesNo })

/** The setting for each field of a user's profile. The form for new users only contains the required fields. */
export const requirement = { hidden: '0', optional: '1', required: '2' } as const
export const profileRequirements = separatedTexts('<_>', 'firstName', 'name', 'birthDate', 'sex')

const practiceCardFields = separatedTexts('@', 'name', 'phone1', 'phone2', 'address', 'site')

/** The contact details of a practice, which its patients can see. The address of its web site may contain "@", too. */
export const practiceCard: typeof practiceCardFields = {
  read: card => ({ ...practiceCardFields.read(card), site: text.read(card.split('@').slice(4).join('@')) }),
  write: practiceCardFields.write,
}

/** Each part of the configuration is stored as it is received, and decoded where it is needed. */
const homeConfiguration = separatedFields('<___>', {
  laboratoryConfig: rawText,
  storeConfig: rawText,
  hasHub: rawText,
  hasTrades: rawText,
  secondHandConfig: rawText,
  hasAppointments: rawText,
  hasUnions: rawText,
  jobsConfig: rawText,
  hasSuppliers: rawText,
  loyaltyConfig: rawText,
  mapService: rawText,
  profileRequirements: rawText,
  permissions: rawText,
  hasPatients: rawText,
})

export const fetchHomeConfigurationRequest = reads(
  'RD2',
  'Gistion_Config_home',
  {},
  { home: homeConfiguration },
  {
    plainFields: {
      practiceBackground: sentAs('ajaxbgPatientdentiste', rawText),
      practiceLogo: sentAs('ajaxlogoPatientdentiste', rawText),
      practiceCard: sentAs('ajaxinfoPatientdentiste', rawText),
    },
  },
)
