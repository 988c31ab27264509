// Loads the screens of a publication, for example its public list.
import type { ScreenDefinition } from '../core/screen'
import type { CompletePublication, Publication } from './publication'

/** The screens where an account creates and manages its own items. */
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
] as const

/** The last part of a screen's name, which says what the screen does with an item. */
export type ItemScreenSuffix = 'afiche' | 'myarticle_yne' | (typeof ownItemSuffixes)[number]

type LoadPublication = () => Promise<Publication>
/** The result looks like an imported module whose default export is the screen. */
type LoadScreen = () => Promise<{ default: ScreenDefinition }>

const screenCreators = {
  publicList: () => import('./publicList').then(module => module.publicItemListScreen),
  afiche: () => import('./publicPage').then(module => module.publicItemScreen),
  add: () => import('./textForm').then(module => module.newItemTextScreen),
  addFoto: () => import('./photoSlots').then(module => module.newItemPhotosScreen),
  addFotoUP: () =>
    import('./addItemPhoto').then(module => publication => module.itemPhotoScreen(publication, 'camera')),
  addFotoUPP: () =>
    import('./addItemPhoto').then(module => publication => module.itemPhotoScreen(publication, 'library')),
  myarticle_yne: () => import('./ownList').then(module => module.ownItemsOverviewScreen),
  myarticle_e: () => import('./ownList').then(module => publication => module.ownListScreen(publication, 'e')),
  myarticle_n: () => import('./ownList').then(module => publication => module.ownListScreen(publication, 'n')),
  myarticle_y: () => import('./ownList').then(module => publication => module.ownListScreen(publication, 'y')),
  myarticle_afiche: () => import('./ownPage').then(module => module.ownItemScreen),
  myarticle_EditTxt: () => import('./textForm').then(module => module.textEditorScreen),
  myarticle_EditFoto: () => import('./photoSlots').then(module => module.photosEditorScreen),
} satisfies Record<
  ItemScreenSuffix | 'publicList',
  () => Promise<(publication: CompletePublication) => ScreenDefinition>
>

const loadScreen = async (screen: keyof typeof screenCreators, loadPublication: LoadPublication) => {
  const [createScreen, publication] = await Promise.all([screenCreators[screen](), loadPublication()])
  // Each publication defines what its screens in `src/screens.ts` need.
  return { default: createScreen(publication as CompletePublication) }
}

export const itemListScreenLoader =
  (loadPublication: LoadPublication): LoadScreen =>
  () =>
    loadScreen('publicList', loadPublication)

export const itemScreenLoaders = <Prefix extends string, Suffix extends ItemScreenSuffix>(
  prefix: Prefix,
  loadPublication: LoadPublication,
  suffixes: readonly Suffix[],
): Record<`${Prefix}${Suffix}`, LoadScreen> => {
  // For example, the screen for a new job ad is named "HomeAplication_p7-JobeStageArticle_" + "add".
  const namesAndLoaders = suffixes.map(suffix => [`${prefix}${suffix}`, () => loadScreen(suffix, loadPublication)])
  return Object.fromEntries(namesAndLoaders)
}
