// The orders of the user and, depending on their rights, of colleagues.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { lazyCardList } from '../core/lists/longList'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { isSaving, refreshOnResume } from '../core/request/refresh'
import { redrawScreen } from '../core/screen'
import { mainWindow } from '../core/shell'
import { isExpanded, orderCard } from './orderCard'
import { notifiedOrderId } from './screenParams'
import { ordersScreenRights, storeScreens } from './screens'
import { fetchOrders, type LazyOrder } from './sentOrder'
import { defineStoreScreen, emptyStoreListMessage } from './storeScreen'

let orders: LazyOrder[] = []

const showOrders = (fetched: LazyOrder[]) => {
  orders = fetched
  redrawScreen()
}

const refreshOrders = async (onFailure: () => void) => {
  const fetched = await fetchOrders({ fallback: onFailure })
  // Don't update the list while an order is being cancelled: new orders would move the busy button, and the screen
  // reloads afterwards anyway.
  if (!isSaving()) showOrders(fetched)
}

const loadOrders = async (): Promise<void> => {
  showOrders(await fetchOrders())
  // The user opens the app again when the courier arrives. By then, the list has to show the button that confirms the delivery.
  refreshOnResume(refreshOrders)
  const notifiedId = notifiedOrderId()
  const isMissing = notifiedId !== undefined && !orders.some(readOrder => readOrder().id === notifiedId)
  // The order may belong to another of the user's accounts.
  if (isMissing) mainWindow().offerOtherAccount?.()
}

const emptyListHint = {
  fr: 'Suivez ici vos commandes dans la boutique.',
  ar: 'تابع هنا الطلبات المرسلة إلى المتجر.',
  en: 'Follow your orders from the store here.',
}

export default defineStoreScreen({
  name: storeScreens.orders,
  title: () => Lang_txt[txt.sentOrders],
  slidesIn: false,
  rights: ordersScreenRights,
  // The user can still follow their orders after the account has lost access to the store.
  guards: [],
  load: loadOrders,
  onFirstRender: enablePullToRefresh,
  view: () =>
    orders.length
      ? lazyCardList(orders, (readOrder, index) => orderCard(readOrder(), index), {
          rerenderOnChangeOf: readOrder => isExpanded(readOrder()),
        })
      : emptyStoreListMessage(Lang_txt[txt.noResults], emptyListHint),
})

// Exported under the name that the platform's documentation uses.
export { loadOrders as function_AutoLoding_STORS }
