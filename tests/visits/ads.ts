import type { Platform } from '../../server/platform'
import type { ItemState } from '../../src/core/wire/items'
import { shellVisit, type Visits, windowVisit } from './visit'

type Kind = 'DERIRIRIVERIV' | 'JOBESTAGE'

const advertiser = { kind: 'bonne_occasion' }
const dentist = { kind: 'chirurgien_dentiste' }

interface Who {
  kind: string
  session?: Record<string, string>
}

const having = ({ kind, session }: Who, handed: string) => ({ kind, session: { ...session, PAGE_TempValue: handed } })

/** What the first step of a job ad leaves for the second. */
const firstStep = { temp1_page: 'Emploi<@>4<@>1', temp2_page: 'Assistante dentaire à plein temps, débutante acceptée' }

/** The person's own ad, number 1, in the state that the screen is for. */
const ownAd = (who: Who, kind: Kind, state: ItemState, visit = shellVisit) =>
  visit(having(who, `${kind}<@@>1`), ({ world }: Platform) => {
    const account = world.accounts.find(({ kind }) => kind === who.kind)?.id ?? ''
    const pictures = ({ photos }: { photos: string[] }) => photos.filter(Boolean).length
    const [ad] = world.ads.all.filter(ad => ad.kind === kind).sort((one, other) => pictures(other) - pictures(one))
    Object.assign(ad as object, { id: '1', account, user: '1', state })
  })

/** The screens of one kind of ads in one place. */
const places = (who: Who, kind: Kind, home: string, base: string, ad: string): Visits => ({
  [home]: shellVisit(who),
  [`${base}afiche`]: shellVisit(having(who, `${kind}<@@>${ad}`)),
  [`${base}add`]: shellVisit(having(who, `${kind}<@@>new`)),
  [`${base}addFoto`]: ownAd({ ...who, session: firstStep }, kind, 'e'),
  [`${base}addFotoUP`]: windowVisit(having(who, `${kind}<@@>1<@@>1<@@>vide`)),
  [`${base}addFotoUPP`]: windowVisit(having(who, `${kind}<@@>1<@@>1<@@>vide`)),
  [`${base}myarticle_e`]: shellVisit(who),
  [`${base}myarticle_n`]: shellVisit(who),
  [`${base}myarticle_y`]: shellVisit(who),
  [`${base}myarticle_afiche`]: ownAd(who, kind, 'e'),
  [`${base}myarticle_EditTxt`]: ownAd(who, kind, 'e'),
  [`${base}myarticle_EditFoto`]: ownAd(who, kind, 'e'),
})

const sale = 'HomeAplication_Anonnce_bonne_occasion_p1'
const ownSale = 'HomeAplication_p4-DerirIriverivArticle_myarticle_afiche'

// The other two places show the same with another bar on top.
export default {
  HomeAplication_Anonnce__DERIRIRIVERIV_JOBESTAGE_p1: shellVisit(advertiser),
  ...places(advertiser, 'DERIRIRIVERIV', sale, `${sale}-`, '502'),
  [`${sale}-myarticle_yne`]: shellVisit(advertiser),
  HomeAplication_Anonnce_jobe_stage_p1: shellVisit(advertiser),
  HomeAplication_p4: shellVisit(dentist),
  [ownSale]: ownAd(dentist, 'DERIRIRIVERIV', 'y'),
  ...places(dentist, 'JOBESTAGE', 'HomeAplication_p7', 'HomeAplication_p7-JobeStageArticle_', '603'),
} satisfies Visits
