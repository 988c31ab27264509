// No network. A practice can read a laboratory's catalogue meanwhile, as it was last seen.
import { html, nothing } from 'lit-html'
import { currentAccount, isGuest, practiceKinds } from '../core/account'
import { Function_checkConnection1, onOnline } from '../core/device/network'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import { GoLastPage, reopen } from '../core/navigation'
import { screen } from '../core/screen'
import { granted, permissions } from '../core/staff'
import { persistent, session } from '../core/stores'
import { card, emptyState, price, row, select } from '../core/ui'
import { list, optional, record } from '../core/wire/forms'
import { statusPage } from './statusPage'

const laboratories = list('<__>', record('<_>', 'id', 'name', 'picture', 'city', 'district', 'position', 'manager'))
const chosenLaboratory = record('@', 'id', 'name')
const classes = list('<__>', record('<_>', 'id', 'name'))
const products = list('<__>', record('<_>', 'id', 'classId', 'name', 'description', 'photo', 'price', 'discount'))

/** The longest name that leaves room for a description. */
const shortName = 30

/** The app draws the usual classes only. */
const hide = ({ target }: Event) => (target as HTMLElement).remove()

const catalogue = (laboratory: string) => {
  const sections = classes.read(persistent[`BacUp_listOfline_DataRETURNclass_${laboratory}`] ?? '')
  const all = products.read(persistent[`BacUp_listOfline_DataRETURNproduits_${laboratory}`] ?? '')
  if (sections.length === 0 || all.length === 0) return emptyState(Lang_txt_G[208])
  // What the person may not see online stays hidden offline.
  const shown = granted(permissions(), 'spoplaboMenuproduits_AfichPrixLabo')
  return sections.map(({ id, name }) =>
    card(html`
      <h2 class="offline_class">
        <img src="/photo/class/${encodeURIComponent(name)}.png" alt="" width="40" height="40" @error=${hide}> ${name}
      </h2>
      ${all
        .filter(({ classId }) => classId === id)
        .map(product =>
          row({
            title: product.name,
            text: product.name.length <= shortName ? product.description : undefined,
            trail: shown ? price(product.price, 'DHs', product.discount) : '****',
          }),
        )}`),
  )
}

const function_AutoLoding_sessionStorage = (choice: string) => {
  if (!choice) return
  session.PAGE_AUTOLODING = choice
  reopen(200)
}

const offlineCatalogue = () => {
  const all = laboratories.read(persistent.BacUp_listOfline_DataRETURNlabo)
  if (all.length === 0) return html`<div>${emptyState(html`${Lang_txt_G[207]}<br>${Lang_txt_G[208]}`)}</div>`
  const choice = session.PAGE_AUTOLODING || optional.read(persistent.BacUp_listOfline_DataRETURNlabodifo)
  const chosen = chosenLaboratory.read(choice)
  const details = all.find(({ id }) => id === chosen.id)
  const options = [
    ...(choice ? [{ value: choice, label: chosen.name }] : []),
    ...all.filter(({ id }) => id !== chosen.id).map(({ id, name }) => ({ value: `${id}@${name}`, label: name })),
  ]
  return html`
    <div>
      ${select({
        id: 'list_laboratoire',
        label: Lang_txt[2],
        placeholder: choice ? undefined : Lang_txt_G[7],
        options,
        value: choice,
        onChange: function_AutoLoding_sessionStorage,
      })}
      <div class="offline_laboratory">
        ${details && row({ lead: 'user', title: details.manager, text: `${details.city} ( ${details.district} )` })}
      </div>
      ${catalogue(chosen.id)}
    </div>`
}

const mayRead = () => !isGuest() && practiceKinds.includes(currentAccount().kind)

export default screen({
  window: 'whole',
  section: 3,
  tables: 'both',
  offline: () => {},
  view: () => html`
    ${statusPage({
      title: Lang_txt_G[14],
      picture: 'img/webp/offline.webp',
      message: Lang_txt_G[118],
      lines: [Lang_txt_G[119], Lang_txt_G[120]],
      short: mayRead(),
    })}
    ${mayRead() ? offlineCatalogue() : nothing}`,
  bind: async () => {
    onOnline(GoLastPage)
    // The network may have come back while this screen was opening.
    if ((await Function_checkConnection1()) !== 'off') GoLastPage()
  },
})
