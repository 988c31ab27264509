// The list of the laboratories in a city. Selecting one opens its catalogue.
import { html, nothing } from 'lit-html'
import { joinNonEmpty } from '../core/formats/strings'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { switchToLaboratory } from '../core/lists/laboratorySelect'
import { lazyCardList } from '../core/lists/longList'
import { avatar, badge, card, emptyState, icon, row } from '../core/ui'
import type { LaboratoriesResponse, Laboratory } from '../core/wire/laboratories'

export const noLaboratories = () => emptyState(Lang_txt[txt.noLaboratories], 'img/plus/lab.png')

const laboratoryPicture = ({ name, picture, star }: Laboratory) => html`
  <span class="laboratory_picture">
    ${avatar(name, picture)} ${star ? html`<span class="laboratory_star">${icon('star', 16)}</span>` : nothing}
  </span>`

const laboratoryCard = (laboratory: Laboratory) => {
  const { name, city, district, phone, whatsapp } = laboratory
  return card(
    row({
      leading: laboratoryPicture(laboratory),
      title: name,
      text: html`${joinNonEmpty(' / ', city, district)}<br>${joinNonEmpty(' / ', phone, whatsapp)}
        <span class="laboratory_more">${Lang_txt[txt.viewProducts]}</span>`,
      onTap: () => switchToLaboratory(laboratory),
    }),
  )
}

const emptyLaboratoryCard = ({ name, picture, city, district, phone }: Laboratory) => {
  const phoneLine = phone ? [phone, html`<br>`] : nothing
  return card(
    row({
      leading: avatar(name, picture),
      title: name,
      text: html`${joinNonEmpty(' / ', city, district)}<br>${phoneLine}${badge(Lang_txt[txt.noProductsFound], 'red')}`,
    }),
  )
}

export const cityLaboratoryList = ({ laboratories, laboratoriesWithoutProducts }: LaboratoriesResponse) => {
  const all = [...laboratories, ...laboratoriesWithoutProducts]
  if (all.length === 0) return noLaboratories()
  return lazyCardList(all, (laboratory, index) => {
    const hasProducts = index < laboratories.length
    return hasProducts ? laboratoryCard(laboratory) : emptyLaboratoryCard(laboratory)
  })
}
