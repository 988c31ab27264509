// The screens of a publication, by name. Each loads the publication and the module that builds the screen.
import type { ScreenDefinition } from '../core/screen'
import type { ItemScreenSuffix } from './navigation'
import type { Publication } from './publication'

type LoadPublication = () => Promise<Publication>
type BuildScreen = (publication: Publication) => ScreenDefinition
/** Loads a screen like a module with a default export. */
type LoadScreen = () => Promise<{ default: ScreenDefinition }>

/** Loads the function that builds the screen with this suffix. */
const builderLoaders = {
  afiche: () => import('./publicPage').then(module => module.publicItemScreen),
  add: () => import('./textForm').then(module => module.textScreenForNewItem),
  addFoto: () => import('./photoSlots').then(module => module.photosScreenForNewItem),
  addFotoUP: () => import('./photoCapture').then(module => module.cameraScreen),
  addFotoUPP: () => import('./photoCapture').then(module => module.photoLibraryScreen),
  myarticle_yne: () => import('./ownList').then(module => module.ownItemsOverviewScreen),
  myarticle_e: () => import('./ownList').then(module => module.draftsScreen),
  myarticle_n: () => import('./ownList').then(module => module.underReviewScreen),
  myarticle_y: () => import('./ownList').then(module => module.publishedScreen),
  myarticle_afiche: () => import('./ownPage').then(module => module.ownItemScreen),
  myarticle_EditTxt: () => import('./textForm').then(module => module.itemTextEditorScreen),
  myarticle_EditFoto: () => import('./photoSlots').then(module => module.itemPhotosEditorScreen),
} satisfies Record<ItemScreenSuffix, () => Promise<BuildScreen>>

/** Returns a function that loads the publication and the builder of a screen, and then builds the screen. */
const screenLoader =
  (loadBuilder: () => Promise<BuildScreen>, loadPublication: LoadPublication): LoadScreen =>
  async () => {
    const [buildScreen, publication] = await Promise.all([loadBuilder(), loadPublication()])
    return { default: buildScreen(publication) }
  }

/** Returns a function that loads the screen with the public list of a publication's items. */
export const itemListScreenLoader = (loadPublication: LoadPublication) =>
  screenLoader(() => import('./publicList').then(module => module.publicItemListScreen), loadPublication)

/** The screens with which an account creates and manages its own items. */
export const ownItemSuffixes = [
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

/**
 * Returns an object with a function for each of these screens, by the name of the screen: the prefix followed by a suffix,
 * such as "add". The function loads the screen when it opens.
 */
export const itemScreenLoaders = <Prefix extends string, Suffix extends ItemScreenSuffix>(
  screenNamePrefix: Prefix,
  loadPublication: LoadPublication,
  screenNameSuffixes: readonly Suffix[],
) => {
  const loadersByName = screenNameSuffixes.map(suffix => {
    // Loads the function that turns a publication into this screen.
    const loadBuilder = builderLoaders[suffix]
    return [`${screenNamePrefix}${suffix}`, screenLoader(loadBuilder, loadPublication)]
  })
  // The type of `Object.fromEntries` doesn't contain the names.
  return Object.fromEntries(loadersByName) as Record<`${Prefix}${Suffix}`, LoadScreen>
}
