// Tests who may send which request, and what each request may change.
import { afterEach, expect, test, vi } from 'vitest'
import { createAccountRequest, enterAccountRequest, joinAccountRequest, signInRequest } from '../src/core/wire/accounts'
import { acceptWaitingAppointmentRequest } from '../src/core/wire/appointments'
import { changeCatalogueProductRequest } from '../src/core/wire/catalogues'
import type { Fields, ValuesOf } from '../src/core/wire/codec'
import { encodeHeldRights, parentAccessRight } from '../src/core/wire/heldRights'
import { allLaboratoriesId, fetchCatalogueOrLaboratoriesRequest } from '../src/core/wire/laboratories'
import { deletePatientInvitationRequest } from '../src/core/wire/patients'
import { rightsLayoutFor } from '../src/core/wire/rightsLayouts'
import {
  changePinRequest,
  createOrCheckInvitationRequest,
  removeStaffMemberRequest,
  transferAccountRequest,
} from '../src/core/wire/settings'
import { confirmDeliveryRequest } from '../src/core/wire/store'
import { supplierProductRequests } from '../src/core/wire/suppliers'
import {
  acceptUnionApplicantRequest,
  listUnionMembersRequest,
  listUnionNewsRequest,
  tradeUnionKindForAccount,
} from '../src/core/wire/unions'
import type { Verb } from '../src/core/wire/verb'
import { openSession, request, startPlatform } from '../tests/request'
import { publicAccess, type Route, routes } from './handlers'
import { createUser } from './people'
import { isRequestAllowed, type Platform } from './platform'
import type { Member } from './requesters'
import { terminalCommands } from './terminal'
import { sampleWorld } from './world'

const world = sampleWorld()

/** Creates an administrator of the first account of this kind. */
const createAdministrator = (kind: string): Member => {
  const account = world.accounts.find(account => account.kind === kind)!
  const link = world.links.find(link => link.account === account.id)!
  const user = world.users.find(user => user.id === link.user)!
  const session = { token: '', device: '', link: link.id, notifiedUpTo: 0 }
  return { user, session, account, link: { ...link, role: 'admin', permissions: 'admin' }, isGuest: false }
}

/** The staff member has only these rights. */
const createStaffMember = (kind: string, ...rights: string[]): Member => {
  // A right only counts together with the one that it depends on.
  const layout = rightsLayoutFor(kind)
  const heldRights = new Set(rights)
  for (const right of heldRights) heldRights.add(parentAccessRight(layout, right) ?? right)
  const administrator = createAdministrator(kind)
  const permissions = encodeHeldRights(layout, heldRights)
  return { ...administrator, link: { ...administrator.link, role: 'user', permissions } }
}

const accountKinds = {
  practice: 'chirurgien_dentiste',
  laboratory: 'laboratoire_dentaire',
  supplier: 'fournisseur',
  advertiser: 'bonne_occasion',
  union: 'syndicatsD',
  director: 'directeur_general',
  patient: 'patientdentiste',
}

const isAllowed = (route: Route, member: Member) =>
  isRequestAllowed(route, member, { kind: tradeUnionKindForAccount(member.account.kind), id: '' }, world)

const membersByKind = Object.entries(accountKinds).map(([name, kind]) => {
  const layout = rightsLayoutFor(kind)
  const rights = layout.flat(2).map(right => {
    const parent = parentAccessRight(layout, right)
    return {
      right,
      withRight: createStaffMember(kind, right),
      withoutRight: createStaffMember(kind, ...(parent ? [parent] : [])),
    }
  })
  return { name, administrator: createAdministrator(kind), staffWithoutRights: createStaffMember(kind), rights }
})

/**
 * Returns what staff need for a request: "staff" if they need no right, the rights of which they need one, or "administrator"
 * if no right is enough.
 */
const requirementOf = (route: Route, { staffWithoutRights, rights }: (typeof membersByKind)[number]) => {
  if (isAllowed(route, staffWithoutRights)) return 'staff'
  const sufficientRights = rights.filter(
    ({ withRight, withoutRight }) => isAllowed(route, withRight) && !isAllowed(route, withoutRight),
  )
  return sufficientRights.map(({ right }) => right).join(' or ') || 'administrator'
}

/** Describes who may send a verb in the words of `expectedAudiences`. */
const audienceOf = (route: Route) => {
  if (route.accessRule === publicAccess) return 'anybody'
  const kindsByRequirement: Record<string, string[]> = {}
  for (const members of membersByKind) {
    if (!isAllowed(route, members.administrator)) continue
    const requirement = requirementOf(route, members)
    kindsByRequirement[requirement] = [...(kindsByRequirement[requirement] ?? []), members.name]
  }
  return Object.entries(kindsByRequirement)
    .map(([requirement, kinds]) => `${kinds.join(' ')}: ${requirement}`)
    .join(', ')
}

/**
 * Who may send each verb. "administrator" means administrators only, and "staff" all staff as well. Where rights are listed,
 * staff need one of them. A new verb fails the test until it's added here, so that somebody decides who may send it.
 */
const expectedAudiences: Record<string, string> = {
  anybody: `
    InstallDivor_list InstallDivor_Reglement_Serverpays InstallDivor_CodActivationCompte_telephonne
    InstallDivor_CodActivationCompte_mail InstallDivor_CodActivationCompte_telephonne_RenvoyerSMS
    InstallDivor_CodActivationCompte_mail_RenvoyerEmail InstallDivor_CodActivationCompte_QR MiseAjour
    CompteUser_Login CompteUser_SelectCOPMTEGENERAL CompteUser_NewCOPMTEGENERAL Patientdentiste_VerificationCOD
    Gistion_CompteGeneral_VirificationQR CompteUser_list CompteUser_VerificationPIN CompteUser_NewInscription Guide
    follow privacy`,
  'practice laboratory supplier advertiser union director patient: staff': `
    CompteUser_sendAUTOLOGINGPRS Gistion_Config_home NOTIFICATION ADS ADSCountClick GOPAGEPUB
    Gistion_G1_PersonalInfo_AutoLoding Gistion_G1_PersonalInfo_edit Gistion_G1_PersonalInfoavatar_edit
    Gistion_G1_AccountProtection_edit Gistion_HideAccount_AutoLoding Gistion_HideAccount_yn
    Gistion_G1_ContactInfo_AutoLoding`,
  'practice: spoppatient_ny': `
    DENTISTEPATIENT_listPatient DENTISTEPATIENT_listNotinstalle DENTISTEPATIENT_addnew DENTISTEPATIENT_dell
    DENTISTEPATIENT_listRecherche`,
  'practice laboratory: spopvazuzozoduv_ny': `
    POINTSFIDELIO Mirvale_list_Stors Mirvale_list_Stors_listProduits Mirvale_list_Stors_listProduitsFavorite
    Mirvale_list_Stors_listProduitsFavoriteDell`,
  'practice laboratory: spopoffersoccasions_ny, advertiser: staff': `
    DERIRIRIVERIV_Article_addFoto_afiche DERIRIRIVERIV_Article_addFoto_up DERIRIRIVERIV_Article_addFin
    DERIRIRIVERIV_myarticle_Modifier DERIRIRIVERIV_myarticle_Dell DERIRIRIVERIV_list DERIRIRIVERIV_Article_afiche
    DERIRIRIVERIV_Article_Warning DERIRIRIVERIV_Article_add DERIRIRIVERIV_list_myarticle
    DERIRIRIVERIV_myarticle_afiche DERIRIRIVERIV_myarticle_EditTxt DERIRIRIVERIV_myarticle_ADDTIME`,
  'practice laboratory: spopannoncesemploi_ny, advertiser: staff': `
    JOBESTAGE_Article_addFoto_afiche JOBESTAGE_Article_addFoto_up JOBESTAGE_Article_addFin
    JOBESTAGE_myarticle_Modifier JOBESTAGE_myarticle_Dell JOBESTAGE_list JOBESTAGE_Article_afiche
    JOBESTAGE_Article_Warning JOBESTAGE_Article_add JOBESTAGE_list_myarticle JOBESTAGE_myarticle_afiche
    JOBESTAGE_myarticle_EditTxt JOBESTAGE_myarticle_ADDTIME`,
  'practice: spoprendezvous_ny': `
    RENDEZVOUS LIST_appointmentlist LIST_appointmentswaiting LIST_appointmentswaiting_active
    LIST_appointmentswaiting_dell login_QR LIST_connecteddevices`,
  'practice: administrator': `
    RENDEZVOUS_selectcompte LIST_comments LIST_comments_active LIST_comments_dell LIST_settings LIST_settings_Edite
    LIST_settings_Edite2 LIST_information LIST_information_Presentation_Edite
    LIST_information_Contactinformation_Edite LIST_information_Spokenlanguages_Edite LIST_information_Follow_Edite
    LIST_information_Soinsactions_Edite LIST_information_Diplomeformation_Edite
    LIST_information_Heuresouverture_Edite LIST_websitelink`,
  'laboratory: spoplabo_ny': 'lab_list_ClassProduits',
  'laboratory: spoplaboMenuproduits_disableaddproclas': `
    lab_list_ClassProduits_aficheclass_yn lab_list_ClassProduits_aficheclass_add
    lab_list_ClassProduits_optionmenu_edit lab_list_ClassProduits_aficheproduits_add
    lab_list_ClassProduits_aficheproduits_addOK lab_list_ClassProduits_optionmenu_Privileges_add
    lab_list_ClassProduits_optionmenu_Privileges_edit lab_list_ClassProduits_optionmenu_Privileges_dell
    lab_list_ClassProduits_optionmenu_SpecialOffers_add lab_list_ClassProduits_optionmenu_SpecialOffers_edit
    lab_list_ClassProduits_optionmenu_SpecialOffers_dell`,
  'laboratory: spoplaboMenuproduits_editinfo or spoplaboMenuproduits_disableaddproclas': `
    lab_list_ClassProduits_aficheproduits_yn lab_list_ClassProduits_aficheproduits_edit`,
  'laboratory: spoplaboMenuproduits_ny': `
    lab_list_ClassProduits_optionmenu_Privileges_List lab_list_ClassProduits_optionmenu_Privileges_ListAdd
    lab_list_ClassProduits_optionmenu_SpecialOffers_List lab_list_ClassProduits_optionmenu_SpecialOffers_ListAdd`,
  'practice: spoplabo_ny': 'IDLABO_list_ClassProduits',
  'practice: spoplaboMenuproduits_afichinfo': 'IDLABO_list_gallery IDLABO_list_worktime',
  'laboratory: spoplaboGalerie_ny': `
    IDLABO_list_LABO_gallery_list IDLABO_list_LABO_gallery_dell IDLABO_list_LABO_gallery_add`,
  'laboratory: spoplaboHoraire_ny': 'IDLABO_list_LABO_worktime_list IDLABO_list_LABO_worktime_edit',
  'practice laboratory: spopmetiers_ny': 'BRICOLAGE_list BRICOLAGE_list_listPersons',
  'practice laboratory: staff': 'Mirvale_list_Stors_Produit Mirvale_list_Stors_Article_Favorite',
  'practice laboratory: spopvazuzozoduv_panier': `
    Mirvale_list_Stors_listProduitsPanier Mirvale_list_Stors_InfoListModPayementCompteGeneral
    Mirvale_list_Stors_Produit_commandProduit`,
  'practice laboratory: spopvazuzozoduv_panier or spopvazuzozoduv_history_commandEncour or spopvazuzozoduv_history_commandLast': `
    Mirvale_list_Stors_Produit_ListcommandProduit Mirvale_list_Stors_Produit_ListcommandProduitDELL
    Mirvale_list_Stors_Produit_ListcommandProduitQR`,
  'supplier: staff': `
    VENDEUR_Article_addFoto_afiche VENDEUR_Article_addFoto_up VENDEUR_Article_addFin VENDEUR_myarticle_Modifier
    VENDEUR_myarticle_Dell VENDEUR_infoBoutique VENDEUR_infoBoutiqueAdd VENDEUR_Article_add VENDEUR_myarticle_afiche
    VENDEUR_myarticle_EditTxt VENDEUR_list_myarticle VENDEUR_list_myarticleoffre VENDEUR_Article_addClassProduits`,
  'practice laboratory: spopboutiquefournisour_ny': `
    VENDEUR_list_boutique VENDEUR_boutique_listarticle VENDEUR_boutique_Getarticle`,
  'union: staff': `
    SYNDICATS_Anonncelist SYNDICATS_Anonncelist_myarticle_afiche SYNDICATS_Anonncelist_myarticle_addFotoup
    SYNDICATS_Anonncelist_myarticle_addFin SYNDICATS_Anonncelist_myarticle_Modifier
    SYNDICATS_Anonncelist_myarticle_Dell SYNDICATS_SyndicatsDL_List SYNDICATS_SyndicatsDL_Recherche
    SYNDICATS_SyndicatsDL_ListWaiting SYNDICATS_SyndicatsDL_ListWaiting_ACTIVE`,
  'practice laboratory: spopforum_ny': `
    SYNDICATS_actualiteslist SYNDICATS_syndicatslist SYNDICATS_syndicatslist_addAbonne`,
  'director: staff': `
    Administration_p1_AutoLoding Administration_p2_user Administration_p2_compte Administration_p3_Advertisinguser
    Administration_p4_Online Administration_p4_Online24h`,
  'practice laboratory supplier advertiser union director: administrator': `
    Gistion_G2_Info_AutoLoding Gistion_G2_Info_edit Gistion_G2_Info_editGPRS Gistion_G2_LogoAvatar_AutoLoding
    Gistion_G2_LogoAvatar_iconavatar_edit Gistion_G2_LogoAvatar_logoheder_edit Gistion_G2_Relocate_edit
    Gistion_Supervisors_AutoLoding Gistion_Supervisors_AddUserbyQR Gistion_Supervisors_onoffUser
    Gistion_Supervisors_DellUser supervisorspermissions_Aficheinfo supervisorspermissions_Saveinfo`,
}

const shortName = ({ verb }: Route) => verb.name.replace(/^.*=/, '')

test('accepts each kind of request only from accounts and staff with the required access rights', () => {
  const expected = Object.entries(expectedAudiences).flatMap(([audience, verbs]) =>
    verbs
      .trim()
      .split(/\s+/)
      .map(verb => [verb, audience]),
  )
  const actual = [...routes.values()].map(route => [shortName(route), audienceOf(route)])
  expect(Object.fromEntries(actual)).toEqual(Object.fromEntries(expected))
})

test('lets guests change nothing except their favourites', () => {
  const guest = { ...createAdministrator(accountKinds.practice), isGuest: true }
  const allowedWrites = [...routes.values()].filter(
    route => route.verb.writes && route.accessRule !== publicAccess && isAllowed(route, guest),
  )
  expect(allowedWrites.map(shortName)).toEqual(['Mirvale_list_Stors_Article_Favorite'])
})

afterEach(() => vi.useRealTimers())

const start = () => {
  // Each request stores its time, so a running clock would change the world.
  vi.useFakeTimers({ toFake: ['Date'] })
  const platform = startPlatform()
  const { world } = platform

  /**
   * Signs a user in to an account, and returns the session token. Users who can't open the account yet join its staff first.
   * `permissions` replaces the user's rights.
   */
  const signIn = (userId: string, accountId: string, permissions?: string) => {
    let link = world.links.find(link => link.user === userId && link.account === accountId)
    if (!link) {
      link = { ...world.links[0]!, id: `${userId}-${accountId}`, user: userId, account: accountId, role: 'user' }
      world.links.push(link)
    }
    if (permissions) Object.assign(link, { permissions })
    world.users.find(({ id }) => id === userId)!.seen = Date.now()
    return openSession(platform, userId, accountId)
  }
  return { platform, signIn }
}

const sendRequest =
  <V extends Fields, R extends Fields, P extends Fields>(verb: Verb<V, R, P>, values: ValuesOf<V>) =>
  (platform: Platform, token: string) =>
    request(platform, verb, values, token) as object

const notAllowed = { code: '1002' }
const salma = '1'
const staffMember = '204'

interface ForbiddenRequest {
  user: string
  account: string
  /** The rights of a staff member. */
  permissions?: string
  send: ReturnType<typeof sendRequest>
  response: object
}

const forbiddenRequests: Record<string, ForbiddenRequest> = {
  'a union accept another union’s applicant': {
    user: salma,
    account: '8',
    send: sendRequest(acceptUnionApplicantRequest, { id: '815' }),
    response: { code: '1164' },
  },
  'staff without the access right change a laboratory’s price': {
    user: staffMember,
    account: '4',
    permissions: 'y,y-0-0',
    send: sendRequest(changeCatalogueProductRequest, {
      product: { id: '1-1', price: '1', discount: '0', description: '' },
    }),
    response: notAllowed,
  },
  'a laboratory change another laboratory’s price': {
    user: '201',
    account: '201',
    send: sendRequest(changeCatalogueProductRequest, {
      product: { id: '1-1', price: '1', discount: '0', description: '' },
    }),
    response: { outcome: 'vide' },
  },
  'a practice delete the invitation of a patient who has joined': {
    user: salma,
    account: '1',
    send: sendRequest(deletePatientInvitationRequest, { id: '810' }),
    response: { code: '1164' },
  },
  'a practice confirm the delivery of an order that is still in preparation': {
    user: salma,
    account: '1',
    send: sendRequest(confirmDeliveryRequest, { id: '809' }),
    response: { outcome: 'off' },
  },
  'a practice confirm another practice’s appointment': {
    user: salma,
    account: '2',
    send: sendRequest(acceptWaitingAppointmentRequest, { id: '4', user: salma }),
    response: { code: '1132' },
  },
  'staff delete a product that a colleague has added': {
    user: staffMember,
    account: '5',
    permissions: 'vide',
    send: sendRequest(supplierProductRequests.delete, { id: '2000' }),
    response: notAllowed,
  },
  'a guest set a PIN for all guests': {
    user: '100',
    account: '100',
    send: sendRequest(changePinRequest, { pins: { current: '', next: '123456' } }),
    response: notAllowed,
  },
  'a guest invite staff': {
    user: '100',
    account: '100',
    send: sendRequest(createOrCheckInvitationRequest, { invitation: 'new' }),
    response: notAllowed,
  },
}

test.each(Object.entries(forbiddenRequests))('doesn’t let %s', (_, { user, account, permissions, send, response }) => {
  const { platform, signIn } = start()
  const token = signIn(user, account, permissions)
  const worldBefore = structuredClone(platform.world)
  expect(send(platform, token)).toMatchObject(response)
  expect(platform.world).toEqual(worldBefore)
})

test('doesn’t let suspended users sign in, or create, join or open an account', () => {
  const { platform, signIn } = start()
  const { world } = platform
  signIn('203', '203')
  world.users.find(({ id }) => id === '203')!.state = '2'
  const worldBefore = structuredClone(world)
  const values = { device: 'd', user: '203', language: 'fr' }
  const description = createAccountRequest.requestFields.description.read('Cabinet Tazi<@@>dentiste')
  const { id: link } = world.links.find(({ user }) => user === '203')!
  const responses = [
    request(platform, createAccountRequest, { ...values, description, patient: '' }),
    request(platform, joinAccountRequest, { ...values, invitation: 'atlas-4471' }),
    request(platform, enterAccountRequest, { ...values, account: '203', role: 'admin', link }),
    request(platform, signInRequest, { ...values, hasLeftAccount: false, guestMode: '1' }),
  ]
  expect(responses.map(({ code }) => code)).toEqual(['1132', '1148', '1148', '1151'])
  expect(world).toEqual(worldBefore)
})

test('shows a practice’s staff only the laboratory data that their access rights include', () => {
  const { platform, signIn } = start()
  const loadCatalogue = (rights: string, laboratory = '201') => {
    const token = signIn(staffMember, '1', rights)
    return request(platform, fetchCatalogueOrLaboratoriesRequest, { laboratory, city: '2' }, token)
  }
  type Catalogue = ReturnType<typeof loadCatalogue>
  const citiesIn = ({ laboratories }: Catalogue) => [...new Set(laboratories.map(({ city }) => city))]
  const pricesIn = ({ products }: Catalogue) => products.filter(({ price }) => price)

  const withoutCatalogue = loadCatalogue('y,n-0-0-0', allLaboratoriesId)
  expect(withoutCatalogue).toMatchObject({ laboratories: [], products: [] })

  const withoutDetails = loadCatalogue('y,y-0-0-0')
  expect(withoutDetails.products.length).toBeGreaterThan(0)
  expect(pricesIn(withoutDetails)).toEqual([])
  expect(withoutDetails.laboratories[0]).toMatchObject({ phone: '', whatsapp: '', position: '' })
  expect(citiesIn(withoutDetails)).toEqual(['Casablanca'])
  const inOtherCity = loadCatalogue('y,y-0-0-0', '206')
  expect(inOtherCity.products).toEqual([])

  const withAllRights = loadCatalogue('y,y-1-1-1')
  expect(pricesIn(withAllRights).length).toBeGreaterThan(0)
  expect(withAllRights.laboratories[0]?.phone).toBe('0661200206')
  expect(citiesIn(withAllRights)).toEqual(['Rabat'])
})

test('shows only published news to the members of a professional union', () => {
  const { platform, signIn } = start()
  const values = { kind: 'syndicatsD', offset: 'n', anchor: '0' }
  const { rows } = request(platform, listUnionNewsRequest, values, signIn(salma, '2'))
  const { news } = platform.world.unions
  expect(rows.map(({ id }) => news.find(item => item.id === id)?.state)).toEqual(rows.map(() => 'y'))
  expect(rows.length).toBeGreaterThan(0)
})

test('notifies the administrator about an order if the staff member who placed the order has been deleted', () => {
  const { platform, signIn } = start()
  const { world } = platform
  const order = world.store.orders.find(({ account }) => account === '1')!
  Object.assign(order, { user: staffMember, state: '0' })
  const advanceOrder = () => terminalCommands.run(platform, 'order', [order.id])
  const lastNotifiedUser = () => world.notifications.at(-1)?.user

  advanceOrder()
  expect(lastNotifiedUser()).toBe(staffMember)
  const { id: link } = world.links.find(({ user, account }) => user === staffMember && account === '1')!
  request(platform, removeStaffMemberRequest, { member: { link, user: staffMember } }, signIn(salma, '1'))
  advanceOrder()
  expect(lastNotifiedUser()).toBe(salma)
})

test('transfers an account to the newest active user if several users have the given phone number', () => {
  const { platform, signIn } = start()
  const { world } = platform
  const nadia = '202'
  const phone = '0661200202'
  world.users.unshift(createUser({ id: 'earlier', phone }))
  world.users.push(createUser({ id: 'suspended', phone, state: '2' }))
  const ad = Object.assign(world.ads.all.find(({ account }) => account === '2')!, { state: 'n' })
  const token = signIn(salma, '2')
  const { invitation } = request(platform, createOrCheckInvitationRequest, { invitation: 'new' }, token)
  expect(request(platform, transferAccountRequest, { phone }, token).code).toBe('1175')

  // The new administrator is notified about the account's ads, and named in the list of a union's members.
  terminalCommands.run(platform, 'publish', [ad.id])
  expect(world.notifications.at(-1)?.user).toBe(nadia)
  const firstPage = { offset: 'n', anchor: '0' }
  const { rows } = request(platform, listUnionMembersRequest, firstPage, signIn('234', '234'))
  expect(rows.find(({ account }) => account === '2')?.name).toBe('Nadia Berrada')

  // Salma's invitation is no longer valid.
  const values = { user: '203', language: 'fr', invitation }
  expect(request(platform, joinAccountRequest, values).code).toBe('1168')
})
