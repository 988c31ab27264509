// Every screen that a test can come to.
import accounts from './accounts'
import ads from './ads'
import director from './director'
import laboratory from './laboratory'
import practice from './practice'
import services from './services'
import settings from './settings'
import shell from './shell'
import startup from './startup'
import store from './store'
import suppliers from './suppliers'
import unions from './unions'
import type { Visits } from './visit'

export const visits: Visits = {
  ...startup,
  ...accounts,
  ...shell,
  ...laboratory,
  ...practice,
  ...settings,
  ...store,
  ...suppliers,
  ...ads,
  ...unions,
  ...services,
  ...director,
}
