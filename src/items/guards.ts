// Decides who may open the screens of a publication.
import { type Guard, requireSectionAccess } from '../core/guards'
import { redirectDelayMs } from '../core/navigation'
import { requireScreenParams } from '../core/screenParams'
import { persistent, session } from '../core/storage/stores'
import { openSectionHome } from './navigation'
import type { Publication } from './publication'

/** In the screen parameters, these replace the item's kind if a notification or an advertisement leads to it. */
export const fromNotification = 'NOTIFICATION'
export const fromAdvertisement = 'ADS'

/** Marks the home screen as already open, because accounts without access to the section would otherwise have to sign in. */
const letHomeOpenWithoutAccess = ({ place }: Publication) => {
  session.contentScreen = place.homeScreen
}

/** Opens the section's home screen unless an item of this publication is selected, or an item from `otherSources`. */
export const requireSelectedItem = (publication: Publication, ...otherSources: string[]): Guard => {
  const openHome = () => openSectionHome(publication, redirectDelayMs)
  const requireItem = requireScreenParams([publication.kind.code, ...otherSources], openHome)
  return screenName => {
    // Nothing is selected, so `requireItem` opens the home screen.
    if (session.screenParams === '') letHomeOpenWithoutAccess(publication)
    return requireItem(screenName)
  }
}

/** Opens the sign-in screen if the account has no access to the section. Announcements have no such restriction. */
export const requireItemsSectionAccess = ({ kind }: Publication): Guard =>
  requireSectionAccess(() => !kind.sectionKey || persistent[kind.sectionKey] === 'y')
