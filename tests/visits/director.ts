/*
 * Gives all these screens one shared visit for a directeur_general, which works because a visit
 * gets the screen's name only when called.
 */
import { shellVisit, type Visits } from './visit'

const director = shellVisit({ kind: 'directeur_general' })

export default {
  HomeAplication_directeur_general_p1: director,
  HomeAplication_directeur_general_p2: director,
  'HomeAplication_directeur_general_p2-compte': director,
  HomeAplication_directeur_general_p3: director,
  HomeAplication_directeur_general_p4: director,
  'HomeAplication_directeur_general_p4-24h': director,
} satisfies Visits
