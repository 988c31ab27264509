// What sums a laboratory up for a practice, and leads on to its photos, its week, its place and its phone.
import { html, nothing } from 'lit-html'
import { laboratoryCardKey } from '../core/storage/keys'
import './laboratory.css'
import { type AccountScreen, accountScreen, openAccountScreen } from '../core/account'
import { goBack } from '../core/back'
import { openExternalPage } from '../core/device/links'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { hasAnyRight, permissions } from '../core/rights'
import { shell } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import { card, type IconName, icon, pageHeader, row } from '../core/ui'
import { mapLabel } from '../core/ui/mapLabel'
import type { Decoded } from '../core/wire/codec'
import { laboratoryCard } from '../core/wire/laboratories'
import { laboratoryRights } from '../core/wire/rights'

type About = Decoded<typeof laboratoryCard>

const mapPage = (position: string) =>
  `https://www.google.com/maps/place/${encodeURIComponent(position).replace('%2C', ',')}`

const way = (name: IconName, label: unknown, onTap: () => void, isHere = false) => html`
  <button type="button" aria-current=${isHere ? 'page' : nothing} @click=${onTap}><span class="lead tone_teal">${icon(name)}</span> <span>${label}</span></button>`

export const infoCard = (id: string, { position, phone, manager, address }: About) => {
  const wayTo = (part: AccountScreen, name: IconName, label: string) => {
    const open = () => {
      persistent.viewedLaboratoryId = id
      openAccountScreen(part)
    }
    return way(name, label, open, window.location.search.endsWith(part))
  }
  return card(
    [
      row({ leading: 'pin', title: manager, text: address }),
      html`
        <div class="laboratory_ways fours">
          <div>
            ${wayTo(accountScreen.gallery, 'images', Lang_txt[txt.gallery])} ${wayTo(accountScreen.workingHours, 'clock', Lang_txt[txt.workingHours])}
          </div>
          <div ?hidden=${!position && !phone}>
            ${position ? way('map', mapLabel(), () => openExternalPage(mapPage(position))) : nothing}
            ${phone ? way('phone', Lang_txt_G[txtG.phone], () => shell().phonecall_globalfonction(phone)) : nothing}
          </div>
        </div>`,
    ],
    { class: 'laboratory_card' },
  )
}

/** Whether the person may see more of a laboratory than its name. */
export const maySeeDetails = () => hasAnyRight(permissions(), laboratoryRights.seeDetails)

/** The laboratory that a practice looks at. Its card is what the practice's list left. */
export const viewedLaboratory = () => {
  const id = persistent.viewedLaboratoryId
  const stored = session[laboratoryCardKey(id)]
  return { id, about: stored ? laboratoryCard.read(stored) : undefined }
}

/** The top of a page about the laboratory that a practice looks at. */
export const laboratoryHead = (title: string) => {
  const { id, about } = viewedLaboratory()
  return [pageHeader(title, { back: goBack, subtitle: about?.name }), about ? infoCard(id, about) : nothing]
}
