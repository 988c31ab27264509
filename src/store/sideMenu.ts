// The store's side menu: orders, favourites and cart.
import type { TemplateResult } from 'lit-html'
import { isGuest } from '../core/account'
import { openFromHere } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { granted, permissions } from '../core/rights'
import { persistent } from '../core/storage/stores'
import { type StoreButton, storeBar } from '../core/ui/storeBar'
import type { ScreenName } from '../core/wire/screenNames'

const storeScreens = {
  HistoryListCommand: 'HomeAplication_p2_HistoryListCommand',
  Favorite: 'HomeAplication_p2_Favorite',
  Panier: 'HomeAplication_p2_Panier',
} as const satisfies Record<string, ScreenName>

const function_MENU3_GO = (target: keyof typeof storeScreens) =>
  openFromHere(storeScreens[target], { in: 'content', after: 400 })

/** As far as the person may see it. Guests have no such menu. */
export const function_MENU3 = (screen: ScreenName): TemplateResult | undefined => {
  if (isGuest()) return
  const rights = permissions()
  const inCart = Number(persistent.cartCount) || 0
  const button = ({ target, ...of }: Omit<StoreButton, 'onTap'> & { target: keyof typeof storeScreens }) => ({
    ...of,
    active: storeScreens[target] === screen,
    onTap: () => function_MENU3_GO(target),
  })
  return storeBar([
    button({
      target: 'HistoryListCommand',
      id: 'afiche_history',
      wrapperId: 'div_afiche_history',
      icon: 'history',
      label: Lang_txt[txt.sentOrders],
      hidden: !granted(
        rights,
        'spopvazuzozoduv_history_commandEncour',
        'spopvazuzozoduv_history_commandLast',
        'spopvazuzozoduv_panier',
      ),
    }),
    button({ target: 'Favorite', id: 'afiche_Favorite', icon: 'heart', label: Lang_txt[txt.favouritesList] }),
    button({
      target: 'Panier',
      id: 'afiche_Panier',
      wrapperId: 'div_afiche_Panier',
      icon: 'cart',
      label: Lang_txt[txt.cart],
      hidden: !granted(rights, 'spopvazuzozoduv_panier'),
      badge: inCart > 9 ? '+9' : inCart,
      badgeId: 'list_Panier_circle',
    }),
  ])
}
