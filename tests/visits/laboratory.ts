import { inside, type Visits, whole } from './visit'

const practice = {
  kind: 'chirurgien_dentiste',
  more: { HOSTLAB_MENU: 'y' },
  session: { PAGE_AUTOLODING: '201@Laboratoire Atlas' },
}
const visiting = {
  kind: 'dentiste',
  more: { ActionForCompteGeneral_id: '4' },
  session: {
    BacUp_listOfline_LaboMenu_4:
      'Laboratoire du Centre<_>33.5731,-7.5898<_>0522000001<_>Salma Benali<_>Casablanca ( Maârif )<_>n',
  },
}

export default {
  HomeAplication_laboratoire_dentaire_p1: inside(),
  'HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit': inside({
    session: { PAGE_TempValue: '2<@>CERAMO-CERAMIQUE' },
  }),
  'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit': inside({
    session: { PAGE_TempValue: 'CERAMO-CERAMIQUE<@>21<@>Facette<@>900<@>50<@>y<@>' },
  }),
  'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-List': inside(),
  'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-Add': inside(),
  'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-List': inside(),
  HomeAplication_laboratoire_dentaire_p1_AbonnementColisBOITE: inside(),
  'HomeAplication_laboratoire_dentaire_p1-GalleryEdit': inside(),
  'HomeAplication_laboratoire_dentaire_p1-GalleryAdd': whole(),
  'HomeAplication_laboratoire_dentaire_p1-WorktimeEdit': inside(),
  HomeAplication_p1: inside(practice),
  HomeAplication_p1_gallery: inside(visiting),
  HomeAplication_p1_worktime: inside(visiting),
} satisfies Visits
