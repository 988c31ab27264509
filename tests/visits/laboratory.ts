/*
 * Maps the screens of a laboratory, and those on which a practice looks at one, to the visits that
 * open them. Screens without a kind run as the default user of shellVisit or windowVisit, while
 * the last three sign in as a practice. Where a screen needs parameters, they are put in the
 * session as one string, with its parts separated by marks such as <@>.
 */
import { shellVisit, type Visits, windowVisit } from './visit'

/** A practice that has selected a laboratory. */
const practice = {
  kind: 'chirurgien_dentiste',
  more: { HOSTLAB_MENU: 'y' },
  session: { PAGE_AUTOLODING: '201@Laboratoire Atlas' },
}
/** A practice on the page of a laboratory, whose contact details are stored on the phone. */
const practiceOnLaboratoryPage = {
  kind: 'dentiste',
  more: { ActionForCompteGeneral_id: '4' },
  session: {
    BacUp_listOfline_LaboMenu_4:
      'Laboratoire du Centre<_>33.5731,-7.5898<_>0522000001<_>Salma Benali<_>Casablanca ( Maârif )<_>n',
  },
}

export default {
  HomeAplication_laboratoire_dentaire_p1: shellVisit(),
  'HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit': shellVisit({
    session: { PAGE_TempValue: '2<@>CERAMO-CERAMIQUE' },
  }),
  'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit': shellVisit({
    session: { PAGE_TempValue: 'CERAMO-CERAMIQUE<@>2-1<@>Facette<@>900<@>50<@>y<@>' },
  }),
  'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-List': shellVisit(),
  'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-Add': shellVisit(),
  'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-List': shellVisit({}, ({ world }) => {
    // Replaces the whole list, so the screen has exactly one offer to show: 10 from laboratory 4
    // to account 2.
    world.catalogues.specialOffers = [{ id: '9', laboratory: '4', account: '2', value: '10' }]
  }),
  HomeAplication_laboratoire_dentaire_p1_AbonnementColisBOITE: shellVisit(),
  'HomeAplication_laboratoire_dentaire_p1-GalleryEdit': shellVisit(),
  'HomeAplication_laboratoire_dentaire_p1-GalleryAdd': windowVisit(),
  'HomeAplication_laboratoire_dentaire_p1-WorktimeEdit': shellVisit(),
  HomeAplication_p1: shellVisit(practice),
  HomeAplication_p1_gallery: shellVisit(practiceOnLaboratoryPage),
  HomeAplication_p1_worktime: shellVisit(practiceOnLaboratoryPage),
} satisfies Visits
