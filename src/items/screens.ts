// The screens of a publication by their names. Each loads the module of its role, and the publication beside it.
import type { Screen } from '../core/screen'
import type { Role } from './navigation'
import type { Publication } from './publication'

type Source = () => Promise<Publication>
type Build = (of: Publication) => Screen

const roles = {
  afiche: () => import('./page').then(module => module.itemPage),
  add: () => import('./form').then(module => module.newItemForm),
  addFoto: () => import('./photoSlots').then(module => module.newItemPhotos),
  addFotoUP: () => import('./capture').then(module => module.camera),
  addFotoUPP: () => import('./capture').then(module => module.library),
  myarticle_yne: () => import('./ownList').then(module => module.landing),
  myarticle_e: () => import('./ownList').then(module => module.drafts),
  myarticle_n: () => import('./ownList').then(module => module.underReview),
  myarticle_y: () => import('./ownList').then(module => module.published),
  myarticle_afiche: () => import('./ownItem').then(module => module.ownItem),
  myarticle_EditTxt: () => import('./form').then(module => module.editItemForm),
  myarticle_EditFoto: () => import('./photoSlots').then(module => module.editPhotos),
} satisfies Record<Role, () => Promise<Build>>

const built = (role: () => Promise<Build>, source: Source) => async () => {
  const [build, of] = await Promise.all([role(), source()])
  return { default: build(of) }
}

/** Where everybody's items are shown. */
export const itemListScreen = (source: Source) => built(() => import('./list').then(module => module.allItems), source)

export const ownRoles = [
  'add',
  'addFoto',
  'addFotoUP',
  'addFotoUPP',
  'myarticle_e',
  'myarticle_n',
  'myarticle_y',
  'myarticle_afiche',
  'myarticle_EditTxt',
  'myarticle_EditFoto',
] as const satisfies Role[]

/** `base` is how their names begin; the roles are what they end in. */
export const itemScreens = <Base extends string, Named extends Role>(
  base: Base,
  source: Source,
  named: readonly Named[],
) =>
  Object.fromEntries(named.map(role => [`${base}${role}`, built(roles[role], source)])) as Record<
    `${Base}${Named}`,
    () => Promise<{ default: Screen }>
  >
