// How an account is created and opened. Users fill in a form: they select the kind of account, and then enter its details. Or the
// app creates their first account by itself, if the servers say so.
import { html, nothing } from 'lit-html'
import { accountKindLabel } from '../core/account/currentAccount'
import { openAccount, userOnThisPhone } from '../core/account/signInState'
import { toNationalNumber } from '../core/formats/phoneNumbers'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { runWhenPressEffectEnds } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, card, field, pageFooter, row, select, tapHandlerWithPressEffect, tile, tileGrid } from '../core/ui'
import {
  accountClassListCodec,
  accountCreatedCode,
  accountFormConfigCodec,
  createAccountRequest,
  newAccountConfigCodec,
} from '../core/wire/accounts'
import { type Decoded, escapeSeparators } from '../core/wire/codec'
import { accountKindListCodec } from '../core/wire/enteredAccount'
import { inactiveReasons, refuseAccount } from './refusals'

// ---- What the servers let users create ----

const formConfig = () => accountFormConfigCodec.read(persistent.accountFormConfig)

const newAccountConfig = () => newAccountConfigCodec.read(persistent.newAccountConfig)

/** Users can always have one account, even without a valid maximum. */
export const maxOwnAccounts = (): number => Math.max(1, newAccountConfig().maxAccounts)

/** Named after its kind. Undefined if users create accounts with a form, or if the servers don't list this kind. */
export const automaticAccount = () => {
  if (formConfig().enabled) return undefined
  const kind = newAccountConfig().defaultKind
  const name = kind && accountKindLabel(kind)
  return name ? { name, kind } : undefined
}

type Kind = Decoded<typeof accountKindListCodec>[number]

/** The kinds of accounts that users can select, below the labels of their groups. */
const kindGroups = () => {
  const kinds = accountKindListCodec.read(persistent.accountKinds).filter(({ isOffered }) => isOffered)
  if (!newAccountConfig().groupedByClass) return [{ label: '', kinds }]
  const classes = accountClassListCodec.read(persistent.accountClasses).filter(({ isOffered }) => isOffered)
  return classes.map(({ id, label }) => ({ label, kinds: kinds.filter(kind => kind.class === id) }))
}

export const canCreateWithForm = (): boolean =>
  formConfig().enabled && kindGroups().some(({ kinds }) => kinds.length > 0)

// ---- The form ----

/** What the user has entered. They select the kind of account first, and then enter its details. */
const form = {
  kind: undefined as Kind | undefined,
  details: {
    name: '',
    phone: '',
    whatsapp: '',
    legalForm: 'SARL',
    companyRegister: '',
    taxId: '',
    district: persistent.district,
  },
}

const setDetail = (name: keyof typeof form.details, value: string) => {
  form.details[name] = value
  redrawScreen()
}

export const newAccountForm = () => (form.kind ? detailsForm(form.kind) : kindSelection())

const kindSelection = () => {
  const kindTile = (kind: Kind) => tile({ icon: kindPicture(kind), label: kind.label, onTap: () => selectKind(kind) })
  return html`
  <h2>${Lang_txt_G[txtG.accountType]}</h2>
  <p class="new_account_text">${Lang_txt_G[txtG.chooseAccountType]}</p>
  <div id="icon_idselectcomptegeneralcat">
    ${kindGroups().map(
      ({ label, kinds }) => html`
      ${label ? html`<h3 class="kind_class" aria-label=${label}>----- ${label} -----</h3>` : nothing}
      ${tileGrid(kinds.map(kindTile))}`,
    )}
  </div>`
}

const kindPicture = ({ kind }: Kind) => `photo/typeboutique/${encodeURIComponent(kind)}.webp` as const

const selectKind = (kind: Kind) => {
  form.kind = kind
  redrawScreen()
  window.scrollTo(0, 0)
}

const legalFormLabels = { fr: 'Forme juridique', ar: 'الشكل القانوني', en: 'Legal form' }
const legalForms = ['SARL', 'EURL', 'SELARL', 'SAS', 'SASU', 'SA', 'SNC', 'SCP'].map(value => ({ value, label: value }))

const detailField = (
  key: 'phone' | 'whatsapp' | 'companyRegister' | 'taxId',
  id: string,
  label: string,
  correct = (typed: string) => typed,
) =>
  field({
    id,
    label,
    inputmode: 'tel',
    value: form.details[key],
    onInput: typed => setDetail(key, correct(typed)),
    hidden: !formConfig()[key],
  })

const detailsForm = (kind: Kind) => html`
  ${card(row({ leading: kindPicture(kind), title: kind.label }), { id: 'iconok_idselectcomptegeneralcat' })}
  ${field({
    id: 'idselectcomptegeneralname',
    label: Lang_txt_G[txtG.commercialName],
    autocomplete: 'organization',
    value: form.details.name,
    onInput: typed => setDetail('name', typed),
  })}
  ${detailField('phone', 'idselecttele1', Lang_txt_G[txtG.firstPhoneNumber], toNationalNumber)}
  ${detailField('whatsapp', 'idselecttele2', Lang_txt_G[txtG.whatsapp], toNationalNumber)}
  ${select({
    id: 'idselectformes_juridiques',
    label: localized(legalFormLabels),
    options: legalForms,
    value: form.details.legalForm,
    hidden: !formConfig().legalForm,
    onChange: selected => setDetail('legalForm', selected),
  })}
  ${detailField('companyRegister', 'idselectInfoRC', 'RC')}
  ${detailField('taxId', 'idselectInfoIF', 'IF')}
  <p class="new_account_text">${Lang_txt_G[txtG.locationRequired]}<br>${Lang_txt_G[txtG.changesNeedApproval]}</p>
  ${field({ id: 'idselectinfoville', label: Lang_txt_G[txtG.city], value: persistent.city && persistent.cityName, readonly: true })}
  ${field({
    id: 'idselectinfoquartier',
    label: Lang_txt_G[txtG.district],
    value: form.details.district,
    onInput: typed => setDetail('district', typed),
  })}
  ${field({ id: 'idselectGPS', label: Lang_txt_G[txtG.gpsPosition], value: persistent.position, readonly: true })}
  ${pageFooter(
    button(
      Lang_txt_G[txtG.createAccount],
      tapHandlerWithPressEffect(() =>
        runWhenPressEffectEnds(() => createAndOpenAccount({ ...form.details, kind: kind.kind })),
      ),
      { id: 'id_BtnCriationCOPMTEGENERAL', disabled: form.details.name.length < 3 },
    ),
  )}`

// ---- Creating the account ----

interface NewAccount extends Partial<typeof form.details> {
  name: string
  kind: string
  /** Only for the patient area of a practice. */
  patientId?: string
}

/** Never resolves, because the account's home screen opens, or a message says why it can't open yet. */
export const createAndOpenAccount = async ({ patientId = '', ...description }: NewAccount): Promise<never> => {
  setPageVisible(false)
  const { city, district, position } = persistent
  const { account } = await sendRequest(
    createAccountRequest,
    () => ({
      ...userOnThisPhone(),
      description: { city, district, position, ...description },
      patient: patientId,
    }),
    { codes: [accountCreatedCode] },
  )
  const { id, state, token } = account
  const obstacle = inactiveReasons[state]
  if (obstacle) return refuseAccount(id, obstacle)
  // The summary begins with an id that only the next sign-in returns. Until then, "nullNew" takes its place.
  const summary = ['nullNew', escapeSeparators(description.name), description.kind].join('<_>')
  return openAccount({ account: id, role: 'admin', accountToken: token, linkToken: token, summary })
}

// Exported under the names that the platform's documentation uses.
export {
  createAndOpenAccount as function_new_COPMTEGENERAL,
  kindGroups as function_chowconfig1,
  selectKind as fonction_klikselecte,
}
