// The screens with which people publish ads, products and announcements. Each `Publication`, such as the second-hand ads of
// advertisers, has its own version of them. Their names consist of a common beginning and one of the endings below.
import type { ScreenDefinition } from './core/screen'
import type { ItemState } from './core/wire/items'
import type { CompletePublication, Publication } from './items/publication'

export type ScreenLoader = () => Promise<{ default: ScreenDefinition }>

/** `P` is the kind of publication that the screen supports. */
type ScreenCreatorLoader<P> = () => Promise<(publication: P) => ScreenDefinition | Promise<ScreenDefinition>>

export const publicAdList = () => import('./ads/publicList').then(module => module.publicAdListScreen)
const photoCapture = (source: 'camera' | 'library') => () =>
  import('./items/photoScreens').then(m => (publication: Publication) => m.itemPhotoCaptureScreen(publication, source))
const ownList = (state: ItemState) => () =>
  import('./items/ownList').then(m => (publication: CompletePublication) => m.ownListScreen(publication, state))

export const ownItemScreens = {
  add: () => import('./items/textScreens').then(module => module.newItemTextScreen),
  addFoto: () => import('./items/photoScreens').then(module => module.newItemPhotosScreen),
  addFotoUP: photoCapture('camera'),
  addFotoUPP: photoCapture('library'),
  myarticle_e: ownList('e'),
  myarticle_n: ownList('n'),
  myarticle_y: ownList('y'),
  myarticle_afiche: () => import('./items/ownPage').then(module => module.ownItemScreen),
  myarticle_EditTxt: () => import('./items/textScreens').then(module => module.textEditorScreen),
  myarticle_EditFoto: () => import('./items/photoScreens').then(module => module.photosEditorScreen),
}

export const professionalAdScreens = {
  ...ownItemScreens,
  afiche: () => import('./ads/publicPage').then(module => module.publicAdScreen),
}

export const advertiserAdScreens = {
  ...professionalAdScreens,
  myarticle_yne: () => import('./items/ownList').then(module => module.ownItemsOverviewScreen),
}

export const itemScreen =
  <P>(loadScreenCreator: ScreenCreatorLoader<P>, loadPublication: () => Promise<P>): ScreenLoader =>
  async () => {
    const [createScreen, publication] = await Promise.all([loadScreenCreator(), loadPublication()])
    return { default: await createScreen(publication) }
  }

/** For example, the screen for a new job ad is named "HomeAplication_p7-JobeStageArticle_" + "add". */
export const itemScreens = <Prefix extends string, Ending extends string, P>(
  prefix: Prefix,
  loadPublication: () => Promise<P>,
  screens: Record<Ending, ScreenCreatorLoader<P>>,
) => {
  const loaders = Object.entries<ScreenCreatorLoader<P>>(screens).map(([ending, loadScreenCreator]) => [
    `${prefix}${ending}`,
    itemScreen(loadScreenCreator, loadPublication),
  ])
  return Object.fromEntries(loaders) as Record<`${Prefix}${Ending}`, ScreenLoader>
}

// Advertisers and professionals have different screens for the same ads.
export const secondHandAds = (publication: keyof typeof import('./ads/secondHand')) => () =>
  import('./ads/secondHand').then(ads => ads[publication])
export const jobAds = (publication: keyof typeof import('./ads/jobs')) => () =>
  import('./ads/jobs').then(ads => ads[publication])
