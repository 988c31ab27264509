/*
 * Maps the store's screens to visits for a dentiste, from the product classes to the basket and
 * the orders. All use shellVisit except the delivery scan, which does the same steps by hand.
 */
import { open, signIn } from '../app'
import { shellVisit, type Visit, type Visits } from './visit'

const practice = { kind: 'dentiste' }

/** Scanning the courier's code for an order. The order's number is stored under a key without the usual prefix. */
const deliveryScan: Visit = async (page, platform, screen, appearance) => {
  // The order matters: session storage belongs to the page's origin, so signing in comes first,
  // and the screen can read the parameters only if they are stored before it opens.
  await signIn(page, platform, { ...practice, ...appearance })
  await page.evaluate(() => sessionStorage.setItem('PAGE_TempValue', 'VENTACHATLIVRAISON<@@>808'))
  await open(page, screen)
  return [page.mainFrame()]
}

export default {
  HomeAplication_p2: shellVisit(practice),
  HomeAplication_p2_class: shellVisit({
    ...practice,
    session: { STORS_info_classproduit: 'Hygiène et protection<@>1' },
  }),
  HomeAplication_p2_produit: shellVisit({ ...practice, session: { PAGE_TempValue: 'NOTIFICATION<@@>101' } }),
  HomeAplication_p2_Favorite: shellVisit(practice),
  HomeAplication_p2_Panier: shellVisit({
    ...practice,
    more: { STORS_Panier: '101,2,1012<@@>111,1,vide<@@>168,1,vide', STORS_PanierNBR: '3' },
  }),
  HomeAplication_p2_HistoryListCommand: shellVisit(practice),
  HomeAplication_p2_HistoryListCommand_QR: deliveryScan,
} satisfies Visits
