// The points that a staff member has collected by buying for the account.
import { html } from 'lit-html'
import './shell.css'
import { currencySymbol } from '../core/account'
import { goBack } from '../core/back'
import { formatCount } from '../core/formats/counts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { clearListCache } from '../core/lists/listCache'
import { ask } from '../core/request/ask'
import { defineScreen, requireSectionAccess } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { card, heroCard, pageHeader, row } from '../core/ui'
import { loyaltyConfigCodec } from '../core/wire/configuration'
import { loyaltyBalanceCodec, POINTSFIDELIO } from '../core/wire/shell'

const none = { ...loyaltyBalanceCodec.read(''), SoldMax: '0', Solde_actuel: '0', Solde_reserve: '0' }
let points: typeof none | undefined

/** What is being turned into money: an amount in the currency once it is under way, in points while it is reviewed. */
const conversion = () => {
  if (!points) return Lang_txt[txt.verificationInProgress]
  if (Number(points.Solde_transfere) === 0) return Lang_txt[txt.noConversion]
  const [kind, amount = ''] = points.Solde_transfere.split('-')
  return kind === 's'
    ? html`${Lang_txt[txt.conversionInProgress]} <bdi>${amount}&nbsp;${currencySymbol()}</bdi>`
    : `${Lang_txt[txt.conversionUnderReview]} ${formatCount(amount, Lang_txt[txt.points])}`
}

const inPoints = (amount = '') => html`<strong>${amount && formatCount(amount, Lang_txt[txt.points])}</strong>`

export default defineScreen({
  window: 'framed',
  guards: [
    requireSectionAccess(() => loyaltyConfigCodec.read(persistent.loyaltyConfig).Afiche === 'y', {
      rendersMeanwhile: true,
    }),
  ],
  load: async () => {
    clearListCache()
    points = (await ask(POINTSFIDELIO, () => ({}), { otherCode: 'leaveAccount' })).record ?? none
  },
  view: () => html`
    ${pageHeader(Lang_txt[txt.loyaltyPoints], { back: goBack })}
    ${heroCard(html`<p>${Lang_txt[txt.currentBalance]}</p><h1 class="points" aria-live="polite">${points?.Solde_actuel ?? '…'}</h1>`)}
    ${card(row({ leading: 'wallet', title: Lang_txt[txt.reservedBalance], trailing: inPoints(points?.Solde_reserve) }))}
    ${card([
      row({ leading: 'refresh', tone: 'violet', title: Lang_txt[txt.transfers], text: conversion() }),
      row({
        leading: 'award',
        tone: 'orange',
        title: Lang_txt[txt.conversionCap],
        trailing: inPoints(points?.SoldMax),
      }),
    ])}`,
})
