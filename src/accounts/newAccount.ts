// Creates an account, with the user as its administrator. The user first selects the kind of account, then fills in a form.
import { html, nothing, type TemplateResult } from 'lit-html'
import { deviceField, deviceInfo } from '../core/device/info'
import { toNationalNumber, tooShortHint } from '../core/formats/phoneNumbers'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { pressEffectMs, reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { leaveAccount } from '../core/request/logouts'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, card, field, pageFooter, row, select, tapHandlerWithPressEffect, tile, tileGrid } from '../core/ui'
import { permanentChoiceHint } from '../core/ui/permanentChoiceHint'
import {
  accountClassListCodec,
  accountCreatedCode,
  accountFormConfigCodec,
  createAccountRequest,
  newAccountConfigCodec,
} from '../core/wire/accounts'
import { type Decoded, escapeSeparators } from '../core/wire/codec'
import { accountKindListCodec, activation } from '../core/wire/enteredAccount'
import type { ResponseOf } from '../core/wire/verb'
import { cannotEnterAccountMessage, openCurrentAccountHome, readingTimeMs, storeCurrentAccount } from './enterAccount'
import { isValidName, nameError } from './names'

export interface NewAccount {
  name: string
  kind: string
  /** The values from the form. Undefined if the account is created without the form. */
  details?: typeof typedDetails
  /** Identifies the patient if the account is for the patient area of a practice. */
  patientId?: string
}

/** The values that the user has typed in the form. They are kept if the user selects another kind of account. */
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
/** Sent if the account is created without the form. */
const emptyDetails = Object.fromEntries(Object.keys(typedDetails).map(name => [name, 'vide'])) as typeof typedDetails
/** The district and the position that were stored during the installation. The user can change the district in the form. */
const districtAndPosition = { district: persistent.district, position: persistent.position }

type CreatedAccount = ResponseOf<typeof createAccountRequest>['account']

/** Returns a message that says why the new account can't be opened. The list of accounts opens a few seconds later. */
const refuseEntry = ({ id, ActiveCompte }: CreatedAccount) => {
  setTimeout(leaveAccount, readingTimeMs)
  if (ActiveCompte !== activation.pending) return cannotEnterAccountMessage(id, Lang_txt_G[txtG.accountClosed])
  return cannotEnterAccountMessage(id, Lang_txt_G[txtG.awaitingActivation], { heading: Lang_txt_G[txtG.pleaseWait] })
}

/** Stores the new account, and opens its home screen. */
const enterNewAccount = ({ id, token }: CreatedAccount, { name, kind }: NewAccount) => {
  // The summary begins with an id that only the next sign-in returns. Until then, "nullNew" takes its place.
  const summary = ['nullNew', escapeSeparators(name), kind].join('<_>')
  storeCurrentAccount({ account: id, role: 'admin', accountToken: token, linkToken: token, summary })
  openCurrentAccountHome()
}

/** Sends the request that creates an account. `patientId` is only set if the user is a patient with a code from a practice. */
const requestNewAccount = ({ name, kind, details = emptyDetails, patientId = '' }: NewAccount) =>
  sendRequest(
    createAccountRequest,
    () => ({
      device: deviceInfo(deviceField.id),
      user: persistent.userId,
      language: persistent.language,
      description: { name, kind, ...details, city: persistent.city, ...districtAndPosition },
      patient: patientId,
    }),
    { codes: [accountCreatedCode] },
  )

/** Reloads the screen to sign in again, because only a sign-in returns the name of a patient's account. */
const enterPatientAccount = reloadScreen

/** Creates an account, and opens it. If the account isn't active, returns a message that says why. */
export const createAccount = async (newAccount: NewAccount) => {
  const { account } = await requestNewAccount(newAccount)
  if (account.ActiveCompte !== activation.active) return refuseEntry(account)
  if (newAccount.patientId) enterPatientAccount()
  else enterNewAccount(account, newAccount)
  return waitUntilScreenCloses()
}

// ---- The kinds of accounts ----

type Kind = Decoded<typeof accountKindListCodec>[number]

interface KindGroup {
  label: string
  kinds: Kind[]
}

/** Whether users can select this kind or class when they create an account. */
const isOffered = ({ shown }: { shown: string }) => shown !== 'n'

/** Returns a group for each class of accounts, with the kinds that belong to this class. */
const groupByClass = (kinds: Kind[]): KindGroup[] => {
  const classes = accountClassListCodec.read(persistent.accountClasses).filter(isOffered)
  return classes.map(({ id, label }) => ({ label, kinds: kinds.filter(kind => kind.class === id) }))
}

/**
 * Returns the kinds of accounts that users can create, such as laboratories, in groups. Returns an empty list if there are
 * none.
 */
export const readKindGroups = (): KindGroup[] => {
  const kinds = accountKindListCodec.read(persistent.accountKinds).filter(isOffered)
  // "y" means that the kinds are grouped by class. Otherwise, they are all in one group without a label.
  const isGroupedByClass = newAccountConfigCodec.read(persistent.newAccountConfig).AficheCatigory === 'y'
  const groups = isGroupedByClass ? groupByClass(kinds) : [{ label: '', kinds }]
  const hasKinds = groups.some(group => group.kinds.length > 0)
  return hasKinds ? groups : []
}

const kindPicture = ({ kind }: Kind) => `photo/typeboutique/${encodeURIComponent(kind)}.webp` as const

// ---- The form ----

type DetailFieldKey = 'tele1' | 'tele2' | 'InfoRC' | 'InfoIF'

/** The id of the hidden input that contains the selected kind of account. */
export const kindFieldId = 'idselectcomptegeneralcat'

const legalFormLabels = { fr: 'Forme juridique', ar: 'الشكل القانوني', en: 'Legal form' }
const legalForms = ['SARL', 'EURL', 'SELARL', 'SAS', 'SASU', 'SA', 'SNC', 'SCP'].map(value => ({ value, label: value }))

export interface NewAccountForm {
  view: () => TemplateResult
  /** Whether the form is open. Otherwise, the user is selecting a kind of account. */
  hasSelectedKind: () => boolean
  /** Closes the form, and shows the kinds of accounts again. */
  returnToKinds: () => void
}

/**
 * Lets the user select a kind of account, and then fill in its form. `initialKind` is the preselected kind, if there is one.
 */
export const newAccountForm = (
  groups: KindGroup[],
  onSubmit: (account: NewAccount) => void,
  initialKind?: string,
): NewAccountForm => {
  const config = accountFormConfigCodec.read(persistent.accountFormConfig)
  let selectedKind = groups.flatMap(({ kinds }) => kinds).find(({ kind }) => kind === initialKind)
  let name = ''
  let isSubmitted = false

  /** Whether the form asks for this detail. The servers mark such details with "2". */
  const isRequested = (key: 'formesjuridiques' | DetailFieldKey) => config[key] === '2'

  /** Opens the form for this kind of account. */
  const fonction_klikselecte = (kind: Kind) => {
    selectedKind = kind
    redrawScreen()
    window.scrollTo(0, 0)
  }

  const kindTile = (kind: Kind) =>
    tile({
      icon: kindPicture(kind),
      label: kind.label,
      onTap: () => fonction_klikselecte(kind),
    })

  /** Returns the tiles for selecting a kind of account. Each group of kinds has a heading if the group has a name. */
  const kindSelection = () => html`
    <h2>${Lang_txt_G[txtG.accountType]}</h2>
    <p class="new_account_text">${Lang_txt_G[txtG.chooseAccountType]}</p>
    <div id="icon_idselectcomptegeneralcat">
      ${groups.map(
        ({ label, kinds }) => html`
        ${label ? html`<h3 class="kind_class" aria-label=${label}>----- ${label} -----</h3>` : nothing}
        ${tileGrid(kinds.map(kindTile))}`,
      )}
    </div>`

  /** Sends the form. A second tap is ignored, because it would create another account. */
  const submit = ({ kind }: Kind) => {
    if (isSubmitted) return
    isSubmitted = true
    setTimeout(() => onSubmit({ name, kind, details: typedDetails }), pressEffectMs)
  }

  /**
   * Returns a field for a phone number or a registration number. The field is hidden unless the servers ask for this detail.
   */
  const detailField = (id: string, key: DetailFieldKey, label: string) => {
    const isPhone = key.startsWith('tele')
    return field({
      id,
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

  const submitButton = (kind: Kind) =>
    button(
      Lang_txt_G[txtG.createAccount],
      tapHandlerWithPressEffect(() => submit(kind)),
      { id: 'id_BtnCriationCOPMTEGENERAL', disabled: !isValidName(name) },
    )

  /**
   * Returns the form for an account of this kind. The hidden input stores the kind, so that the same form can open again when
   * the user returns to this screen.
   */
  const form = (kind: Kind) => html`
    <input type="hidden" id=${kindFieldId} value=${kind.kind}>
    ${card(row({ leading: kindPicture(kind), title: kind.label }), { id: 'iconok_idselectcomptegeneralcat' })}
    ${field({
      id: 'idselectcomptegeneralname',
      label: Lang_txt_G[txtG.commercialName],
      autocomplete: 'organization',
      value: name,
      hint: permanentChoiceHint(),
      error: nameError(name),
      onInput: typed => {
        name = typed
        redrawScreen()
      },
    })}
    ${detailField('idselecttele1', 'tele1', Lang_txt_G[txtG.firstPhoneNumber])}
    ${detailField('idselecttele2', 'tele2', Lang_txt_G[txtG.whatsapp])}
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
    ${detailField('idselectInfoRC', 'InfoRC', 'RC')}
    ${detailField('idselectInfoIF', 'InfoIF', 'IF')}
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
    ${pageFooter(submitButton(kind))}`

  return {
    view: () => (selectedKind ? form(selectedKind) : kindSelection()),
    hasSelectedKind: () => selectedKind !== undefined,
    returnToKinds: () => {
      selectedKind = undefined
      redrawScreen()
    },
  }
}

// Exported under the names that the platform's documentation uses.
export { createAccount as function_new_COPMTEGENERAL, readKindGroups as function_chowconfig1 }
