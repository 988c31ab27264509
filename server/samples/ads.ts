// The sample ads: their authors, their states and their details.
import { type AdKind, everywhere } from '../../src/core/wire/ads'
import { itemState } from '../../src/core/wire/items'
import { isPracticeOrLaboratory } from '../../src/core/wire/professions'
import { isAdvertiserAccount, jobKind, lifetimeMs, type StoredAd, secondHandKind } from '../answers/ads'
import { photoSlots } from '../answers/items'
import { dayMs } from '../dates'
import { firstUserId, guestId } from '../people'
import { goodsImageUrl } from '../web/goods'
import { type AdText, jobAds, secondHandAds } from './adTexts'
import { samplePeople } from './people'

/** The sample users with each of their accounts that can publish ads, except guests. */
const findPossibleAuthors = () => {
  const { accounts, links } = samplePeople()
  const publishers = accounts.filter(account => isPracticeOrLaboratory(account.kind) || isAdvertiserAccount(account))
  return links.flatMap(({ user, account: accountId }) => {
    const account = publishers.find(({ id }) => id === accountId)
    return account && user !== guestId ? [{ user, account }] : []
  })
}

/** Returns a function that returns one item after the other, and begins again at the end. */
const takeTurns = <T>(items: T[]) => {
  let count = 0
  return () => items[count++ % items.length]!
}

/** The first sample user has ads in all states, in each of their accounts. */
const ownStates = [itemState.published, itemState.inReview, itemState.draft, itemState.published]

/** Some ads have only one way to contact the author, and some are for all cities. */
const cases: Partial<StoredAd>[] = [{}, { phone: '' }, {}, { whatsapp: '' }, { city: everywhere }]

const createAds = (kind: AdKind, texts: AdText[], firstId: number) => {
  const authors = findPossibleAuthors()
  const ownAccounts = authors.filter(({ user }) => user === firstUserId)
  const nextOwnAuthor = takeTurns(ownStates.flatMap(state => ownAccounts.map(author => ({ ...author, state }))))
  const nextOtherAuthor = takeTurns(authors.filter(({ user }) => user !== firstUserId))
  const nextCase = takeTurns(cases)
  return texts.map(([title, figure, picture, description = ''], index): StoredAd => {
    // Every third ad belongs to the first sample user.
    const isOwn = index % 3 === 0
    const { user, account, state } = isOwn ? nextOwnAuthor() : { ...nextOtherAuthor(), state: itemState.published }
    const [phone = ''] = account.phones
    // The ads are up to 27 days old, because they expire after 30 days.
    const at = Date.now() - (index * 27 * dayMs) / texts.length
    return {
      id: `${firstId + index}`,
      kind,
      user,
      account: account.id,
      state,
      title,
      figure,
      description,
      photos: photoSlots(picture ? [goodsImageUrl(picture, 1), goodsImageUrl(picture, 2)] : []),
      phone,
      // In the international format, +212 replaces the first 0 of a Moroccan number.
      whatsapp: `+212${phone.slice(1)}`,
      city: account.city,
      at,
      end: at + lifetimeMs,
      views: 0,
      ...nextCase(),
    }
  })
}

interface AdData {
  /** The ads of both kinds, in all states. */
  all: StoredAd[]
  /** The blocked sections: "JOBESTAGE" for all users, or "JOBESTAGE 1" for the user with the id 1. */
  blocked: string[]
}

export const sampleAds = (): AdData => ({
  all: [
    ...createAds(secondHandKind, secondHandAds, 501),
    // Each job ad appears three times, so that the list has several pages.
    ...createAds(jobKind, [...jobAds, ...jobAds, ...jobAds], 601),
  ],
  blocked: [],
})
