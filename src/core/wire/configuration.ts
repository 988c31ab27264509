// The configuration of an account: the sections of the app that it has, and their settings.
import { rawText, separatedFields, separatedTexts, text } from './codec'
import { reads, sentAs } from './verb'

export const laboratoryConfigCodec = separatedTexts(
  '<_>',
  'hasHostLaboratory',
  'orderForms',
  'boxQrCodes',
  'productPhotos',
  'productionTracking',
)

export const storeConfigCodec = separatedTexts(
  '<_>',
  'enabled',
  'showsOffers',
  'showsClasses',
  'showsCart',
  'acceptsCash',
  'acceptsPaypal',
  'acceptsVisa',
  'acceptsCredit',
  'deliversSameDay',
  'sameDayPrice',
  'deliversAfter1Day',
  'deliversAfter2Days',
  'deliversAfter3Days',
  'whatsappEnabled',
  'whatsappNumber',
  'whatsappGreeting',
  'whatsappReference',
  'acceptsOrders',
  'paymentType',
)

/** Whether loyalty points are on: in general (`enabled`), in the store, and for laboratories. */
export const loyaltyConfigCodec = separatedTexts('<_>', 'enabled', 'store', 'laboratories')

/** Whether each field of a user's profile is hidden ("0"), optional ("1") or required ("2"). */
export const profileRequirements = separatedTexts('<_>', 'firstName', 'name', 'birthDate', 'sex')

const practiceCardFields = separatedTexts('@', 'name', 'phone1', 'phone2', 'address', 'site')

/** The contact details of a practice, which its patients can see. The address of its web site may contain "@", too. */
export const practiceCard: typeof practiceCardFields = {
  read: card => ({ ...practiceCardFields.read(card), site: text.read(card.split('@').slice(4).join('@')) }),
  write: practiceCardFields.write,
}

/** Each part of the configuration is stored as it is received, and decoded where it is needed. */
export const homeConfiguration = separatedFields('<___>', {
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
