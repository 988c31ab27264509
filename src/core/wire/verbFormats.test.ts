// Checks the exact format of each request and response. Otherwise, nobody would notice if the order of fields changed,
// because the app and the local platform share the declarations. The test sends each field's name as its value.
import { expect, test, vi } from 'vitest'
import type { Codec, Fields } from './codec'
import type { Verb } from './verb'
import { encodeRequestValues, encodeResponse, sentNameOf } from './verbEncoding'

vi.mock('./codec', async original => {
  const codecs = await original<Record<'yesNo' | 'yesUnlessNo' | 'onOff', Codec<unknown>>>()
  for (const codec of [codecs.yesNo, codecs.yesUnlessNo, codecs.onOff]) codec.write = String
  return codecs
})

const isVerb = (value: object): value is Verb => 'family' in value && 'requestFields' in value
const findVerbs = (value: unknown): Verb[] => {
  if (typeof value !== 'object' || value === null) return []
  return isVerb(value) ? [value] : Object.values(value).flatMap(findVerbs)
}
const verbs = Object.values(import.meta.glob(['./*.ts', '!./*.test.ts'], { eager: true })).flatMap(findVerbs)

/** A value that any codec can write, as the given name. Its properties and items are written as their names. */
const nameAsValue = (name: string): never =>
  new Proxy(() => true, {
    get: (_, part) => {
      if (part === Symbol.toPrimitive) return () => name
      if (part === 'map') return (write: (item: unknown) => string) => [write(nameAsValue(name))]
      return /^\d+$/.test(String(part)) ? `${name}${String(part)}` : nameAsValue(String(part))
    },
  }) as never
const namesAsValues = (fields: Fields) => Object.fromEntries(Object.keys(fields).map(name => [name, nameAsValue(name)]))

/** Returns the format of the request and the format of the response. */
const formatsOf = (verb: Verb) => {
  const plain = Object.entries(verb.plainFields).map(
    ([name, codec]) => `${sentNameOf(name, codec)}=${codec.write(nameAsValue(name))}`,
  )
  const reply = encodeResponse(verb, 'code', namesAsValues(verb.responseFields))
  return [encodeRequestValues(verb, namesAsValues(verb.requestFields)) || '-', [reply, ...plain].join(' ')]
}

/**
 * Each verb with the formats of its request and its response. "-" means that the request has no values, "~" that
 * another test checks the format.
 */
const expectedFormats = `
RD@CompteUser_Login device<@>user<@>language<@>hasLeftAccount<@>guestMode ~
RD@CompteUser_SelectCOPMTEGENERAL device<@>user<@>account<@>role<@>link<@>language on<@>code
RD@CompteUser_NewCOPMTEGENERAL ~ on<@>code<@>id<_>state<_>token
RD@Patientdentiste_VerificationCOD language<@>device<@>phone<@>user<@>code on<@>code<@>patient
RD@Gistion_CompteGeneral_VirificationQR user<@>language<@>invitation on<@>code
RD1@CompteUser_sendAUTOLOGINGPRS position on<@>code
RD3@Apps_Anonnce__ALL=DERIRIRIVERIV_Article_addFoto_afiche id on<@>code<@>photos0<_>photos1<_>photos2<_>photos3<_>photos4<_>photos5<_>photos6<_>photos7<_>photos8<_>photos9
RD3@Apps_Anonnce__ALL=DERIRIRIVERIV_Article_addFoto_up ~ on<@>code<@>outcome
RD3@Apps_Anonnce__ALL=DERIRIRIVERIV_Article_addFin id on<@>code<@>outcome
RD3@Apps_Anonnce__ALL=DERIRIRIVERIV_myarticle_Modifier id on<@>code<@>outcome
RD3@Apps_Anonnce__ALL=DERIRIRIVERIV_myarticle_Dell id on<@>code<@>outcome
RD3@Apps_Anonnce__ALL=DERIRIRIVERIV_list offset<@>anchor<@>autoDelete ~
RD3@Apps_Anonnce__ALL=DERIRIRIVERIV_Article_afiche id ~
RD3@Apps_Anonnce__ALL=DERIRIRIVERIV_Article_Warning id<@>reason on<@>code<@>outcome
RD3@Apps_Anonnce__ALL=DERIRIRIVERIV_Article_add ~ on<@>code<@>outcome<@>id
RD3@Apps_Anonnce__ALL=DERIRIRIVERIV_list_myarticle state ~
RD3@Apps_Anonnce__ALL=DERIRIRIVERIV_myarticle_afiche id<@>renewable on<@>code<@>id<_>date<_>end<_>account<_>author<_>key@label<_>views<_>phone<_>whatsapp<_>title<_>description<_>figure<_>photo<_>photos0<__>photos1<__>photos2<__>photos3<__>photos4<__>photos5<__>photos6<__>photos7<__>photos8<_>state<_>ownerAccount<_>ownerUser<_>renewable
RD3@Apps_Anonnce__ALL=DERIRIRIVERIV_myarticle_EditTxt id<@>title<_>description<_>phone<_>whatsapp<_>figure<_>city on<@>code<@>outcome
RD3@Apps_Anonnce__ALL=DERIRIRIVERIV_myarticle_ADDTIME id<@>lifetime on<@>code<@>outcome
RD3@Apps_Anonnce__ALL=JOBESTAGE_Article_addFoto_afiche id ~
RD3@Apps_Anonnce__ALL=JOBESTAGE_Article_addFoto_up id<@>name<@>base<@>slot on<@>code<@>outcome
RD3@Apps_Anonnce__ALL=JOBESTAGE_Article_addFin id on<@>code<@>outcome
RD3@Apps_Anonnce__ALL=JOBESTAGE_myarticle_Modifier id on<@>code<@>outcome
RD3@Apps_Anonnce__ALL=JOBESTAGE_myarticle_Dell id on<@>code<@>outcome
RD3@Apps_Anonnce__ALL=JOBESTAGE_list ~ ~
RD3@Apps_Anonnce__ALL=JOBESTAGE_Article_afiche id on<@>code<@>id<_>date<_>end<_>account<_>author<_>city<_>views<_>phone<_>whatsapp<_>title<_>description<_>figure<_>photo<_>photos0<__>photos1<__>photos2<__>photos3<__>photos4<__>photos5<__>photos6<__>photos7<__>photos8
RD3@Apps_Anonnce__ALL=JOBESTAGE_Article_Warning id<@>reason on<@>code<@>outcome
RD3@Apps_Anonnce__ALL=JOBESTAGE_Article_add title<_>description<_>phone<_>whatsapp<_>figure<_>city<@>lifetime on<@>code<@>outcome<@>id
RD3@Apps_Anonnce__ALL=JOBESTAGE_list_myarticle state ~
RD3@Apps_Anonnce__ALL=JOBESTAGE_myarticle_afiche ~ ~
RD3@Apps_Anonnce__ALL=JOBESTAGE_myarticle_EditTxt id<@>title<_>description<_>phone<_>whatsapp<_>figure<_>city on<@>code<@>outcome
RD3@Apps_Anonnce__ALL=JOBESTAGE_myarticle_ADDTIME id<@>lifetime on<@>code<@>outcome
RDcom@RENDEZVOUS practiceId<@>language<@>name on<@>code<@>appointmentlist<_>appointmentswaiting<_>comments<_>connecteddevices<@>account infodata=id<_>name<_>city<_>district
RDcom@RENDEZVOUS_selectcompte ~ on<@>code
RDcom@LIST_appointmentlist account<@>day<@>language ~
RDcom@LIST_appointmentswaiting account<@>language on<@>code infodata=id<_>highlighted<_>confirmable<_>deletable<_>name<_>phone<_>reason<_>day<_>time
RDcom@LIST_appointmentswaiting_active id<@>user on<@>code
RDcom@LIST_appointmentswaiting_dell id on<@>code
RDcom@LIST_comments account<@>language on<@>code infodata=id<_>date<_>approved<_>author<_>words
RDcom@LIST_comments_active id<@>account on<@>code
RDcom@LIST_comments_dell id<@>account on<@>code
RDcom@LIST_settings account<@>language on<@>code infodata=appointments<_>profile<_>comments<_>likes<_>appointmentVisits<_>profileVisits<_>booked<_>minutes
RDcom@LIST_settings_Edite account<@>value<@>feature on<@>code infodata=content
RDcom@LIST_settings_Edite2 account<@>minutes on<@>code
RDcom@LIST_information account<@>language ~
RDcom@LIST_information_Presentation_Edite account<@>year<@>presentation on<@>code
RDcom@LIST_information_Contactinformation_Edite account<@>phone<@>whatsapp<@>site<@>mail<@>address on<@>code
RDcom@LIST_information_Spokenlanguages_Edite account<@>ar,en,fr,sp,amz on<@>code
RDcom@LIST_information_Follow_Edite account<@>twitter<@>facebook<@>instagram<@>indeed on<@>code
RDcom@LIST_information_Soinsactions_Edite ~ on<@>code
RDcom@LIST_information_Diplomeformation_Edite account<@>diplomas on<@>code
RDcom@LIST_information_Heuresouverture_Edite account<@>from-to,from-to on<@>code
RDcom@login_QR user<@>language<@>practiceId<@>account<@>name<@>code on<@>code
RDcom@LIST_connecteddevices account<@>language on<@>code infodata=id<_>date<_>user<_>ip
RDcom@LIST_websitelink account<@>language on<@>code infodata=content
RD@CompteUser_list device<@>contact<@@>isVerified<@>contact<@@>isVerified<@>language on<@>code<@>id<_>created<_>name<_>state<_>pin<_>avatar<_>token<_>hidden<@>id<_>created<_>name<_>state<_>pin<_>avatar<_>token<_>hidden<@>id<_>created<_>name<_>state<_>pin<_>avatar<_>token<_>hidden<@>isPhoneBlocked<@>firstName<_>name<_>birthDate<_>sex
RD@CompteUser_VerificationPIN device<@>contact<@@>isVerified<@>contact<@@>isVerified<@>position<@>language<@>user<@>pin on<@>code<@>wait
RD@CompteUser_NewInscription device<@>contact<@@>isVerified<@>contact<@@>isVerified<@>position<@>language<@>firstName<@>name<@>day<@@>month<@@>year<@>pin<@>platform<@>sex<@>city<@>district on<@>code<@>id<_>state
RD3@Apps_directeur=Administration_p1_AutoLoding - ~
RD3@Apps_directeur=Administration_p2_user - ~
RD3@Apps_directeur=Administration_p2_compte - on<@>code LISTEINFO=id<_>state<_>user<_>created<_>userName<_>name<_>kind<_>icon<_>logo<_>phone<_>phone2<_>paypal<_>visa<_>bank<_>legalForm<_>companyRegister<_>taxId<_>city
RD3@Apps_directeur=Administration_p3_Advertisinguser - ~
RD3@Apps_directeur=Administration_p4_Online - on<@>code<@>user<_>userName<_>sex<_>entered<_>seen<_>info<_>account<_>kind<_>role
RD3@Apps_directeur=Administration_p4_Online24h - on<@>code<@>user<_>userName<_>sex<_>entered<_>seen<_>info<_>account<_>kind<_>role
RD@InstallDivor_list ~ ~
RD@InstallDivor_Reglement_Serverpays country<@>language on<@>servers<@>sockets<@>privacy<@>verificationSettings<@>currency CIID=installCode
RD@InstallDivor_CodActivationCompte_telephonne contact<@>language<@>device on<@>code<@>sentCodeOrBlockEnd<@>wait
RD@InstallDivor_CodActivationCompte_telephonne_RenvoyerSMS contact<@>language<@>device on<@>code<@>wait
RD@InstallDivor_CodActivationCompte_mail contact<@>language<@>device on<@>code<@>sentCodeOrBlockEnd<@>wait<@>action
RD@InstallDivor_CodActivationCompte_mail_RenvoyerEmail ~ on<@>code<@>wait
RD@InstallDivor_CodActivationCompte_QR device<@>language on<@>code<@>id<@>key<@>time
RD3@Apps_DL__Dentiste=IDLABO_list_ClassProduits laboratory<@>city on<@>code<@>id<_>name<_>photo<@>id<_>class<_>name<_>description<_>photo<_>price<_>discount<@>id<_>name<_>picture<_>city<_>district<_>position<_>manager<_>phone<_>whatsapp<_>star<@>id@name@hasPlan@code@server<@>id<_>name<_>picture<_>city<_>district<_>position<_>manager<_>phone<_>whatsapp<_>star<@>isClient<@>hasPlan<@>parcels<@>priceVisibility<@>privilege<@>offer
RD3@Apps_DL__Dentiste=IDLABO_list_gallery laboratory<@>offset<@>anchor on<@>code<@>id<_>address<_>time
RD3@Apps_DL__Laboratoire=IDLABO_list_LABO_gallery_list offset<@>anchor on<@>code<@>id<_>address<_>time
RD3@Apps_DL__Laboratoire=IDLABO_list_LABO_gallery_dell id on<@>code
RD3@Apps_DL__Laboratoire=IDLABO_list_LABO_gallery_add account<@>name<@>base on<@>code<@>outcome
RD3@Apps_DL__Dentiste=IDLABO_list_worktime laboratory on<@>code<@>1<__>laboratoire_dentaire<__>from-to@from-to
RD3@Apps_DL__Laboratoire=IDLABO_list_LABO_worktime_list - ~
RD3@Apps_DL__Laboratoire=IDLABO_list_LABO_worktime_edit ~ on<@>code<@>outcome
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits practiceKind ~
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_aficheclass_yn id on<@>code<@>outcome<@>shown
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_aficheclass_add name<@>practiceKind<@>count on<@>code<@>outcome
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_edit practiceKind<@>priceVisibility on<@>code<@>outcome
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_aficheproduits_add practiceKind<@>class<@>name on<@>code<@>id<_>name
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_aficheproduits_addOK ~ on<@>code<@>outcome<@>id
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_aficheproduits_edit ~ on<@>code<@>outcome
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_aficheproduits_yn id on<@>code<@>outcome<@>shown
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_Privileges_List practiceKind on<@>code<@>id<_>name<_>kind<_>city<_>icon<_>value
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_Privileges_edit id<@>value on<@>code<@>outcome
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_Privileges_dell id on<@>code<@>outcome
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_Privileges_ListAdd practiceKind on<@>code<@>id<_>name<_>kind<_>city<_>icon
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_Privileges_add account<@>kind on<@>code<@>outcome
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_SpecialOffers_List practiceKind ~
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_SpecialOffers_edit id<@>value on<@>code<@>outcome
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_SpecialOffers_dell id on<@>code<@>outcome
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_SpecialOffers_ListAdd practiceKind on<@>code<@>id<_>name<_>kind<_>city<_>icon
RD3@Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_SpecialOffers_add account<@>kind on<@>code<@>outcome
RD3@Apps_DL__DentistePatient=DENTISTEPATIENT_listPatient offset<@>anchor on<@>code<@>id<_>user<_>account<_>name<_>phone<_>photo<_>time
RD3@Apps_DL__DentistePatient=DENTISTEPATIENT_listNotinstalle - on<@>code<@>id<_>phone<_>code<_>date<_>name
RD3@Apps_DL__DentistePatient=DENTISTEPATIENT_addnew phone<@>code on<@>code<@>outcome
RD3@Apps_DL__DentistePatient=DENTISTEPATIENT_dell id on<@>code<@>outcome
RD3@Apps_DL__DentistePatient=DENTISTEPATIENT_listRecherche name on<@>code<@>id<_>phone<_>code<_>date<_>name
RD3@Apps_DL__BricolageService=BRICOLAGE_list city ~
RD3@Apps_DL__BricolageService=BRICOLAGE_list_listPersons trade ~
RD1@Gistion_G1_PersonalInfo_AutoLoding - on<@>code<@>id<_>firstName<_>name<_>sex<_>city<_>district<_>avatar<_>day<_>month<_>year
RD1@Gistion_G1_PersonalInfo_edit id<_>firstName<_>name<_>district<_>sex<_>day<_>month<_>year on<@>code
RD1@Gistion_G1_AccountProtection_edit current<_>next on<@>code
RD1@Gistion_HideAccount_AutoLoding - on<@>code<@>hidden
RD1@Gistion_HideAccount_yn hidden on<@>code<@>hidden
RD1@Gistion_G1_ContactInfo_AutoLoding - on<@>code<@>mail<_>mailProved<_>phone<_>phoneProved
RD1@Gistion_G2_Info_AutoLoding - on<@>code<@>id<_>name<_>kind<_>phone<_>whatsapp<_>city<_>district<_>position
RD1@Gistion_G2_Info_edit id<_>phone<_>whatsapp<_>district on<@>code
RD1@Gistion_G2_Info_editGPRS id<_>position on<@>code
RD1@Gistion_G2_LogoAvatar_AutoLoding - on<@>code<@>account<_>icon<_>logo
RD1@Gistion_G1_PersonalInfoavatar_edit id<_>name<_>base on<@>code<@>outcome
RD1@Gistion_G2_LogoAvatar_iconavatar_edit id<_>name<_>base on<@>code<@>outcome
RD1@Gistion_G2_LogoAvatar_logoheder_edit id<_>name<_>base on<@>code<@>outcome
RD1@Gistion_G2_Relocate_edit phone on<@>code
RD1@Gistion_Supervisors_AutoLoding - on<@>code<@>link<_>joined<_>user<_>role<_>hasAccess<_>name<_>phone<_>avatar
RD1@Gistion_Supervisors_AddUserbyQR invitation on<@>code<@>invitation
RD1@Gistion_Supervisors_onoffUser link<_>user<_>hasAccess on<@>code
RD1@Gistion_Supervisors_DellUser link<_>user on<@>code
RD3@Apps_DL__ALL=supervisorspermissions_Aficheinfo link on<@>code<@>permissions<@>plan
RD3@Apps_DL__ALL=supervisorspermissions_Saveinfo link<@>permissions on<@>code<@>outcome
RD@Guide kind<@>language<@>laboratories<@>store<@>suppliers<@>trades<@>secondHand<@>jobs<@>unions<@>appointments<@>settings on<@>id<_>kind<_>title<_>content<@>id<_>kind<_>title<_>content<@>id<_>kind<_>title<_>content<@>id<_>kind<_>title<_>content<@>id<_>kind<_>title<_>content<@>id<_>kind<_>title<_>content<@>id<_>kind<_>title<_>content<@>id<_>kind<_>title<_>content<@>id<_>kind<_>title<_>content
RD@follow country<@>language on<@>network<_>picture<_>title<_>link<_>users
RD@privacy country<@>language on<@>id infodata=content
RD2@Gistion_Config_home - on<@>code<@>laboratoryConfig<___>storeConfig<___>hasHub<___>hasTrades<___>secondHandConfig<___>hasAppointments<___>hasUnions<___>jobsConfig<___>hasSuppliers<___>loyaltyConfig<___>mapService<___>profileRequirements<___>permissions<___>hasPatients ajaxbgPatientdentiste=practiceBackground ajaxlogoPatientdentiste=practiceLogo ajaxinfoPatientdentiste=practiceCard
RD1@NOTIFICATION - on<@>code<@>key<@>notifications
RD1@ADS audience<@>seen on<@>code<@>key<@>kind<@>id<@>data
RD1@ADSCountClick id<@>audience on<@>code
RD1@GOPAGEPUB page on<@>code<@>title<@>message
RD3@Apps_DL__PointsFidelio=POINTSFIDELIO - on<@>code<@>created<_>conversionCap<_>current<_>reserved<_>conversion
RD3@Apps_DL__VazuzozoDuv=Mirvale_list_Stors - ~
RD3@Apps_DL__VazuzozoDuv=Mirvale_list_Stors_listProduits class<@>offset<@>anchor ~
RD3@Apps_DL__VazuzozoDuv=Mirvale_list_Stors_Produit id<@>option ~
RD3@Apps_DL__VazuzozoDuv=Mirvale_list_Stors_Article_Favorite id on<@>code<@>outcome<@>count
RD3@Apps_DL__VazuzozoDuv=Mirvale_list_Stors_listProduitsFavorite - on<@>code<@>id<_>name<_>unitPrice<_>photo<_>favouriteId<_>className<_>class<_>price<_>discount<_>brand<_>stock<_>whatsapp<@>count
RD3@Apps_DL__VazuzozoDuv=Mirvale_list_Stors_listProduitsFavoriteDell favouriteId on<@>code<@>outcome
RD3@Apps_DL__VazuzozoDuv=Mirvale_list_Stors_listProduitsPanier cart ~
RD3@Apps_DL__VazuzozoDuv=Mirvale_list_Stors_InfoListModPayementCompteGeneral - ~
RD3@Apps_DL__VazuzozoDuv=Mirvale_list_Stors_Produit_commandProduit ~ on<@>code<@>outcome
RD3@Apps_DL__VazuzozoDuv=Mirvale_list_Stors_Produit_ListcommandProduit rights ~
RD3@Apps_DL__VazuzozoDuv=Mirvale_list_Stors_Produit_ListcommandProduitDELL id on<@>code<@>outcome
RD3@Apps_DL__VazuzozoDuv=Mirvale_list_Stors_Produit_ListcommandProduitQR id ~
RD3@Apps_fournisseur__P=VENDEUR_Article_addFoto_afiche id on<@>code<@>photos0<_>photos1<_>photos2<_>photos3<_>photos4<_>photos5<_>photos6<_>photos7<_>photos8<_>photos9
RD3@Apps_fournisseur__P=VENDEUR_Article_addFoto_up id<@>name<@>base<@>slot on<@>code<@>outcome
RD3@Apps_fournisseur__P=VENDEUR_Article_addFin id on<@>code<@>outcome
RD3@Apps_fournisseur__P=VENDEUR_myarticle_Modifier id on<@>code<@>outcome
RD3@Apps_fournisseur__P=VENDEUR_myarticle_Dell id on<@>code<@>outcome
RD3@Apps_fournisseur__P=VENDEUR_infoBoutique - ~
RD3@Apps_fournisseur__P=VENDEUR_infoBoutiqueAdd - on<@>code<@>id<_>name<@>AbonnementON<@>service<@>morePhotos
RD3@Apps_fournisseur__P=VENDEUR_Article_add title<_>description<_>price<_>discount<_>section on<@>code<@>outcome<@>id
RD3@Apps_fournisseur__P=VENDEUR_Article_addClassProduits name on<@>code<@>outcome<@>id<_>name
RD3@Apps_fournisseur__P=VENDEUR_list_myarticle state<@>section ~
RD3@Apps_fournisseur__P=VENDEUR_list_myarticleoffre - ~
RD3@Apps_fournisseur__P=VENDEUR_myarticle_afiche id ~
RD3@Apps_fournisseur__P=VENDEUR_myarticle_EditTxt ~ on<@>code<@>outcome
RD3@Apps_fournisseur__DL=VENDEUR_list_boutique city ~
RD3@Apps_fournisseur__DL=VENDEUR_boutique_listarticle ~ on<@>code<@>id<_>title<_>discount<_>price<_>photo<_>section<@>id<_>name
RD3@Apps_fournisseur__DL=VENDEUR_boutique_Getarticle shop<@>id on<@>code<@>id<_>date<_>shop<_>author<_>views<_>title<_>description<_>price<_>photo<_>photos0<__>photos1<__>photos2<__>photos3<__>photos4<__>photos5<__>photos6<__>photos7<__>photos8<_>state<_>ownerAccount<_>ownerUser<_>discount<_>sectionName<_>section
RD3@Apps_Syndicats__ALL=SYNDICATS_Anonncelist offset<@>anchor ~
RD3@Apps_Syndicats__ALL=SYNDICATS_Anonncelist_myarticle_afiche id ~
RD3@Apps_Syndicats__ALL=SYNDICATS_Anonncelist_myarticle_addFotoup ~ on<@>code<@>outcome
RD3@Apps_Syndicats__ALL=SYNDICATS_Anonncelist_myarticle_addFin id on<@>code<@>outcome
RD3@Apps_Syndicats__ALL=SYNDICATS_Anonncelist_myarticle_Modifier id on<@>code<@>outcome
RD3@Apps_Syndicats__ALL=SYNDICATS_Anonncelist_myarticle_Dell id on<@>code<@>outcome
RD3@Apps_Syndicats__ALL=SYNDICATS_actualiteslist offset<@>anchor<@>kind on<@>code<@>id<_>title<_>kind<_>style<_>date<_>time<_>description<_>avatar<_>union<_>photo<_>document<_>film
RD3@Apps_Syndicats__ALL=SYNDICATS_SyndicatsDL_Recherche ~ on<@>code<@>id<_>phone<_>place<_>date<_>name<_>avatar
RD3@Apps_Syndicats__ALL=SYNDICATS_SyndicatsDL_List offset<@>anchor on<@>code<@>id<_>user<_>account<_>name<_>place<_>avatar<_>time
RD3@Apps_Syndicats__ALL=SYNDICATS_SyndicatsDL_ListWaiting - on<@>code<@>id<_>city<_>date<_>name
RD3@Apps_Syndicats__ALL=SYNDICATS_SyndicatsDL_ListWaiting_ACTIVE id on<@>code<@>outcome
RD3@Apps_Syndicats__ALL=SYNDICATS_syndicatslist kind ~
RD3@Apps_Syndicats__ALL=SYNDICATS_syndicatslist_addAbonne kind<@>union on<@>code<@>outcome
RD@MiseAjour country<@>language on<@>installCode<@>version<@>mustRepeatInstallation<@>link<@>note<@>text
`

test('the fields of every request and response have the order and separators that the servers expect', () => {
  const anyIfTestedElsewhere = (format: string) => (format === '~' ? expect.any(String) : format)
  const expected = expectedFormats
    .trim()
    .split('\n')
    .map(line => line.split(' '))
    .map(([name = '', request = '', ...reply]) => [name, [request, reply.join(' ')].map(anyIfTestedElsewhere)])
  const actual = verbs.map(verb => [`${verb.family}@${verb.name}`, formatsOf(verb)])
  expect(Object.fromEntries(actual)).toEqual(Object.fromEntries(expected))
})
