// The points that a staff member has collected by buying for the account.
import { html } from 'lit-html'
import './shell.css'
import { currency } from '../core/account'
import { goBack } from '../core/back'
import { counted } from '../core/formats/counted'
import { Lang_txt } from '../core/langjs'
import { forgetList } from '../core/lists/listCache'
import { ask } from '../core/request/ask'
import { requireSectionAccess, screen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { card, hero, pageHead, row } from '../core/ui'
import { loyaltyConfigCodec } from '../core/wire/configuration'
import { loyaltyBalanceCodec, POINTSFIDELIO } from '../core/wire/shell'

const none = { ...loyaltyBalanceCodec.read(''), SoldMax: '0', Solde_actuel: '0', Solde_reserve: '0' }
let points: typeof none | undefined

/** What is being turned into money: an amount in the currency once it is under way, in points while it is reviewed. */
const conversion = () => {
  if (!points) return Lang_txt[115]
  if (Number(points.Solde_transfere) === 0) return Lang_txt[114]
  const [kind, amount = ''] = points.Solde_transfere.split('-')
  return kind === 's'
    ? html`${Lang_txt[116]} <bdi>${amount}&nbsp;${currency()}</bdi>`
    : `${Lang_txt[118]} ${counted(amount, Lang_txt[110])}`
}

const inPoints = (amount = '') => html`<strong>${amount && counted(amount, Lang_txt[110])}</strong>`

export default screen({
  window: 'framed',
  guards: [
    requireSectionAccess(() => loyaltyConfigCodec.read(persistent.POINTSFIDELIO_OP).Afiche === 'y', { soft: true }),
  ],
  load: async () => {
    forgetList()
    points = (await ask(POINTSFIDELIO, () => ({}), { otherCode: 'leaveAccount' })).record ?? none
  },
  view: () => html`
    ${pageHead(Lang_txt[109], { back: goBack })}
    ${hero(html`<p>${Lang_txt[112]}</p><h1 class="points" aria-live="polite">${points?.Solde_actuel ?? '…'}</h1>`)}
    ${card(row({ lead: 'wallet', title: Lang_txt[111], trail: inPoints(points?.Solde_reserve) }))}
    ${card([
      row({ lead: 'refresh', tone: 'violet', title: Lang_txt[113], text: conversion() }),
      row({ lead: 'award', tone: 'orange', title: Lang_txt[117], trail: inPoints(points?.SoldMax) }),
    ])}`,
})
