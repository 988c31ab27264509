// Creates an account, with the user as its administrator. The user first selects the kind of account, then fills in a form.
import { html, nothing, type TemplateResult } from 'lit-html'
import { accountKindLabel } from '../core/account'
import { toNationalNumber, tooShortHint } from '../core/formats/phoneNumbers'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { pressEffectMs, reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { discardInputAndReload } from '../core/request/unsavedInput'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, card, field, pageFooter, row, select, tapHandlerWithPressEffect, tile, tileGrid } from '../core/ui'
import { permanentChoiceHint } from '../core/ui/permanentChoiceHint'
import {
  type AccountRow,
  accountClassListCodec,
  accountCreatedCode,
  accountFormConfigCodec,
  createAccountRequest,
  newAccountConfigCodec,
} from '../core/wire/accounts'
import { type Decoded, escapeSeparators } from '../core/wire/codec'
import { accountKindListCodec, activation } from '../core/wire/enteredAccount'
import { userOnThisPhone } from './accountSignIn'
import { openCurrentAccountHome, refuseAccount, storeCurrentAccount } from './enterAccount'
import { isValidName, nameError } from './names'

export interface NewAccount {
  name: string
  kind: string
  /** Undefined if the account is created without the form. */
  details?: typeof typedDetails
  /** Only for the patient area of a practice. */
  patientId?: string
}

const typedDetails = {
  tele1: '',
  tele2: '',
  formesjuridiques: 'SARL',
  InfoRC: '',
  InfoIF: '',
  icon: 'vide',
  logo: 'vide',
  paypal: 'vide',
  visa: 'vide',
  bank: 'vide',
}
const emptyDetails = Object.fromEntries(Object.keys(typedDetails).map(name => [name, 'vide'])) as typeof typedDetails
const districtAndPosition = { district: persistent.district, position: persistent.position }

/** Hides the page, creates an account and opens it. If the account isn't active, returns a message that says why. */
export const createAccount = async (newAccount: NewAccount) => {
  setPageVisible(false)
  const { name, kind, details = emptyDetails, patientId = '' } = newAccount
  const { account } = await sendRequest(
    createAccountRequest,
    () => ({
      ...userOnThisPhone(),
      description: { name, kind, ...details, city: persistent.city, ...districtAndPosition },
      patient: patientId,
    }),
    { codes: [accountCreatedCode] },
  )
  const { id, ActiveCompte, token } = account
  if (ActiveCompte === activation.pending)
    return refuseAccount(id, Lang_txt_G[txtG.awaitingActivation], { heading: Lang_txt_G[txtG.pleaseWait] })
  if (ActiveCompte !== activation.active) return refuseAccount(id, Lang_txt_G[txtG.accountClosed])
  if (patientId) {
    // Only a sign-in returns the name of a patient's account, so reload the screen to sign in again.
    reloadScreen()
    return waitUntilScreenCloses()
  }
  // The summary begins with an id that only the next sign-in returns. Until then, "nullNew" takes its place.
  const summary = ['nullNew', escapeSeparators(name), kind].join('<_>')
  storeCurrentAccount({ account: id, role: 'admin', accountToken: token, linkToken: token, summary })
  return openCurrentAccountHome()
}

// ---- What users can create ----

export const isAccountFormEnabled = (): boolean =>
  accountFormConfigCodec.read(persistent.accountFormConfig).state === 'y'

export const ownsMaximumOfAccounts = (accounts: AccountRow[]): boolean => {
  const ownAccounts = accounts.filter(({ role }) => role === 'admin').length
  const { CompteGeneralMaxInscription } = newAccountConfigCodec.read(persistent.newAccountConfig)
  // Without a valid maximum, users can have one account.
  const maximum = Number(CompteGeneralMaxInscription) || 1
  return ownAccounts > 0 && ownAccounts >= maximum
}

/**
 * Returns the account that the app creates for new users, named after its kind. Returns undefined if users create accounts
 * with a form, or if the servers don't list this kind.
 */
export const automaticAccount = (): NewAccount | undefined => {
  if (isAccountFormEnabled()) return undefined
  const { CompteGeneralcatAutoInscription: kind } = newAccountConfigCodec.read(persistent.newAccountConfig)
  const name = kind && accountKindLabel(kind)
  return name ? { name, kind } : undefined
}

type Kind = Decoded<typeof accountKindListCodec>[number]

interface KindGroup {
  label: string
  kinds: Kind[]
}

const isOffered = ({ shown }: { shown: string }) => shown !== 'n'

const groupByClass = (kinds: Kind[]): KindGroup[] => {
  const classes = accountClassListCodec.read(persistent.accountClasses).filter(isOffered)
  return classes.map(({ id, label }) => ({ label, kinds: kinds.filter(kind => kind.class === id) }))
}

export const readKindGroups = (): KindGroup[] => {
  const kinds = accountKindListCodec.read(persistent.accountKinds).filter(isOffered)
  const isGroupedByClass = newAccountConfigCodec.read(persistent.newAccountConfig).AficheCatigory === 'y'
  const groups = isGroupedByClass ? groupByClass(kinds) : [{ label: '', kinds }]
  const hasKinds = groups.some(group => group.kinds.length > 0)
  return hasKinds ? groups : []
}

const kindPicture = ({ kind }: Kind) => `photo/typeboutique/${encodeURIComponent(kind)}.webp` as const

// ---- The form ----

type DetailFieldKey = 'tele1' | 'tele2' | 'InfoRC' | 'InfoIF'

/** A hidden input stores the selected kind, so that the same form can open again when the user returns to this screen. */
export const kindFieldId = 'idselectcomptegeneralcat'

const legalFormLabels = { fr: 'Forme juridique', ar: 'الشكل القانوني', en: 'Legal form' }
const legalForms = ['SARL', 'EURL', 'SELARL', 'SAS', 'SASU', 'SA', 'SNC', 'SCP'].map(value => ({ value, label: value }))

type OnSubmit = (account: NewAccount) => void

/** Read when the form opens, because the stored settings are deleted if the user logs out in another window. */
let config: Decoded<typeof accountFormConfigCodec>
let typedName = ''
let isSubmitted = false

const isRequested = (key: 'formesjuridiques' | DetailFieldKey) => config[key] === '2'

const kindSelection = (groups: KindGroup[], onSelect: (kind: Kind) => void) => html`
  <h2>${Lang_txt_G[txtG.accountType]}</h2>
  <p class="new_account_text">${Lang_txt_G[txtG.chooseAccountType]}</p>
  <div id="icon_idselectcomptegeneralcat">
    ${groups.map(
      ({ label, kinds }) => html`
      ${label ? html`<h3 class="kind_class" aria-label=${label}>----- ${label} -----</h3>` : nothing}
      ${tileGrid(kinds.map(kind => tile({ icon: kindPicture(kind), label: kind.label, onTap: () => onSelect(kind) })))}`,
    )}
  </div>`

const submit = ({ kind }: Kind, onSubmit: OnSubmit) => {
  // A second tap would create another account.
  if (isSubmitted) return
  isSubmitted = true
  setTimeout(() => onSubmit({ name: typedName, kind, details: typedDetails }), pressEffectMs)
}

const detailField = (key: DetailFieldKey, label: string) => {
  const isPhone = key.startsWith('tele')
  return field({
    id: `idselect${key}`,
    label,
    type: isPhone ? 'tel' : 'text',
    inputmode: isPhone ? 'tel' : 'numeric',
    hidden: !isRequested(key),
    value: typedDetails[key],
    hint: isPhone && tooShortHint(typedDetails[key]),
    onInput: typed => {
      typedDetails[key] = isPhone ? toNationalNumber(typed) : typed
      redrawScreen()
    },
  })
}

const accountForm = (kind: Kind, onSubmit: OnSubmit) => html`
  <input type="hidden" id=${kindFieldId} value=${kind.kind}>
  ${card(row({ leading: kindPicture(kind), title: kind.label }), { id: 'iconok_idselectcomptegeneralcat' })}
  ${field({
    id: 'idselectcomptegeneralname',
    label: Lang_txt_G[txtG.commercialName],
    autocomplete: 'organization',
    value: typedName,
    hint: permanentChoiceHint(),
    error: nameError(typedName),
    onInput: typed => {
      typedName = typed
      redrawScreen()
    },
  })}
  ${detailField('tele1', Lang_txt_G[txtG.firstPhoneNumber])}
  ${detailField('tele2', Lang_txt_G[txtG.whatsapp])}
  ${select({
    id: 'idselectformes_juridiques',
    label: localized(legalFormLabels),
    options: legalForms,
    value: typedDetails.formesjuridiques,
    hidden: !isRequested('formesjuridiques'),
    onChange: legalForm => {
      typedDetails.formesjuridiques = legalForm
    },
  })}
  ${detailField('InfoRC', 'RC')}
  ${detailField('InfoIF', 'IF')}
  <p class="new_account_text">${Lang_txt_G[txtG.locationRequired]}<br>${Lang_txt_G[txtG.changesNeedApproval]}</p>
  ${field({ id: 'idselectinfoville', label: Lang_txt_G[txtG.city], value: persistent.city && persistent.cityName, readonly: true })}
  ${field({
    id: 'idselectinfoquartier',
    label: Lang_txt_G[txtG.district],
    value: districtAndPosition.district,
    onInput: typed => {
      districtAndPosition.district = typed
    },
  })}
  ${field({ id: 'idselectGPS', label: Lang_txt_G[txtG.gpsPosition], value: districtAndPosition.position, readonly: true, hidden: !districtAndPosition.position })}
  ${pageFooter(
    button(
      Lang_txt_G[txtG.createAccount],
      tapHandlerWithPressEffect(() => submit(kind, onSubmit)),
      { id: 'id_BtnCriationCOPMTEGENERAL', disabled: !isValidName(typedName) },
    ),
  )}`

export interface NewAccountForm {
  view: () => TemplateResult
  /** Leads from the form to the kinds of accounts, and from there to the list of accounts. */
  goBack: () => void
}

/** Lets the user select a kind of account, and then fill in its form. */
export const newAccountForm = (groups: KindGroup[], onSubmit: OnSubmit, initialKind?: string): NewAccountForm => {
  config = accountFormConfigCodec.read(persistent.accountFormConfig)
  let selectedKind = groups.flatMap(({ kinds }) => kinds).find(({ kind }) => kind === initialKind)

  const fonction_klikselecte = (kind: Kind) => {
    selectedKind = kind
    redrawScreen()
    window.scrollTo(0, 0)
  }

  return {
    view: () => (selectedKind ? accountForm(selectedKind, onSubmit) : kindSelection(groups, fonction_klikselecte)),
    goBack: () => {
      if (!selectedKind) return discardInputAndReload()
      selectedKind = undefined
      redrawScreen()
    },
  }
}

// Exported under the names that the platform's documentation uses.
export { createAccount as function_new_COPMTEGENERAL, readKindGroups as function_chowconfig1 }
