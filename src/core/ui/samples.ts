// Shows most controls and their states to developers, at /samples.html. The built app doesn't include this page.
import { html, render } from 'lit-html'
import { localized } from '../langjs'
import { persistent } from '../storage/stores'
import { outcomes } from '../wire/codec'
import { icons } from './icons'
import * as ui from './index'
import { photoGallery } from './photoGallery'
import { openAlert, showMessage } from './popup'

const parameters = new URLSearchParams(location.search)
document.documentElement.dataset.theme = parameters.get('theme') ?? 'divor'
document.documentElement.lang = persistent.language = parameters.get('lang') ?? 'fr'

const arabicText = 'جهازك غير متصل بالخدمات في الوقت الحالي. سنعيد المحاولة تلقائيًا بعد لحظات.'
const { name, text, error } = localized({
  fr: {
    name: 'Laboratoires',
    text: 'Votre appareil n’est pas connecté aux services pour le moment. Nous réessayons automatiquement.',
    error: 'Code erroné. Il vous reste 2 essais.',
  },
  ar: { name: 'المختبرات', text: arabicText, error: 'الرمز خاطئ. بقيت لك محاولتان.' },
  en: {
    name: 'Laboratories',
    text: 'Your device is not connected to the services at the moment. We are trying again.',
    error: 'Wrong code. You have 2 attempts left.',
  },
})

const state = { isSwitchOn: true, city: 'Rabat', selectedTab: 1, isCodeWrong: false, actionCount: 0 }

const setState = (change: Partial<typeof state>) => {
  Object.assign(state, change)
  draw()
}

const onTap = () => {}

const themesAndLanguages = () =>
  ['divor', 'black'].map(theme => {
    const links = ['fr', 'ar', 'en'].map(lang => html`<a href="?theme=${theme}&lang=${lang}">${lang}</a> `)
    return html`<p>${theme}: ${links}</p>`
  })

const navigation = () => [
  ui.pageHeader(name, {
    back: onTap,
    subtitle: 'Casablanca',
    actions: [
      ui.iconButton('phone', 'Call', onTap, { unavailable: true }),
      ui.iconButton('search', 'Search', onTap),
      ui.iconButton('bell', 'Notifications', onTap, { count: 3 }),
    ],
  }),
  ui.tabBar(
    [name, 'Store', 'More'].map((label, index) => ({
      id: `idgoto_p${index}`,
      label,
      active: state.selectedTab === index,
      onTap: () => setState({ selectedTab: index }),
    })),
  ),
  ui.tabBar(
    [
      { id: 'list', icon: 'list', label: 'List', active: true, onTap },
      { id: 'add', icon: 'plus', label: 'Add', unavailable: true, onTap },
    ],
    { id: 'icon_tabs', label: 'Icons' },
  ),
  ui.tabBar(
    [
      { id: 'people', icon: 'users', label: 'People', active: true, onTap },
      { id: 'new_person', icon: 'user-plus', label: 'New person', onTap },
    ],
    { id: 'worded_tabs', label: 'Words', labelsBelow: true },
  ),
  ui.tileGrid([
    ui.tile({ icon: 'microscope', label: name, onTap }),
    ui.tile({ icon: 'store', label: 'Store', badge: 2, onTap }),
    ui.tile({ icon: 'img/plus/lab.png', label: name, onTap }),
  ]),
]

const rows = () => [
  ui.card([
    ui.row({ leading: ui.avatar(), title: name, text, onTap, trailing: ui.icon('lock', 20) }),
    ui.row({ leading: 'pin', title: name, text, onTap }),
    ui.row({ leading: 'smile', tone: 'violet', title: name, trailing: ui.priceWithDiscount('600', '50') }),
    ui.row({ title: name, text, trailing: ui.priceWithDiscount('450') }),
    ui.row({ leading: ui.avatar(), title: name, trailing: ui.badge('4,8', 'orange') }),
  ]),
  ui.card(ui.labelledValueList([{ label: name, value: text }])),
]

const cities = ['Casablanca', 'Rabat'].map(city => ({ value: city, label: city }))
const selectCity = (city: string) => setState({ city })

const fields = () => [
  ui.field({ id: 'typed', label: name, placeholder: 'Casablanca', icon: 'pin' }),
  ui.field({ id: 'filled', label: name, value: 'Casablanca', hint: text }),
  ui.field({ id: 'fixed', label: name, value: 'Casablanca', readonly: true }),
  ui.field({ id: 'long', label: name, value: text, multiline: true }),
  ui.select({ id: 'city', label: name, icon: 'globe', value: state.city, options: cities, onChange: selectCity }),
  ui.segmentedControl({ label: name, value: state.city, options: cities, onChange: selectCity }),
  ui.codeInput({
    id: 'code',
    length: 6,
    secret: true,
    error: state.isCodeWrong && error,
    onComplete: () => setState({ isCodeWrong: true }),
  }),
  ui.codeInput({ id: 'code4', length: 4 }),
]

const changeState = (outcome: ui.Outcome) => async () => {
  setState({ actionCount: state.actionCount + 1 })
  await new Promise(resolve => setTimeout(resolve, 1200))
  return outcome
}

const buttonsAndSwitches = () => [
  ui.card([
    ui.switchControl({
      id: 'switch',
      label: name,
      checked: state.isSwitchOn,
      onChange: isSwitchOn => setState({ isSwitchOn }),
    }),
    ui.switchWithStatus({
      label: html`<strong>${name}</strong>`,
      isOn: state.isSwitchOn,
      action: changeState(outcomes.done),
      onDone: () => setState({ isSwitchOn: !state.isSwitchOn }),
    }),
    ui.checkbox({ id: 'terms', label: html`${text} <a href="#terms">${name}</a>`, checked: true, onChange: onTap }),
    ui.checkbox({ id: 'unticked', label: text, checked: false, onChange: onTap }),
  ]),
  html`<div class="direction_rtl">${ui.card(ui.checkbox({ id: 'rtl_terms', label: arabicText, checked: true, onChange: onTap }))}</div>`,
  ui.button(name, onTap),
  ui.button(name, onTap, { kind: 'secondary', icon: 'plus' }),
  ui.button(name, onTap, { kind: 'quiet' }),
  ui.button(name, onTap, { kind: 'danger', icon: 'trash' }),
  ui.button(name, onTap, { disabled: true }),
  ...([outcomes.done, outcomes.refused, ui.errorOutcome, outcomes.nothingToDo] as const).map(outcome =>
    ui.buttonWithStatus(`${name} (${outcome})`, changeState(outcome), {
      kind: outcome === outcomes.refused ? 'secondary' : 'primary',
    }),
  ),
]

const tones = ['teal', 'orange', 'violet', 'pink', 'blue', 'olive', 'red', 'green', 'grey'] as const

const messages = () => [
  html`<p>${ui.badge(`Actions: ${state.actionCount}`)} ${tones.map(tone => html`${ui.badge(name, tone)} `)}</p>`,
  ui.notice(text, 'teal', { title: name }),
  ui.notice(text, 'orange'),
  ui.notice(error, 'red'),
  ui.notice(text, 'green'),
  html`<div class="direction_rtl">${ui.notice(arabicText, 'orange', { title: name })}</div>`,
  ui.card([ui.progressBar(3, 5, name), html`<p>${ui.starRating(4)}</p>`]),
  ui.card(ui.emptyState(text)),
  ui.card(ui.loadingMessage()),
  ui.button('alert', () => openAlert(text), { kind: 'secondary' }),
  ...(['warning', 'settingsChange', 'missingInformation'] as const).map(kind =>
    ui.button(kind, () => showMessage(kind, text), { kind: 'secondary' }),
  ),
]

const picture = 'img/webp/Maintenance.webp'

const pictures = () => [
  photoGallery({ name, pictures: [picture, 'img/webp/server-error.webp'] }),
  photoGallery({ name, pictures: [] }),
  ui.productGrid([
    html`<button type="button">${ui.productTile({ picture, name: text, note: name, price: ui.priceWithDiscount('120', '20') })}</button>`,
    html`<button type="button">${ui.productTile({ picture: '', name, price: ui.priceWithDiscount('45') })}</button>`,
  ]),
  ui.card(Object.keys(icons).map(icon => html`<p>${ui.icon(icon as ui.IconName, 24)} ${icon}</p>`)),
]

const draw = () => {
  const page = document.getElementById('AllPage') as HTMLElement
  const samples = [themesAndLanguages, navigation, rows, fields, buttonsAndSwitches, messages, pictures]
  render(
    samples.map(showSamples => showSamples()),
    page,
  )
}

draw()
