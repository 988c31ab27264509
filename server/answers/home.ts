// The configuration of the home screen: which sections of the app accounts have, and the options of these sections.
import { adsConfigCodec } from '../../src/core/wire/ads'
import {
  fetchHomeConfigurationRequest,
  laboratoryConfigCodec,
  loyaltyConfigCodec,
  practiceCard,
  profileRequirements,
  storeConfigCodec,
} from '../../src/core/wire/configuration'
import { cityName } from '../countries'
import { registerHandler } from '../handlers'
import { type Account, findAdmin, firstPracticeId, fullName } from '../people'
import { allowAnyMember } from '../requesters'
import type { World } from '../world'

/** The handler below encodes the booleans. Each "y" is sent as it is. */
export const sampleHomeConfiguration = () => ({
  laboratoryConfig: {
    // Whether the user's city has a default laboratory, whose catalogue opens first. Otherwise, the app lists all laboratories.
    hasHostLaboratory: false,
    orderForms: true,
    boxQrCodes: true,
    productPhotos: true,
    productionTracking: true,
  },
  storeConfig: {
    enabled: true,
    showsOffers: true,
    showsClasses: true,
    showsCart: true,
    acceptsCash: true,
    acceptsPaypal: true,
    acceptsVisa: true,
    acceptsCredit: true,
    deliversSameDay: false,
    sameDayPrice: '0',
    deliversAfter1Day: true,
    deliversAfter2Days: true,
    deliversAfter3Days: true,
    whatsappEnabled: true,
    whatsappNumber: '+212661000010',
    whatsappGreeting: 'Bonjour,',
    whatsappReference: 'Réf. ',
    acceptsOrders: true,
    paymentType: '',
  },
  // The start screen, with a tile for each section.
  hasHub: 'y',
  hasTrades: 'y',
  // Ads expire after `lifetime` days, and their authors can renew them.
  secondHandConfig: { enabled: true, autoDelete: 'y', lifetime: '30', renewable: 'y' },
  hasAppointments: 'y',
  hasUnions: 'y',
  jobsConfig: { enabled: true, autoDelete: 'y', lifetime: '30', renewable: 'y' },
  hasSuppliers: 'y',
  loyaltyConfig: { enabled: true, store: true, laboratories: true },
  hasPatients: 'y',
})

const findPracticeOfPatient = ({ patients, accounts }: World, patientAccountId: string) => {
  const invitation = patients.find(({ account }) => account === patientAccountId)
  // Patients without an invitation, such as the first sample user, belong to the first practice.
  const practiceId = invitation?.practice ?? firstPracticeId
  return accounts.find(({ id }) => id === practiceId)
}

const practiceContact = (world: World, { id, name, phones, city, district }: Account) => {
  const dentist = findAdmin(world, id)
  const [phone1 = '', phone2 = ''] = phones
  const address = `${cityName(world, city)} - ${district}`
  const site = world.appointments.accounts.find(({ owner }) => owner === id)?.information.site || 'vide'
  return practiceCard.write({ name: dentist ? fullName(dentist) : name, phone1, phone2, address, site })
}

// Only patients get the fields about their practice.
registerHandler(fetchHomeConfigurationRequest, allowAnyMember, (_, { world, requester: { account, link } }) => {
  const { home } = world
  const practice = account.kind === 'patientdentiste' ? findPracticeOfPatient(world, account.id) : undefined
  return {
    home: {
      ...home,
      laboratoryConfig: laboratoryConfigCodec.write(home.laboratoryConfig),
      storeConfig: storeConfigCodec.write(home.storeConfig),
      secondHandConfig: adsConfigCodec.write(home.secondHandConfig),
      jobsConfig: adsConfigCodec.write(home.jobsConfig),
      loyaltyConfig: loyaltyConfigCodec.write(home.loyaltyConfig),
      // The platform has no API key for a map service.
      mapService: 'vide',
      // The profile fields that users have to fill in.
      profileRequirements: profileRequirements.write(world.deviceUsers.profileRequirements),
      permissions: link.permissions || 'vide',
    },
    practiceBackground: 'vide',
    practiceLogo: practice?.logo || 'vide',
    practiceCard: practice ? practiceContact(world, practice) : 'vide',
  }
})
