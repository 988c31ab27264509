// The laboratory whose gallery or working hours a practice is viewing.
import { nothing } from 'lit-html'
import './laboratory.css'
import { currentUserRights, hasAnyRight } from '../core/account/rights'
import { goBack } from '../core/back'
import { selectedLaboratory } from '../core/lists/laboratorySelect'
import { contactDetailsKey } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'
import { pageHeader } from '../core/ui'
import { optional } from '../core/wire/codec'
import { contactDetailsCodec } from '../core/wire/laboratories'
import { laboratoryRights } from '../core/wire/rights'
import { laboratoryInfoCard } from './laboratoryInfoCard'

/** Whether the user may see a laboratory's contact details, gallery and working hours. */
export const canSeeLaboratoryDetails = (): boolean => hasAnyRight(currentUserRights(), laboratoryRights.seeDetails)

/**
 * The link to the gallery or the working hours stores this id for all browser windows, and the list of laboratories clears it when
 * it opens in any of them. So read it only once. If it is gone after a reload, use the laboratory selected in this window.
 */
export const viewedLaboratoryId = persistent.viewedLaboratoryId || selectedLaboratory()?.id || ''

export const viewedLaboratoryHeader = (title: string): unknown[] => {
  // Undefined if the screen with the laboratory's catalogue hasn't stored them.
  const details = optional(contactDetailsCodec).read(session[contactDetailsKey(viewedLaboratoryId)] ?? '')
  return [
    pageHeader(title, { back: goBack, subtitle: details?.name }),
    details ? laboratoryInfoCard(viewedLaboratoryId, details) : nothing,
  ]
}
