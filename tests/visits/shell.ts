import { inside, type Visits } from './visit'

const staff = { kind: 'dentiste', permissions: 'y,y,y,y@y@y@y@y@y@y@y@y' }

export default {
  HomeAplication_plus: inside(staff),
  HomeAplication_p0: inside(),
  HomeAplication_p10: inside(staff),
  HomeAplication_pagepub: inside({ session: { PAGE_TempValue: 'PAGEPUB<@@>1' } }, ({ world }) => {
    world.shell.pages['1'] = { title: 'Salon dentaire de Casablanca', message: 'Du 12 au 15 mars, à la foire.' }
  }),
} satisfies Visits
