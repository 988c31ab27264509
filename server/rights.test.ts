// Who may do what to what, in the whole platform.
import { readFileSync } from 'node:fs'
import { afterEach, expect, test, vi } from 'vitest'
import {
  CompteUser_Login,
  CompteUser_NewCOPMTEGENERAL,
  CompteUser_SelectCOPMTEGENERAL,
  Gistion_CompteGeneral_VirificationQR,
} from '../src/core/wire/accounts'
import { LIST_appointmentswaiting_active } from '../src/core/wire/appointments'
import type { Fields, ValuesOf } from '../src/core/wire/codec'
import { encodeHeldRights, parentOf } from '../src/core/wire/heldRights'
import { allLaboratoriesId, IDLABO_list_ClassProduits } from '../src/core/wire/laboratories'
import { lab_list_ClassProduits_aficheproduits_edit } from '../src/core/wire/laboratoryMenus'
import { DENTISTEPATIENT_dell } from '../src/core/wire/patients'
import { rightsLayoutOf } from '../src/core/wire/rights'
import {
  Gistion_G1_AccountProtection_edit,
  Gistion_G2_Relocate_edit,
  Gistion_Supervisors_AddUserbyQR,
  Gistion_Supervisors_DellUser,
} from '../src/core/wire/settings'
import { Mirvale_list_Stors_Produit_ListcommandProduitQR } from '../src/core/wire/store'
import { productVerbs } from '../src/core/wire/suppliers'
import {
  joinableUnionKind,
  SYNDICATS_actualiteslist,
  SYNDICATS_SyndicatsDL_List,
  SYNDICATS_SyndicatsDL_ListWaiting_ACTIVE,
} from '../src/core/wire/unions'
import type { Verb } from '../src/core/wire/verb'
import { request } from '../tests/request'
import { terminalCommands } from './commands'
import { newUser } from './people'
import { createPlatform, type Member, mayAsk, type Platform, publicAccess, type Route, routes } from './platform'
import { sampleWorld } from './world'

const world = sampleWorld()

/** Somebody in an account of a kind: its administrator, or a colleague with these rights alone. */
const member = (kind: string, ...rights: string[] | ['admin']): Member => {
  const account = world.accounts.find(account => account.kind === kind)!
  const link = world.links.find(link => link.account === account.id)!
  const user = world.users.find(user => user.id === link.user)!
  const phone = { token: '', device: '', link: link.id, heard: 0 }
  const layout = rightsLayoutOf(kind)
  const held = new Set(rights)
  for (const right of held) held.add(parentOf(layout, right) ?? right)
  const isAdmin = rights[0] === 'admin'
  const permissions = isAdmin ? 'admin' : encodeHeldRights(layout, held)
  return { user, phone, account, link: { ...link, role: isAdmin ? 'admin' : 'user', permissions }, guest: false }
}

const kinds = {
  practice: 'chirurgien_dentiste',
  laboratory: 'laboratoire_dentaire',
  supplier: 'fournisseur',
  advertiser: 'bonne_occasion',
  union: 'syndicatsD',
  director: 'directeur_general',
  patient: 'patientdentiste',
}

const may = (answer: Route, asker: Member) =>
  mayAsk(answer, asker, { kind: joinableUnionKind(asker.account.kind), id: '' }, world)

const people = Object.entries(kinds).map(([name, kind]) => {
  const layout = rightsLayoutOf(kind)
  const rights = layout.flat(2).map(right => {
    const parent = parentOf(layout, right)
    return { right, holder: member(kind, right), without: member(kind, ...(parent ? [parent] : [])) }
  })
  return { name, administrator: member(kind, 'admin'), anyColleague: member(kind), rights }
})

/** The kinds of account that may ask, with what a colleague of the administrator needs for it. */
const audience = (answer: Route) => {
  if (answer.who === publicAccess) return 'anybody'
  const needs: Record<string, string[]> = {}
  for (const { name, administrator, anyColleague, rights } of people) {
    if (!may(answer, administrator)) continue
    const needed = rights.filter(({ holder, without }) => may(answer, holder) && !may(answer, without))
    const need = may(answer, anyColleague) ? 'staff' : needed.map(({ right }) => right).join(' or ') || 'administrator'
    needs[need] = [...(needs[need] ?? []), name]
  }
  return Object.entries(needs)
    .map(([need, names]) => `${names.join(' ')}: ${need}`)
    .join(', ')
}

/** A verb that is new here fails the test until somebody has thought about who may ask it. */
const audiences: Record<string, string> = {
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

test('every verb is answered to those whom it is meant for, and to nobody else', () => {
  const meant = Object.entries(audiences).flatMap(([who, verbs]) =>
    verbs
      .trim()
      .split(/\s+/)
      .map(verb => [verb, who]),
  )
  const found = [...routes.values()].map(answer => [shortName(answer), audience(answer)])
  expect(Object.fromEntries(found)).toEqual(Object.fromEntries(meant))
})

test('guests write nothing but what they are offered', () => {
  const guest = { ...member(kinds.practice, 'admin'), guest: true }
  const written = [...routes.values()].filter(
    answer => answer.verb.writes && answer.who !== publicAccess && may(answer, guest),
  )
  expect(written.map(shortName)).toEqual(['Mirvale_list_Stors_Article_Favorite'])
})

afterEach(() => vi.useRealTimers())

const start = () => {
  // People are seen whenever they ask something.
  vi.useFakeTimers({ toFake: ['Date'] })
  const platform = createPlatform(sampleWorld(), JSON.parse(readFileSync('release.json', 'utf8')))
  const { world } = platform
  /** Lets somebody enter an account, as a colleague with these rights unless they run it. */
  const enter = (user: string, account: string, permissions?: string) => {
    let link = world.links.find(link => link.user === user && link.account === account)
    if (!link) {
      link = { ...world.links[0]!, id: `${user}-${account}`, user, account, role: 'user' }
      world.links.push(link)
    }
    if (permissions) Object.assign(link, { permissions })
    const person = world.users.find(({ id }) => id === user)!
    person.seen = Date.now()
    const token = `${user} ${account}`
    person.sessions.push({ token, device: 'd', link: link.id, heard: 0 })
    return token
  }
  return { platform, enter }
}

const ask =
  <V extends Fields, R extends Fields, P extends Fields>(verb: Verb<V, R, P>, values: ValuesOf<V>) =>
  (platform: Platform, token: string) =>
    request(platform, verb, values, token) as object

const notAllowed = { code: '1002' }
const salma = '1'
const colleague = '204'

/** Who tries it: a person, the account, and the rights of a colleague. Then what they try, and what comes of it. */
const attempts: Record<string, [who: [string, string, string?], ReturnType<typeof ask>, refusal: object]> = {
  'a union accepts another union’s applicant': [
    [salma, '8'],
    ask(SYNDICATS_SyndicatsDL_ListWaiting_ACTIVE, { id: '815' }),
    { code: '1164' },
  ],
  'a colleague without the right changes a laboratory’s price': [
    [colleague, '4', 'y,y-0-0'],
    ask(lab_list_ClassProduits_aficheproduits_edit, {
      product: { id: '11', price: '1', discount: '0', description: '' },
    }),
    notAllowed,
  ],
  'a laboratory changes another one’s price': [
    ['201', '201'],
    ask(lab_list_ClassProduits_aficheproduits_edit, {
      product: { id: '11', price: '1', discount: '0', description: '' },
    }),
    { outcome: 'vide' },
  ],
  'the invitation of a patient who has joined is deleted': [
    [salma, '1'],
    ask(DENTISTEPATIENT_dell, { id: '810' }),
    { code: '1164' },
  ],
  'an order in preparation is confirmed as delivered': [
    [salma, '1'],
    ask(Mirvale_list_Stors_Produit_ListcommandProduitQR, { id: '809' }),
    { outcome: 'OFF' },
  ],
  'another practice confirms an appointment': [
    [salma, '2'],
    ask(LIST_appointmentswaiting_active, { id: '4', user: salma }),
    { code: '1132' },
  ],
  'a colleague deletes a product that somebody else wrote': [
    [colleague, '5', 'vide'],
    ask(productVerbs.myarticle_Dell, { id: '2000' }),
    notAllowed,
  ],
  'a guest sets a PIN for all guests': [
    ['100', '100'],
    ask(Gistion_G1_AccountProtection_edit, { pins: { current: '', next: '123456' } }),
    notAllowed,
  ],
  'a guest invites a colleague': [
    ['100', '100'],
    ask(Gistion_Supervisors_AddUserbyQR, { invitation: 'new' }),
    notAllowed,
  ],
}

test.each(Object.entries(attempts))('%s: refused', (_, [[user, account, permissions], attempt, refusal]) => {
  const { platform, enter } = start()
  const { world } = platform
  const token = enter(user, account, permissions)
  const before = structuredClone(world)
  expect(attempt(platform, token)).toMatchObject(refusal)
  expect(world).toEqual(before)
})

test('somebody who was closed opens no account, joins none and enters none, and is told why', () => {
  const { platform, enter } = start()
  const { world } = platform
  enter('203', '203')
  world.users.find(({ id }) => id === '203')!.state = '2'
  const before = structuredClone(world)
  const person = { device: 'd', user: '203', language: 'fr' }
  const description = CompteUser_NewCOPMTEGENERAL.requestFields.description.read('Cabinet Tazi<@@>dentiste')
  const { id: link } = world.links.find(({ user }) => user === '203')!
  const codes = [
    request(platform, CompteUser_NewCOPMTEGENERAL, { ...person, description, patient: '' }),
    request(platform, Gistion_CompteGeneral_VirificationQR, { ...person, invitation: 'atlas-4471' }),
    request(platform, CompteUser_SelectCOPMTEGENERAL, { ...person, account: '203', role: 'admin', link }),
    request(platform, CompteUser_Login, { ...person, loggedOut: 'OFF', guestMode: '1' }),
  ].map(({ code }) => code)
  expect(codes).toEqual(['1132', '1148', '1148', '1151'])
  expect(world).toEqual(before)
})

test('a practice’s staff learns of laboratories what it has the rights for', () => {
  const { platform, enter } = start()
  const learns = (rights: string, laboratory = '201') => {
    const token = enter(colleague, '1', rights)
    return request(platform, IDLABO_list_ClassProduits, { laboratory, city: '2' }, token)
  }
  const cities = ({ laboratories }: ReturnType<typeof learns>) => [...new Set(laboratories.map(({ city }) => city))]
  const prices = ({ products }: ReturnType<typeof learns>) => products.filter(({ price }) => price).length

  expect(learns('y,n-0-0-0', allLaboratoriesId)).toMatchObject({ laboratories: [], products: [] })
  const catalogue = learns('y,y-0-0-0')
  expect([cities(catalogue), prices(catalogue), catalogue.laboratories[0]]).toEqual([
    ['Casablanca'],
    0,
    expect.objectContaining({ phone: '', whatsapp: '', position: '' }),
  ])
  expect(catalogue.products.length).toBeGreaterThan(0)
  expect(learns('y,y-0-0-0', '206').products).toEqual([])
  const all = learns('y,y-1-1-1')
  expect([cities(all), prices(all) > 0, all.laboratories[0]?.phone]).toEqual([['Rabat'], true, '0661200206'])
})

test('members read the news that their unions have published, and no other', () => {
  const { platform, enter } = start()
  const values = { kind: 'syndicatsD', offset: 'n', anchor: '0' }
  const { rows } = request(platform, SYNDICATS_actualiteslist, values, enter(salma, '2'))
  const { news } = platform.world.unions
  expect(rows.map(({ id }) => news.find(item => item.id === id)?.state)).toEqual(rows.map(() => 'y'))
  expect(rows.length).toBeGreaterThan(0)
})

test('what belongs to an account stays with those who are still in it', () => {
  const { platform, enter } = start()
  const { world } = platform
  const isTold = () => world.shell.notifications.at(-1)?.user
  const order = Object.assign(world.store.orders.find(({ account }) => account === '1')!, {
    user: colleague,
    state: '0',
  })
  const moveOn = () => terminalCommands.run(platform, 'order', [order.id])
  moveOn()
  expect(isTold()).toBe(colleague)
  const { id: link } = world.links.find(({ user, account }) => user === colleague && account === '1')!
  request(platform, Gistion_Supervisors_DellUser, { member: { link, user: colleague } }, enter(salma, '1'))
  moveOn()
  expect(isTold()).toBe(salma)

  // Salma hands her clinic over to Nadia.
  const clinic = enter(salma, '2')
  const { invitation } = request(platform, Gistion_Supervisors_AddUserbyQR, { invitation: 'new' }, clinic)
  const ad = Object.assign(world.ads.all.find(({ account }) => account === '2')!, { state: 'n' })
  const phone = '0661200202'
  // Somebody had her number before, and somebody who was closed after her.
  world.users.unshift(newUser({ id: 'before', phone }))
  world.users.push(newUser({ id: 'closed', phone, state: '2' }))
  expect(request(platform, Gistion_G2_Relocate_edit, { phone }, clinic).code).toBe('1175')
  terminalCommands.run(platform, 'publish', [ad.id])
  expect(isTold()).toBe('202')
  expect(
    request(platform, Gistion_CompteGeneral_VirificationQR, { user: '203', language: 'fr', invitation }).code,
  ).toBe('1168')
  const firstPage = { offset: 'n', anchor: '0' }
  const { rows } = request(platform, SYNDICATS_SyndicatsDL_List, firstPage, enter('234', '234'))
  expect(rows.find(({ account }) => account === '2')?.name).toBe('Nadia Berrada')
})
