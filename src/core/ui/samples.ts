// Shows most controls and their states to developers, at /samples.html. The built app doesn't include this page.
import { html, render } from 'lit-html'
import { persistent } from '../storage/stores'
import { outcomes } from '../wire/codec'
import { createAdvertisement } from './advertisement'
import { openDialog } from './dialog'
import { icons } from './icons'
import * as ui from './index'
import { photoGallery } from './photoGallery'
import { openAlert, showMessage } from './popup'
import { onlineStoreMenuButtons } from './storeMenuButtons'

const texts = {
  fr: {
    title: 'Laboratoires',
    person: 'Le docteur Amrani',
    note: 'Code PIN requis',
    city: 'Casablanca',
    field: 'Quartier',
    long: 'Votre appareil n’est pas connecté aux services pour le moment. Nous réessayons automatiquement.',
    empty: 'Aucun élément à afficher',
    go: 'Continuer',
    agree: 'J’accepte la',
    terms: 'Charte générale d’utilisation',
    tabs: ['Laboratoires', 'Boutique', 'Plus'],
    wrong: 'Code erroné. Il vous reste 2 essais.',
  },
  ar: {
    title: 'المختبرات',
    person: 'الدكتور العمراني',
    note: 'رمز PIN مطلوب',
    city: 'الدار البيضاء',
    field: 'الحي',
    long: 'جهازك غير متصل بالخدمات في الوقت الحالي. سنعيد المحاولة تلقائيًا بعد لحظات.',
    empty: 'لا يوجد عنصر لعرضه',
    go: 'متابعة',
    agree: 'أوافق على',
    terms: 'الشروط والأحكام العامة',
    tabs: ['المختبرات', 'المتجر', 'المزيد'],
    wrong: 'الرمز خاطئ. بقيت لك محاولتان.',
  },
  en: {
    title: 'Laboratories',
    person: 'Doctor Amrani',
    note: 'PIN required',
    city: 'Casablanca',
    field: 'District',
    long: 'Your device is not connected to the services at the moment. We are trying again.',
    empty: 'There is no item to display',
    go: 'Continue',
    agree: 'I accept the',
    terms: 'General Terms and Conditions',
    tabs: ['Laboratories', 'Store', 'More'],
    wrong: 'Wrong code. You have 2 attempts left.',
  },
}

type Language = keyof typeof texts

const parameters = new URLSearchParams(location.search)
const root = document.documentElement
root.dataset.theme = parameters.get('theme') ?? 'divor'
root.lang = persistent.language = parameters.get('lang') ?? 'fr'

const state = {
  isSwitchOn: true,
  isOutcomeSwitchOn: true,
  hasAgreed: true,
  city: '1',
  selectedTab: 1,
  isCodeWrong: false,
  actionCount: 0,
}

const reloadWith = (parameter: string, value: string) => {
  parameters.set(parameter, value)
  location.search = parameters.toString()
}

const doNothing = () => {}
const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

const endWith = (outcome: ui.Outcome) => async () => {
  setState({ actionCount: state.actionCount + 1 })
  await wait(1200)
  return outcome
}

const openAdvertisement = (title: string, content: string, actionLabel: string) => {
  const close = () => popup.close()
  const { popup } = createAdvertisement({ kind: 'txte', title, content, actionLabel, onAction: close, onClose: close })
  openDialog(popup)
}

const tones = ['teal', 'orange', 'violet', 'pink', 'blue', 'olive', 'red', 'green', 'grey'] as const

const view = (text: (typeof texts)[Language]) => html`
  ${ui.pageHeader(text.title, {
    back: doNothing,
    subtitle: text.city,
    actions: [
      ui.iconButton('phone', 'Call', doNothing, { unavailable: true }),
      ui.iconButton('search', 'Search', doNothing),
      ui.iconButton('bell', 'Notifications', doNothing, { count: 3 }),
    ],
  })}
  ${ui.segmentedControl({
    id: 'theme',
    label: 'Theme',
    value: root.dataset.theme,
    options: [
      { value: 'divor', label: 'divor' },
      { value: 'black', label: 'black' },
    ],
    onChange: value => reloadWith('theme', value),
  })}
  ${ui.segmentedControl({
    id: 'language',
    label: 'Language',
    value: root.lang,
    options: [
      { value: 'fr', label: 'Français' },
      { value: 'ar', label: 'العربية' },
      { value: 'en', label: 'English' },
    ],
    onChange: value => reloadWith('lang', value),
  })}

  ${ui.tabBar(
    text.tabs.map((label, index) => ({
      id: `idgoto_p${index}`,
      label,
      active: state.selectedTab === index,
      onTap: () => setState({ selectedTab: index }),
    })),
  )}
  ${ui.tabBar(
    [
      { id: 'list', icon: 'list', label: 'List', active: true, onTap: doNothing },
      { id: 'add', icon: 'plus', label: 'Add', unavailable: true, onTap: doNothing },
    ],
    { id: 'icon_tabs', label: 'Icons' },
  )}
  ${ui.tabBar(
    [
      { id: 'people', icon: 'users', label: 'People', active: true, onTap: doNothing },
      { id: 'new_person', icon: 'user-plus', label: 'New person', onTap: doNothing },
    ],
    { id: 'worded_tabs', label: 'Words', labelsBelow: true },
  )}
  ${onlineStoreMenuButtons([
    { id: 'afiche_history', icon: 'history', label: 'History', onTap: doNothing },
    { id: 'afiche_Favorite', icon: 'heart', label: 'Favourites', active: true, onTap: doNothing },
    { id: 'afiche_Panier', icon: 'cart', label: 'Cart', badge: '+9', onTap: doNothing },
  ])}

  ${ui.tileGrid([
    ui.tile({ icon: 'microscope', label: text.tabs[0], onTap: doNothing }),
    ui.tile({ icon: 'store', label: text.tabs[1], badge: 2, onTap: doNothing }),
    ui.tile({ icon: 'img/plus/lab.png', label: text.tabs[0], onTap: doNothing }),
    ui.tile({ icon: 'briefcase', label: text.city, onTap: doNothing }),
  ])}

  ${ui.card(
    ui.row({
      leading: ui.avatar(text.person, '', 'orange'),
      title: text.person,
      text: text.note,
      onTap: doNothing,
      trailing: ui.icon('lock', 20),
    }),
  )}
  ${ui.card([
    ui.row({ leading: 'pin', title: text.city, text: text.field, onTap: doNothing }),
    ui.row({ leading: 'smile', tone: 'violet', title: text.title, trailing: ui.priceWithDiscount(600, 'DH', 50) }),
    ui.row({ title: text.title, text: text.note, trailing: ui.priceWithDiscount(450, 'DH') }),
    ui.row({ leading: ui.avatar(''), title: text.person, trailing: ui.badge('4,8', 'orange') }),
  ])}
  ${ui.card(
    ui.switchControl({
      id: 'switch',
      label: text.title,
      checked: state.isSwitchOn,
      onChange: isSwitchOn => setState({ isSwitchOn }),
    }),
  )}

  ${ui.card(
    ui.switchWithStatus({
      label: html`<strong>${text.title}</strong>`,
      isOn: state.isOutcomeSwitchOn,
      action: endWith(outcomes.done),
      onDone: () => setState({ isOutcomeSwitchOn: !state.isOutcomeSwitchOn }),
    }),
  )}

  ${ui.field({ id: 'typed', label: text.field, placeholder: text.city, icon: 'pin' })}
  ${ui.field({ id: 'filled', label: text.field, value: text.city, hint: text.note })}
  ${ui.field({ id: 'refused', label: text.field, value: text.city, error: text.wrong })}
  ${ui.field({ id: 'fixed', label: text.field, value: text.city, readonly: true })}
  ${ui.field({ id: 'long', label: text.title, value: text.long, multiline: true })}
  ${ui.select({
    id: 'city',
    label: text.city,
    icon: 'globe',
    value: state.city,
    options: [
      { value: '1', label: text.city },
      { value: '2', label: text.title },
    ],
    onChange: city => setState({ city }),
  })}
  ${ui.card([
    ui.checkbox({
      id: 'terms',
      label: html`${text.agree} <a href="#terms">${text.terms}</a>`,
      checked: state.hasAgreed,
      onChange: hasAgreed => setState({ hasAgreed }),
    }),
    ui.checkbox({ id: 'unticked', label: text.long }),
  ])}
  <div class="direction_rtl">
    ${ui.card(ui.checkbox({ id: 'rtl_terms', label: texts.ar.long, checked: true }))}
    ${ui.notice(texts.ar.long, 'orange', { title: texts.ar.title })}
  </div>
  ${ui.codeInput({
    id: 'code',
    length: 6,
    secret: true,
    error: state.isCodeWrong && text.wrong,
    onComplete: () => setState({ isCodeWrong: true }),
  })}
  ${ui.codeInput({ id: 'code4', length: 4, onComplete: doNothing })}

  ${ui.button(text.go, doNothing)}
  ${ui.button(text.go, doNothing, { kind: 'secondary', icon: 'plus' })}
  ${ui.button(text.go, doNothing, { kind: 'quiet' })}
  ${ui.button(text.go, doNothing, { kind: 'danger', icon: 'trash' })}
  ${ui.button(text.go, doNothing, { disabled: true })}
  ${([outcomes.done, outcomes.refused, ui.errorOutcome, outcomes.nothingToDo] as const).map(outcome =>
    ui.buttonWithStatus(`${text.go} (${outcome})`, endWith(outcome), {
      kind: outcome === outcomes.refused ? 'secondary' : 'primary',
    }),
  )}

  <p>${ui.badge(`Actions: ${state.actionCount}`)} ${tones.map(tone => html`${ui.badge(text.note, tone)} `)}</p>
  ${ui.notice(text.long, 'teal', { title: text.title })} ${ui.notice(text.long, 'orange')} ${ui.notice(text.wrong, 'red')}
  ${ui.notice(text.note, 'green')} ${ui.card([ui.progressBar(3, 5, text.note), html`<p>${ui.starRating(4)}</p>`])}

  ${photoGallery({ name: text.title, pictures: ['img/webp/Maintenance.webp', 'img/webp/server-error.webp'] })}
  ${photoGallery({ name: text.title, pictures: [] })}
  ${ui.productGrid([
    html`<button type="button">${ui.productTile({ picture: 'img/webp/Maintenance.webp', name: text.long, note: text.note, price: ui.priceWithDiscount(120, 'DH', 20) })}</button>`,
    html`<button type="button">${ui.productTile({ picture: '', name: text.title, price: ui.priceWithDiscount(45, 'DH') })}</button>`,
  ])}
  ${ui.card(
    ui.labelledValueList([
      { label: text.city, value: 'Casablanca' },
      { label: text.title, value: text.long },
    ]),
  )}

  ${ui.card(ui.emptyState(text.empty))} ${ui.card(ui.loadingMessage())}

  ${ui.button('tell', () => openAlert('N° 4471'), { id: 'tell_open', kind: 'secondary' })}
  ${(['warning', 'settingsChange', 'missingInformation'] as const).map(kind =>
    ui.button(kind, () => showMessage(kind, text.long, { closesOnTap: true }), { kind: 'secondary' }),
  )}
  ${ui.button('txtepub_parent_txte', () => openAdvertisement(text.title, text.long, text.go), { id: 'ad_open', kind: 'secondary' })}

  ${ui.card(
    html`<ul class="sample_icons">${Object.keys(icons).map(name => html`<li>${ui.icon(name as ui.IconName, 24)} ${name}</li>`)}</ul>`,
  )}
  <style>
    .sample_icons { display: grid; grid-template-columns: repeat(auto-fill, minmax(92px, 1fr)); gap: 16px 8px; margin: 0; padding: 0; list-style: none; font-size: 12px; text-align: center }
    .sample_icons svg { display: block; margin: 0 auto 4px }
  </style>`

const draw = () =>
  render(view(texts[root.lang as Language] ?? texts.fr), document.getElementById('AllPage') as HTMLElement)

const setState = (change: Partial<typeof state>) => {
  Object.assign(state, change)
  draw()
}

draw()
