/*
 * Maps the shell's general screens to visits; two share a dentiste with a permissions string, and
 * the advertised page gets its content from the platform's data.
 */
import { shellVisit, type Visits } from './visit'

const staff = { kind: 'dentiste', permissions: 'y,y,y,y@y@y@y@y@y@y@y@y' }

export default {
  HomeAplication_plus: shellVisit(staff),
  HomeAplication_p0: shellVisit(),
  HomeAplication_p10: shellVisit(staff),
  HomeAplication_pagepub: shellVisit({ session: { PAGE_TempValue: 'PAGEPUB<@@>1' } }, ({ world }) => {
    // The key is the 1 from the parameters PAGEPUB<@@>1.
    world.advertisedPages['1'] = { title: 'Salon dentaire de Casablanca', message: 'Du 12 au 15 mars, à la foire.' }
  }),
} satisfies Visits
