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

/** Loads a publication and the function that builds one of its screens, and then builds this screen. */
const loadScreen = async (loadBuilder: () => Promise<BuildScreen>, loadPublication: LoadPublication) => {
  const [buildScreen, publication] = await Promise.all([loadBuilder(), loadPublication()])
  return { default: buildScreen(publication) }
}

const loadListBuilder = () => import('./publicList').then(module => module.publicItemListScreen)

/** Returns a function that loads the screen with the public list of a publication's items. */
export const itemListScreenLoader =
  (loadPublication: LoadPublication): LoadScreen =>
  () =>
    loadScreen(loadListBuilder, loadPublication)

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
 * Returns functions that load a publication's screens, by the name of the screen. Each name consists of the prefix and
 * one of the suffixes, such as "add".
 */
export const itemScreenLoaders = <Prefix extends string, Suffix extends ItemScreenSuffix>(
  screenNamePrefix: Prefix,
  loadPublication: LoadPublication,
  screenNameSuffixes: readonly Suffix[],
): Record<`${Prefix}${Suffix}`, LoadScreen> => {
  const namesAndLoaders = screenNameSuffixes.map(suffix => {
    const name = `${screenNamePrefix}${suffix}`
    const load = () => loadScreen(builderLoaders[suffix], loadPublication)
    return [name, load]
  })
  return Object.fromEntries(namesAndLoaders)
}
