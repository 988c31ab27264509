// The sections of the app that practices and laboratories open from their start screen.
import { appSections } from '../core/account/appSections'
import { currentAccount, currentAccountIdAndRole, isGuest } from '../core/account/currentAccount'
import { currentUserRights, hasAnyRight } from '../core/account/rights'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { persistent } from '../core/storage/stores'
import { loyaltyConfigCodec } from '../core/wire/configuration'
import { isPractice } from '../core/wire/professions'
import {
  appointmentRights,
  jobRights,
  type laboratoryRights,
  patientRights,
  secondHandRights,
  storeRights,
  supplierRights,
  tradeRights,
  unionRights,
} from '../core/wire/rights'

export interface HubSection {
  /** The suffix of the section's first screen, such as "p2" in `HomeAplication_p2`. */
  code: 'p2' | 'p3' | 'p4' | 'p5' | 'p6' | 'p7' | 'p8' | 'p11'
  /** The right that the user needs to enter the section. It is also the section's key in `appSections`. */
  enterRight: Exclude<keyof typeof appSections, typeof laboratoryRights.enter>
  /** Only needed if the section has another name on this screen. */
  label?: () => string
  /** A condition besides the right and the setting in `appSections`. */
  isAvailable?: () => boolean
}

const isUserOfPractice = () => !isGuest() && isPractice(currentAccount().kind)

const sections: HubSection[] = [
  { code: 'p2', enterRight: storeRights.enter, isAvailable: () => !isGuest() },
  { code: 'p8', enterRight: supplierRights.enter },
  {
    code: 'p11',
    enterRight: patientRights.enter,
    // This section depends on the appointments.
    isAvailable: () => isUserOfPractice() && persistent.hasAppointments === 'y',
  },
  { code: 'p5', enterRight: appointmentRights.enter, isAvailable: isUserOfPractice },
  { code: 'p4', enterRight: secondHandRights.enter },
  { code: 'p7', enterRight: jobRights.enter },
  { code: 'p6', enterRight: unionRights.enter, label: () => Lang_txt[txt.unions] },
  { code: 'p3', enterRight: tradeRights.enter },
]

export const availableSections = (rights: ReturnType<typeof currentUserRights>): HubSection[] =>
  sections.filter(({ enterRight, isAvailable = () => true }) => {
    const { enabledBy } = appSections[enterRight]
    const isEnabled = enabledBy === undefined || persistent[enabledBy] === 'y'
    return isEnabled && hasAnyRight(rights, enterRight) && isAvailable()
  })

/** Only staff members with access to the store collect points, not the administrator. */
export const canCollectPoints = (): boolean => {
  const isStaffMember = currentAccountIdAndRole().role === 'user'
  if (isGuest() || !isStaffMember) return false
  const canEnterStore = currentUserRights()[storeRights.enter] === 'y'
  const areLoyaltyPointsOn = loyaltyConfigCodec.read(persistent.loyaltyConfig).enabled === 'y'
  return canEnterStore && areLoyaltyPointsOn
}
