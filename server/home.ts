// The configuration of the home screen: which sections of the app accounts have, and the options of these sections.
import { adsConfigCodec } from '../src/core/wire/ads'
import {
  fetchHomeConfigurationRequest,
  laboratoryConfigCodec,
  loyaltyConfigCodec,
  practiceCard,
  profileRequirements,
  storeConfigCodec,
} from '../src/core/wire/configuration'
import { cityName } from './countries'
import { registerHandler } from './handlers'
import { practiceOfPatient } from './patients'
import { allowAnyMember } from './rights'
import type { World } from './world'

/** "y" or "n" says whether accounts have a section. If the section has options (`…_OP`), this value is in `Afiche`. */
export const sampleHomeConfiguration = () => ({
  // Laboratories. Here, `Afiche` says whether the user's city has a default laboratory, whose catalogue opens first. Without a
  // default laboratory, the app lists all laboratories of the city.
  HOSTLAB_OP: {
    Afiche: 'n',
    BonneCommande: 'y',
    QRboite: 'y',
    FotoProduitinitial: 'y',
    GuideSuivreetapesproduction: 'y',
  },
  // The settings of the store: its offers, product classes and cart, the payment methods, the delivery days, an adviser on
  // WhatsApp, and whether accounts can order at all.
  STORS_OP: {
    Afiche: 'y',
    ListPromotion: 'y',
    ListCategories: 'y',
    Panier: 'y',
    ModePaiement_livrasionCash: 'y',
    ModePaiement_Paypal: 'y',
    ModePaiement_Visa: 'y',
    ModePaiement_Dette: 'y',
    DateLivraison_memejour: 'n',
    DateLivraison_memejourPrix: '0',
    DateLivraison_jour1: 'y',
    DateLivraison_jour2: 'y',
    DateLivraison_jour3: 'y',
    whatsapp_Afiche: 'y',
    whatsapp_Tele: '+212661000010',
    whatsapp_TextWelcome: 'Bonjour,',
    whatsapp_TextUrl: 'Réf. ',
    COMPTEGENERALMODPAIEMENTSTORS_active: 'y',
    COMPTEGENERALMODPAIEMENTSTORS_type: 'vide',
  },
  // The start screen, with a tile for each section.
  PLUS: 'y',
  // Tradespeople, such as plumbers.
  BRICOLAGE: 'y',
  // Ads for second-hand goods. They expire after 30 days, and their authors can renew them.
  DERIRIRIVERIV_OP: { Afiche: 'y', AutoDell: 'y', AutoTimeDell: '30', AficheRenouvelableDell: 'y' },
  // Appointments.
  RENDEZVOUS: 'y',
  // Unions.
  FORUM: 'y',
  // Job ads, with the same options as the ads for second-hand goods.
  JOBESTAGE_OP: { Afiche: 'y', AutoDell: 'y', AutoTimeDell: '30', AficheRenouvelableDell: 'y' },
  // Suppliers' shops.
  VENDEUR: 'y',
  // Loyalty points, in the store and with laboratories.
  POINTSFIDELIO_OP: { Afiche: 'y', STORS: 'y', HOSTLAB: 'y' },
  // The patients of a practice.
  PATIENT: 'y',
})

const practiceContact = (world: World, practice: NonNullable<ReturnType<typeof practiceOfPatient>>) => {
  const { dentist, phones, city, district, site } = practice
  const [phone1 = '', phone2 = ''] = phones
  const address = `${cityName(world, city)} - ${district}`
  return practiceCard.write({ name: dentist, phone1, phone2, address, site: site || 'vide' })
}

// Only patients get the fields about their practice (`…Patientdentiste`).
registerHandler(fetchHomeConfigurationRequest, allowAnyMember, (_, { world, requester: { account, link } }) => {
  const { home } = world
  const practice = account.kind === 'patientdentiste' ? practiceOfPatient(world, account.id) : undefined
  return {
    home: {
      ...home,
      HOSTLAB_OP: laboratoryConfigCodec.write(home.HOSTLAB_OP),
      STORS_OP: storeConfigCodec.write(home.STORS_OP),
      DERIRIRIVERIV_OP: adsConfigCodec.write(home.DERIRIRIVERIV_OP),
      JOBESTAGE_OP: adsConfigCodec.write(home.JOBESTAGE_OP),
      POINTSFIDELIO_OP: loyaltyConfigCodec.write(home.POINTSFIDELIO_OP),
      // The platform has no API key for a map service.
      GOOGLEAPISMAPS: 'vide',
      // The profile fields that users have to fill in.
      CompteUserinfoprincipe: profileRequirements.write(world.deviceUsers.asked),
      SupervisorsPermissions: link.permissions || 'vide',
    },
    ajaxbgPatientdentiste: 'vide',
    ajaxlogoPatientdentiste: practice?.logo || 'vide',
    ajaxinfoPatientdentiste: practice ? practiceContact(world, practice) : 'vide',
  }
})
