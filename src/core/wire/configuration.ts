// The configuration of an account: the sections of the app that it has, and their settings.
import { rawText, separatedFields, separatedTexts } from './codec'
import { reads } from './verb'

export const laboratoryConfigCodec = separatedTexts(
  '<_>',
  'Afiche',
  'BonneCommande',
  'QRboite',
  'FotoProduitinitial',
  'GuideSuivreetapesproduction',
)

export const storeConfigCodec = separatedTexts(
  '<_>',
  'Afiche',
  'ListPromotion',
  'ListCategories',
  'Panier',
  'ModePaiement_livrasionCash',
  'ModePaiement_Paypal',
  'ModePaiement_Visa',
  'ModePaiement_Dette',
  'DateLivraison_memejour',
  'DateLivraison_memejourPrix',
  'DateLivraison_jour1',
  'DateLivraison_jour2',
  'DateLivraison_jour3',
  'whatsapp_Afiche',
  'whatsapp_Tele',
  'whatsapp_TextWelcome',
  'whatsapp_TextUrl',
  'COMPTEGENERALMODPAIEMENTSTORS_active',
  'COMPTEGENERALMODPAIEMENTSTORS_type',
)

/** Whether loyalty points are on: in general (`Afiche`), in the store, and for laboratories. */
export const loyaltyConfigCodec = separatedTexts('<_>', 'Afiche', 'STORS', 'HOSTLAB')

/** Whether each field of a user's profile is hidden ("0"), optional ("1") or required ("2"). */
export const profileRequirements = separatedTexts('<_>', 'perinom', 'name', 'datenaissance', 'sex')

const practiceCardFields = separatedTexts('@', 'name', 'phone1', 'phone2', 'address', 'site')

/** The contact details of a practice, which its patients can see. The address of its web site may contain "@", too. */
export const practiceCard: typeof practiceCardFields = {
  read: card => ({ ...practiceCardFields.read(card), site: card.split('@').slice(4).join('@') }),
  write: practiceCardFields.write,
}

/** Each part of the configuration is stored as it is received, and decoded where it is needed. */
export const homeConfiguration = separatedFields('<___>', {
  HOSTLAB_OP: rawText,
  STORS_OP: rawText,
  PLUS: rawText,
  BRICOLAGE: rawText,
  DERIRIRIVERIV_OP: rawText,
  RENDEZVOUS: rawText,
  FORUM: rawText,
  JOBESTAGE_OP: rawText,
  VENDEUR: rawText,
  POINTSFIDELIO_OP: rawText,
  GOOGLEAPISMAPS: rawText,
  CompteUserinfoprincipe: rawText,
  SupervisorsPermissions: rawText,
  PATIENT: rawText,
})

export const fetchHomeConfigurationRequest = reads(
  'RD2',
  'Gistion_Config_home',
  {},
  { home: homeConfiguration },
  {
    plainFields: { ajaxbgPatientdentiste: rawText, ajaxlogoPatientdentiste: rawText, ajaxinfoPatientdentiste: rawText },
  },
)
