import type { Platform } from '../../server/platform'
import type { ItemState } from '../../src/core/wire/items'
import { shellVisit, type Visits, windowVisit } from './visit'

type Kind = 'DERIRIRIVERIV' | 'JOBESTAGE'

const advertiser = { kind: 'bonne_occasion' }
const dentist = { kind: 'chirurgien_dentiste' }

interface AdUser {
  kind: string
  session?: Record<string, string>
}

const withParams = ({ kind, session }: AdUser, screenParams: string) => ({
  kind,
  session: { ...session, PAGE_TempValue: screenParams },
})

/** What the first step of a new job ad has stored for the second one. */
const firstStep = { temp1_page: 'Emploi<@>4<@>1', temp2_page: 'Assistante dentaire à plein temps, débutante acceptée' }

/** Opens a screen for the user's own ad. The sample ad with the most photos becomes their ad, with the id 1. */
const ownAd = (user: AdUser, kind: Kind, state: ItemState, visit = shellVisit) =>
  visit(withParams(user, `${kind}<@@>1`), ({ world }: Platform) => {
    const account = world.accounts.find(({ kind }) => kind === user.kind)?.id ?? ''
    const countPhotos = ({ photos }: { photos: string[] }) => photos.filter(Boolean).length
    const [ad] = world.ads.all.filter(ad => ad.kind === kind).sort((a, b) => countPhotos(b) - countPhotos(a))
    Object.assign(ad as object, { id: '1', account, user: '1', state })
  })

interface AdPlace {
  user: AdUser
  kind: Kind
  /** The screen with all ads of this kind. */
  home: string
  /** What the names of the other screens begin with. */
  prefix: string
  /** The id of somebody else's ad. */
  ad: string
}

const adScreens = ({ user, kind, home, prefix, ad }: AdPlace): Visits => ({
  [home]: shellVisit(user),
  [`${prefix}afiche`]: shellVisit(withParams(user, `${kind}<@@>${ad}`)),
  [`${prefix}add`]: shellVisit(withParams(user, `${kind}<@@>new`)),
  [`${prefix}addFoto`]: ownAd({ ...user, session: firstStep }, kind, 'e'),
  [`${prefix}addFotoUP`]: windowVisit(withParams(user, `${kind}<@@>1<@@>1<@@>vide`)),
  [`${prefix}addFotoUPP`]: windowVisit(withParams(user, `${kind}<@@>1<@@>1<@@>vide`)),
  [`${prefix}myarticle_e`]: shellVisit(user),
  [`${prefix}myarticle_n`]: shellVisit(user),
  [`${prefix}myarticle_y`]: shellVisit(user),
  [`${prefix}myarticle_afiche`]: ownAd(user, kind, 'e'),
  [`${prefix}myarticle_EditTxt`]: ownAd(user, kind, 'e'),
  [`${prefix}myarticle_EditFoto`]: ownAd(user, kind, 'e'),
})

const sale = 'HomeAplication_Anonnce_bonne_occasion_p1'
const ownSale = 'HomeAplication_p4-DerirIriverivArticle_myarticle_afiche'

// The same screens exist in other places, with another bar at the top. One place for each kind of ad is enough here.
export default {
  HomeAplication_Anonnce__DERIRIRIVERIV_JOBESTAGE_p1: shellVisit(advertiser),
  ...adScreens({ user: advertiser, kind: 'DERIRIRIVERIV', home: sale, prefix: `${sale}-`, ad: '502' }),
  [`${sale}-myarticle_yne`]: shellVisit(advertiser),
  HomeAplication_Anonnce_jobe_stage_p1: shellVisit(advertiser),
  HomeAplication_p4: shellVisit(dentist),
  [ownSale]: ownAd(dentist, 'DERIRIRIVERIV', 'y'),
  ...adScreens({
    user: dentist,
    kind: 'JOBESTAGE',
    home: 'HomeAplication_p7',
    prefix: 'HomeAplication_p7-JobeStageArticle_',
    ad: '603',
  }),
} satisfies Visits
