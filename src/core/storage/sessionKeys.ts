// The names of the values that are deleted when the app is closed: in the code on the left, and in the store on the right.
// In a browser, each window has its own values. Never change a stored name, because a window that is open during an
// update still has to find its values. Each group contains what `resets.ts` clears together.
import { type Codec, flag, text, yesNo } from '../wire/codec'

const noPlan = 'offabonnment'

const planOptions: Codec<string | undefined> = {
  read: stored => (stored === noPlan ? undefined : text.read(stored)),
  write: options => options ?? noPlan,
}

export const sessionKeys = {
  /** Cleared when a new installation begins. */
  installation: {
    sessionToken: 'LS_CompteUser_TokenData',
    needsPosition: ['LS_CompteUser_AUTOLOGINGPRS_state', yesNo], // before the account opens
    isInstallationChecked: ['LS_Chek_TestlNFO', flag('ON')], // since the app was opened
    chosenCity: 'AutoLoding_city', // whose laboratories and shops are listed
    unsavedInput: 'unsent', // see `unsavedInput.ts`
  },

  /** Cleared when a new installation begins, and when the user leaves their account. */
  installationAndAccount: {
    generalAdvertisementKey: 'LS_CompteUser_ADStous', // like `notificationKey`
    cityAdvertisementKey: 'LS_CompteUser_ADSville',
  },

  /** Cleared when the user leaves their account. */
  account: {
    dataOwner: 'keptFor', // the user and the account that this window has entered
    contentScreen: 'Lastpage_HomeAplication', // the screen that the shell shows
    screenInfix: 'PAGE_GENERALTYPE', // in the names of the account's own screens, like _fournisseur_
    selectedCatalogue: 'PAGE_AUTOLODING', // a practice's laboratory, or the kind of practice whose catalogue a laboratory edits
    screenParams: 'PAGE_TempValue', // what the current or opening screen is about: see `screenParams.ts`
    listRows: 'PAGEAUTOLODING_list', // see `listCache.ts`
    listOwner: 'PAGEAUTOLODING_name', // the screen that the list belongs to
    storeClass: 'STORS_info_classproduit', // the class of products that the user has selected
    shopSection: 'AutoLoding_difoClassProduits', // the section of their own shop that a supplier has selected
    laboratoryPlan: ['HOSTLAB_PACKABONNMENT_optionplus', planOptions], // of the parcel box, if the user may see the plan
    hasPracticePlan: ['HOSTLAB_PACKABONNMENT', flag('y', noPlan)], // also false if the user may not see it
  },

  /** Never cleared as a whole. */
  kept: {
    pendingNotification: 'indexNOTIFICATION', // the tapped one, until the shell is open: target<@>action
    connectionTest: 'sessionStorage_TestConnection', // on, off
    connectionTestType: 'sessionStorage_TestConnection_Type', // which servers: General, Pays or Pays_parent
    connectionError: 'sessionStorage_CODEERROR',
    connectionReturn: 'ConnectionServer_returns', // time,seconds waited, after the last passed test
    jobAdLook: 'temp0_page', // DifoAnnonnce: coloured text, FotoAnnonnce: photos
    jobAdCard: 'temp1_page',
    jobAdText: 'temp2_page',
    opensMap: 'Temp_pageafiche', // whether the account's information opens on its map: localisation or ''
    morePhotos: 'SS_AddNewPost_NbimgUp', // how many photos a product may have besides the first one
    currentShop: 'PageTemp_HomeAplication_p8-fournisseur_Boutique',
  },
} as const
