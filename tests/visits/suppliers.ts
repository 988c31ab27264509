import { inShell, inWindow, type Visits } from './visit'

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
  HomeAplication_fournisseur_p1: inShell({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_yne': inShell({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_e': inShell({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_n': inShell({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_y': inShell({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_offre': inShell({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_afiche': inShell(draft),
  'HomeAplication_fournisseur_p1-add': inShell({ kind, session: { PAGE_TempValue: 'VENDEUR<@@>new' } }),
  'HomeAplication_fournisseur_p1-addFoto': inShell(draft),
  'HomeAplication_fournisseur_p1-addFotoUPP': inWindow({
    kind,
    session: { PAGE_TempValue: 'VENDEUR<@@>2002<@@>1<@@>vide' },
  }),
  'HomeAplication_fournisseur_p1-myarticle_EditTxt': inShell(draft),
  'HomeAplication_fournisseur_p1-myarticle_EditFoto': inShell(draft),
  HomeAplication_p8: inShell(),
  'HomeAplication_p8-fournisseur_Boutique': inShell({ session: inShop }),
} satisfies Visits
