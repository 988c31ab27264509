import { inside, type Visits, whole } from './visit'

const kind = 'fournisseur'
/** A draft of the supplier's, and what customers see of the shop. */
const draft = { kind, session: { PAGE_TempValue: 'VENDEUR<@@>2002', SS_AddNewPost_NbimgUp: '4' } }
const shop = [
  'VENDEUR',
  '5',
  'Dental Fournitures',
  'Casablanca / Maârif',
  '5',
  'vide',
  '0522000001',
  'Home',
  'all',
  '0661000001',
]
const inShop = { 'PageTemp_HomeAplication_p8-fournisseur_Boutique': shop.join('<@@>') }

export default {
  HomeAplication_fournisseur_p1: inside({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_yne': inside({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_e': inside({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_n': inside({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_y': inside({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_offre': inside({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_afiche': inside(draft),
  'HomeAplication_fournisseur_p1-add': inside({ kind, session: { PAGE_TempValue: 'VENDEUR<@@>new' } }),
  'HomeAplication_fournisseur_p1-addFoto': inside(draft),
  'HomeAplication_fournisseur_p1-addFotoUPP': whole({
    kind,
    session: { PAGE_TempValue: 'VENDEUR<@@>2002<@@>1<@@>vide' },
  }),
  'HomeAplication_fournisseur_p1-myarticle_EditTxt': inside(draft),
  'HomeAplication_fournisseur_p1-myarticle_EditFoto': inside(draft),
  HomeAplication_p8: inside(),
  'HomeAplication_p8-fournisseur_Boutique': inside({ session: inShop }),
} satisfies Visits
