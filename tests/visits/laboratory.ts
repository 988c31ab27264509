import { inside, type Visits } from './visit'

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
} satisfies Visits
