// What the home of an account is made of, as the servers and the phone keep it.
import { rawText, record } from './codec'
import { reads } from './verb'

export const laboratoryConfigCodec = record(
  '<_>',
  'Afiche',
  'BonneCommande',
  'QRboite',
  'FotoProduitinitial',
  'GuideSuivreetapesproduction',
)

export const storeConfigCodec = record(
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

/** The feature itself, its points on store products, and the laboratories' side. */
export const loyaltyConfigCodec = record('<_>', 'Afiche', 'STORS', 'HOSTLAB')

/** What a person's profile asks for: "0" not at all, "1" if they like, "2" for sure. */
export const profileRequirements = record('<_>', 'perinom', 'name', 'datenaissance', 'sex')

/** Name, two phone numbers, address and web site of the practice behind a patient's space. */
export const practiceCard = record('@', 'name', 'phone1', 'phone2', 'address', 'site')

/** The groups are kept as they come; whoever reads one knows its codec. */
export const homeConfiguration = record('<___>', {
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

export const Gistion_Config_home = reads(
  'RD2',
  'Gistion_Config_home',
  {},
  { home: homeConfiguration },
  { plain: { ajaxbgPatientdentiste: rawText, ajaxlogoPatientdentiste: rawText, ajaxinfoPatientdentiste: rawText } },
)
