// What a laboratory grants single dentists: their own way to see its prices, or a percentage off. Both are a list and a
// screen that adds to it, and differ only by the table below.
import { html, nothing, type TemplateResult } from 'lit-html'
import './laboratory.css'
import { goBack } from '../core/back'
import { normalizeDecimal } from '../core/formats/amounts'
import { joinNonEmpty } from '../core/formats/joinNonEmpty'
import { Lang_txt, Lang_txt_G, langCC, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { longList } from '../core/lists/longList'
import { function_MENU, menuTab } from '../core/menus'
import { openScreen, reloadScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { ask } from '../core/request/ask'
import { hasAnyRight, permissions } from '../core/rights'
import { defineScreen, draw, type ScreenDefinition } from '../core/screen'
import {
  avatar,
  card,
  defaultAvatar,
  emptyState,
  field,
  labelWithContext,
  loadingState,
  outcomeButton,
  pageHeader,
  row,
  select,
  tabBar,
} from '../core/ui'
import { outcomes, type WriteOutcome } from '../core/wire/codec'
import { privilegeVerbs, specialOfferVerbs } from '../core/wire/laboratoryMenus'
import { laboratoryRights } from '../core/wire/rights'
import { parcelBoxNav } from './parcelBoxNav'
import { chosenClientKind } from './screenParams'
import { priceDisplayLabels } from './words'

interface Terms {
  screen: 'Privileges' | 'SpecialOffers'
  verbs: typeof privilegeVerbs
  title: () => string
  change: () => string
  entry: (id: string, value: string, error: unknown) => TemplateResult
  /** What is sent for an entry. */
  read: (entry: string) => string
  /** Why it isn't. */
  refuses: (value: string) => Refusal | undefined
}

/** A percentage stays below it. */
const highest = 99

const refusals = {
  fr: {
    tooMuch: `Doit être inférieure à ${highest}\u00a0%.`,
    negative: 'Saisissez un nombre sans signe moins.',
    noNumber: 'Saisissez un nombre, comme 7,5.',
  },
  ar: {
    tooMuch: `يجب أن تقل عن ${highest}%.`,
    negative: 'أدخلها بدون علامة ناقص.',
    noNumber: 'أدخل رقما فقط، مثل 7.5',
  },
  en: {
    tooMuch: `Must be below ${highest}%.`,
    negative: 'Enter it without a minus sign.',
    noNumber: 'Enter just a number, like 7.5.',
  },
}
type Refusal = keyof typeof refusals.fr

const isNumber = (text: string) => !Number.isNaN(Number(text))

const tables = {
  privileges: {
    screen: 'Privileges',
    verbs: privilegeVerbs,
    title: () => Lang_txt[txt.privileges],
    change: () => Lang_txt[txt.editPrivilege],
    entry: (id, value) =>
      select({
        id,
        label: Lang_txt[txt.privileges],
        value: value || '0',
        options: Object.entries(priceDisplayLabels()).map(([value, label]) => ({ value, label })),
      }),
    read: entry => entry,
    refuses: () => undefined,
  },
  specialOffers: {
    screen: 'SpecialOffers',
    verbs: specialOfferVerbs,
    title: () => Lang_txt[txt.specialOffers],
    change: () => Lang_txt[txt.editPercentage],
    entry: (id, value, error) =>
      field({
        id,
        label: `${Lang_txt[txt.discountPercentage]} :`,
        value: isNumber(value) ? value : '',
        inputmode: 'decimal',
        error,
      }),
    read: normalizeDecimal,
    refuses: value => {
      if (!isNumber(value)) return 'noNumber'
      if (Number(value) < 0) return 'negative'
      return Number(value) < highest ? undefined : 'tooMuch'
    },
  },
} satisfies Record<string, Terms>

let dentists: { id: string; name: string; kind: string; city: string; icon: string; value?: string }[] | undefined

const write = async (request: Promise<{ outcome: WriteOutcome }>) => (await request).outcome

const entryOf = (id: string) => `inputhidden_EDITE_${id}`

/** The entry that can't be sent, until somebody corrects it. */
let refused: { entry: string; why: Refusal } | undefined

const typed = ({ target }: Event) => {
  if ((target as Element).id !== refused?.entry) return
  refused = undefined
  draw()
}

const change = ({ verbs, read, refuses }: Terms, id: string, entryId: string) => {
  const entry = document.getElementById(entryId) as HTMLInputElement | HTMLSelectElement
  const value = read(entry.value)
  const why = refuses(value)
  refused = why && { entry: entryId, why }
  draw()
  if (refused) return
  entry.value = value
  return write(ask(verbs.edit, () => ({ id, value }), { savedFields: [entry] }))
}

type Dentist = NonNullable<typeof dentists>[number]

const dentistCard = ({ id, name, kind, city, icon }: Dentist, index: number, controls: unknown) =>
  card(
    [
      row({
        leading: avatar(name, icon || defaultAvatar),
        title: `${index + 1}. ${name}`,
        text: joinNonEmpty(' · ', langCC[kind] ?? kind, city),
      }),
      controls,
    ],
    { id: `Listafiche_${id}`, class: 'dentist' },
  )

const listed = (terms: Terms) => (dentist: Dentist, index: number) => {
  const { id, name, value = '' } = dentist
  const entryId = entryOf(id)
  return dentistCard(
    dentist,
    index,
    html`
      ${terms.entry(entryId, value, refused?.entry === entryId && localized(refusals)[refused.why])}
      <div class="pair">
        ${outcomeButton(
          labelWithContext(Lang_txt_G[txtG.remove], name),
          () => write(ask(terms.verbs.dell, () => ({ id }), { savedFields: [], screenToCheck: nameOf(terms, 'List') })),
          {
            id: `Btn_DELL_${id}`,
            stateId: `STATE_Btn_DELL_${id}`,
            kind: 'secondary',
            icon: 'trash',
            afterOutcome: {
              [outcomes.done]: reloadScreen,
              [outcomes.refused]: reloadWithMessage,
              [outcomes.nothingToDo]: reloadScreen,
            },
          },
        )}
        ${outcomeButton(labelWithContext(terms.change(), name), async () => change(terms, id, entryId), {
          id: `Btn_EDITE_${id}`,
          stateId: `STATE_Btn_EDITE_${id}`,
          afterOutcome: { [outcomes.refused]: reloadWithMessage, [outcomes.nothingToDo]: reloadWithMessage },
        })}
      </div>`,
  )
}

const nameOf = ({ screen }: Terms, part: 'List' | 'Add') =>
  `HomeAplication_laboratoire_dentaire_p1_Menu-${screen}-${part}` as const

const open = (terms: Terms, part: 'List' | 'Add') => openScreen(nameOf(terms, part), { target: 'content' })

const candidate = (terms: Terms) => (dentist: Dentist, index: number) => {
  const { id: account, name, kind } = dentist
  return dentistCard(
    dentist,
    index,
    outcomeButton(
      labelWithContext(Lang_txt_G[txtG.addToList], name),
      () => write(ask(terms.verbs.add, () => ({ account, kind }), { screenToCheck: nameOf(terms, 'List') })),
      {
        id: `Btn_ADD_${account}`,
        stateId: `STATE_Btn_ADD_${account}`,
        kind: 'secondary',
        icon: 'plus',
        afterOutcome: {
          [outcomes.done]: () => open(terms, 'List'),
          [outcomes.refused]: reloadWithMessage,
          [outcomes.nothingToDo]: reloadScreen,
        },
      },
    ),
  )
}

const termsScreen = (terms: Terms, part: 'List' | 'Add'): ScreenDefinition => {
  const allowed = () => hasAnyRight(permissions(), laboratoryRights.seeCatalogue)
  const verb = terms.verbs[part === 'List' ? 'List' : 'ListAdd']
  const entry = part === 'List' ? listed(terms) : candidate(terms)
  const list = () => {
    if (!allowed()) return nothing
    if (!dentists) return loadingState()
    if (!dentists.length) return emptyState(Lang_txt[part === 'List' ? txt.noClientsInList : txt.noClients])
    return longList(dentists, entry, { dependsOn: ({ id }) => refused?.entry === entryOf(id) && refused.why })
  }
  return defineScreen({
    window: 'framed',
    slidesIn: false,
    menu: () => function_MENU(menuTab.laboratories),
    load: async () => {
      if (allowed()) dentists = (await ask(verb, () => ({ client: chosenClientKind() }))).dentists
    },
    view: () => html`
      ${parcelBoxNav()}
      ${pageHeader(html`${Lang_txt[txt.productList]} - ${terms.title()}`, { back: goBack, subtitle: langCC[chosenClientKind()] })}
      ${tabBar(
        [
          {
            id: 'idgoto_list',
            icon: 'list',
            label: Lang_txt_G[txtG.list],
            active: part === 'List',
            onTap: () => open(terms, 'List'),
          },
          {
            id: 'idgoto_add',
            icon: 'plus',
            label: Lang_txt_G[txtG.addNew],
            active: part === 'Add',
            onTap: () => open(terms, 'Add'),
          },
        ],
        { id: 'terms_tabs', label: terms.title() },
      )}
      ${list()}`,
    onFirstRender: () => document.addEventListener('input', typed),
  })
}

const both = (terms: Terms) => ({ list: termsScreen(terms, 'List'), add: termsScreen(terms, 'Add') })
export const dentistPrivilegeScreens = both(tables.privileges)
export const specialOfferScreens = both(tables.specialOffers)
