import { inShell, inWindow, type Visits } from './visit'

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
  HomeAplication_laboratoire_dentaire_p1: inShell(),
  'HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit': inShell({
    session: { PAGE_TempValue: '2<@>CERAMO-CERAMIQUE' },
  }),
  'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit': inShell({
    session: { PAGE_TempValue: 'CERAMO-CERAMIQUE<@>21<@>Facette<@>900<@>50<@>y<@>' },
  }),
  'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-List': inShell(),
  'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-Add': inShell(),
  'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-List': inShell(),
  HomeAplication_laboratoire_dentaire_p1_AbonnementColisBOITE: inShell(),
  'HomeAplication_laboratoire_dentaire_p1-GalleryEdit': inShell(),
  'HomeAplication_laboratoire_dentaire_p1-GalleryAdd': inWindow(),
  'HomeAplication_laboratoire_dentaire_p1-WorktimeEdit': inShell(),
  HomeAplication_p1: inShell(practice),
  HomeAplication_p1_gallery: inShell(visiting),
  HomeAplication_p1_worktime: inShell(visiting),
} satisfies Visits
