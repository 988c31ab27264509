// The screens of a publication, by name. Each loads the publication and the module that builds the screen.
import type { ScreenDefinition } from '../core/screen'
import type { ItemScreenSuffix } from './navigation'
import type { Publication } from './publication'

type Source = () => Promise<Publication>
type Build = (of: Publication) => ScreenDefinition

const builders = {
  afiche: () => import('./page').then(module => module.publicItemScreen),
  add: () => import('./form').then(module => module.newItemScreen),
  addFoto: () => import('./photoSlots').then(module => module.newItemPhotosScreen),
  addFotoUP: () => import('./capture').then(module => module.cameraScreen),
  addFotoUPP: () => import('./capture').then(module => module.photoLibraryScreen),
  myarticle_yne: () => import('./ownList').then(module => module.ownListsHub),
  myarticle_e: () => import('./ownList').then(module => module.draftsScreen),
  myarticle_n: () => import('./ownList').then(module => module.underReviewScreen),
  myarticle_y: () => import('./ownList').then(module => module.publishedScreen),
  myarticle_afiche: () => import('./ownItem').then(module => module.ownItemScreen),
  myarticle_EditTxt: () => import('./form').then(module => module.editItemScreen),
  myarticle_EditFoto: () => import('./photoSlots').then(module => module.editPhotosScreen),
} satisfies Record<ItemScreenSuffix, () => Promise<Build>>

const built = (builder: () => Promise<Build>, source: Source) => async () => {
  const [build, of] = await Promise.all([builder(), source()])
  return { default: build(of) }
}

/** The public list of a publication's items. */
export const itemListScreen = (source: Source) =>
  built(() => import('./list').then(module => module.allItemsScreen), source)

export const ownSuffixes = [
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
] as const satisfies ItemScreenSuffix[]

/** One screen per suffix in `named`. Its name is `base` followed by the suffix. */
export const itemScreens = <Base extends string, Named extends ItemScreenSuffix>(
  base: Base,
  source: Source,
  named: readonly Named[],
) =>
  Object.fromEntries(named.map(suffix => [`${base}${suffix}`, built(builders[suffix], source)])) as Record<
    `${Base}${Named}`,
    () => Promise<{ default: ScreenDefinition }>
  >
