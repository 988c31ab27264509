/*
 * Maps a supplier's own screens, and the shops that others see, to visits. Screens about one
 * product share the draft with the id 2002, while a new product has `new` in place of the id. The
 * last two screens name no kind, so the default user opens them.
 */
import { shellVisit, type Visits, windowVisit } from './visit'

const kind = 'fournisseur'
/** A supplier who is editing the draft of a product. */
const draft = { kind, session: { PAGE_TempValue: 'VENDEUR<@@>2002', SS_AddNewPost_NbimgUp: '4' } }
/** The parameters with which the list of suppliers opens a shop's page. */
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
/**
 * Joined, the list begins with VENDEUR<@@>5<@@>Dental Fournitures. Entries have no names, only
 * positions, so a missing one would shift all that follow. The key is the screen's name after
 * PageTemp_.
 */
const inShop = { 'PageTemp_HomeAplication_p8-fournisseur_Boutique': shop.join('<@@>') }

export default {
  HomeAplication_fournisseur_p1: shellVisit({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_yne': shellVisit({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_e': shellVisit({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_n': shellVisit({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_y': shellVisit({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_offre': shellVisit({ kind }),
  'HomeAplication_fournisseur_p1-myarticle_afiche': shellVisit(draft),
  'HomeAplication_fournisseur_p1-add': shellVisit({ kind, session: { PAGE_TempValue: 'VENDEUR<@@>new' } }),
  'HomeAplication_fournisseur_p1-addFoto': shellVisit(draft),
  'HomeAplication_fournisseur_p1-addFotoUPP': windowVisit({
    kind,
    session: { PAGE_TempValue: 'VENDEUR<@@>2002<@@>1<@@>vide' },
  }),
  'HomeAplication_fournisseur_p1-myarticle_EditTxt': shellVisit(draft),
  'HomeAplication_fournisseur_p1-myarticle_EditFoto': shellVisit(draft),
  HomeAplication_p8: shellVisit(),
  'HomeAplication_p8-fournisseur_Boutique': shellVisit({ session: inShop }),
} satisfies Visits
